/*
 * Tests how layout text becomes a form and how field rights are then applied to it. The helpers
 * wrap small records in a minimal form and send them through readJsonIntoLayout, so the reading
 * tests cover the whole path from JSON text. The rights tests read one nested form once and
 * restrict a fresh clone of it for each check.
 */
import { describe, expect, test } from 'vitest'
import {
  type FormLayout, genLayClass, type Material, type MaterialOf, type MaterialType, readFieldPermission, readJsonIntoLayout,
  subFormsOf,
} from './index.ts'
import { materials } from './materials.ts'

/**
 * The record passes through JSON text, so undefined values vanish as they would in a stored
 * layout. Keys of root go over the default type and gid.
 */
const read = (root: object) => {
  const { data, msg } = readJsonIntoLayout(JSON.stringify([{ type: 'ConfigContainerForm', gid: 'root', ...root }]))
  return { form: (data as FormLayout[])[0]!, msg }
}

/**
 * The gid defaults to the type's name, and the record may replace it.
 */
const readOne = <T extends MaterialType>(type: T, record: object) =>
  read({ form: [{ type, gid: type, ...record }] }).form.form[0] as unknown as MaterialOf<T>

/**
 * The gid equals the field's name, so expectations can use either. Visible has to be given, since
 * reading leaves a missing one out and the rights tests would count the field as hidden.
 */
const field = (name: string, type = 'ConfigInput') => ({ type, gid: name, visible: true, datasource: { field: name } })

describe('reading a layout', () => {
  test('what a new material holds and what reading puts there differ where the tables say so', () => {
    const chart = materials.ConfigChartBar
    expect(chart.fresh().style).toMatchObject({ height: 300, allowrefresh: true, datalabel: { fontsize: 12 } })
    // An axis that is present but empty gets the fallback of each key, so its show flags are
    // false. The axis missing altogether reads like that of a new chart.
    expect(readOne('ConfigChartBar', { style: { xaxis: {}, datalabel: {} } }).style).toEqual({
      ...{ height: 0, allowexport: false, allowrefresh: false },
      ...{ xaxisshow: false, yaxisshow: false, datalabelshow: false, legendshow: false },
      xaxis: { ...chart.fresh().style.xaxis, labelshow: false, tickshow: false, lineshow: false },
      yaxis: chart.fresh().style.yaxis,
      datalabel: { fontsize: 0, position: '' },
    })
    // Sample options and sample text exist in a new material only; reading a record without them
    // gives an empty list and ''.
    expect(materials.ConfigSelect.fresh().listsource.listvalue).toHaveLength(2)
    expect(readOne('ConfigSelect', {}).listsource).toMatchObject({ datatype: 'custom', listvalue: [] })
    expect(materials.ConfigText.fresh().datasource.defaultvalue).toBe('展示文本')
    expect(readOne('ConfigText', {}).datasource.defaultvalue).toBe('')
  })

  // Each row gives a type, a stored record and the part of the result that matters. Sizes convert
  // as Number does: '12' gives 12, null 0 and a missing one NaN. The two ConfigSubForm rows show
  // the difference between a missing part, which takes its preset flags, and a present one, whose
  // missing allow_check is false. In the last row the lower-case 'and' is no known type,
  // filtertype is taken over as fieldtype, and only texts and numbers survive in value.
  test.each<[MaterialType, object, object]>([
    ['ConfigInput', { css: { w: '12', height: null } }, { css: { w: 12, height: 0, h: NaN } }],
    ['ConfigTextarea', { css: {} }, { css: { height: -1, linenum: 3 } }],
    ['ConfigMoney', { datasource: { format: { type: '' } } }, { datasource: { format: { type: 'RMB' } } }],
    ['ConfigMoney', { datasource: { format: { type: 'USD' } } }, { datasource: { format: { type: 'USD' } } }],
    ['ConfigNumber', { decimalplace: { usenum: '2' } }, { decimalplace: { definetype: '', usenum: -1 } }],
    ['ConfigArea', { banprint: true }, { banprint: false }],
    ['ConfigLocation', { banprint: true }, { banprint: true }],
    ['ConfigInput', { expression: [{ type: 'minlength', value: 3 }] }, { expression: [{ isblock: true, value: '' }] }],
    ['ConfigStaticPicture', { expression: [{ type: 'required' }] }, { expression: [] }],
    [
      'ConfigButton',
      { buttoncss: { box_aligncenter: 'yes' } },
      { buttoncss: { theme: '', box_aligncenter: false, box_justifycenter: true } },
    ],
    ['ConfigSubForm', {}, { operation: { addmode_add: true, allow_check: true } }],
    ['ConfigSubForm', { operation: { addmode_add: true } }, { operation: { addmode_add: true, allow_check: false } }],
    ['ConfigTable', { setting: {} }, { setting: { fixedhead: false, fixedcolumn: 1, pagination: { show: false } } }],
    [
      'ConfigChartPie',
      { datasource: { filtercondition: { type: 'and', filters: [{ filtertype: 'int', value: [1, 'a', true, null] }] } } },
      { datasource: { filtercondition: { type: '', filters: [{ fieldtype: 'int', valuetype: 'custom', value: [1, 'a'] }] } } },
    ],
  ])('%s from %j', (type, record, expected) => expect(readOne(type, record)).toMatchObject(expected))

  // Order matters here, so the key list is compared whole; listsource has to stand between
  // expression and methods.
  test('keys keep their order, and those that a material does not have are dropped', () => {
    const radio = readOne('ConfigRadio', { visible: true, sortindex: 1, description: '', modifier: {}, other: 1 })
    expect(Object.keys(radio)).toEqual([
      'gid', 'type', 'visible', 'banprint', 'srch_pdf', 'css', 'sortindex', 'name', 'description', 'datasource', 'label',
      'expression', 'listsource', 'methods',
    ])
    expect(readOne('ConfigRadio', {})).not.toHaveProperty('visible')
    // The count has to change along with the table when a material is added or removed.
    expect(Object.keys(materials)).toHaveLength(48)
  })

  test('an unknown element costs the form nothing but itself, and is named', () => {
    // The type 'constructor' is a key that every plain object inherits, so it shows that the
    // lookup takes only the table's own keys. It sits inside a section to prove that nested losses
    // are reported too.
    const { form, msg } = read({
      form: [
        field('a'),
        { type: 'ConfigHologram', gid: 'holo' },
        null,
        { type: 'ConfigSection', children: [{ type: 'constructor' }, field('b')] },
      ],
      bizrule: { rules: [{ id: 'r', use: true, filters: [{ opera: '=', own: 1 }], actions: [{ type: 'show', values: ['a'] }] }] },
    })
    expect(form.form.map(({ type }) => type)).toEqual(['ConfigInput', 'ConfigSection'])
    // The section came without a gid and gets one. generateID cuts six digits off a thirteen-digit
    // time, which leaves seven; the four characters before them are in base 11 and may include a
    // letter.
    expect(form.form[1]).toMatchObject({ gid: expect.stringMatching(/^section-.{4}\d{7}$/), children: [{ gid: 'b' }] })
    // Rules keep what they hold, and only missing keys are filled in, here values and svconfig.
    expect(form.bizrule.rules[0]).toMatchObject({
      filters: [{ opera: '=', own: 1, values: [] }],
      actions: [{ values: ['a'], svconfig: { type: '', componentid: '', list: [] } }],
    })
    // The losses are named in document order, with the gid where there is one.
    expect(msg).toContain('ConfigHologram holo, null, constructor')
  })

  test.each(['', '[{"type":"ConfigContainerForm","form":[{"ty', '[]', '[null]', 'null', '{}', '[{"type":"ConfigInput"}]'])(
    'a damaged layout text fails with its reason: %s',
    text => expect(readJsonIntoLayout(text)).toMatchObject({
      success: false,
      msg: expect.stringContaining('readJsonIntoLayout'),
    }),
  )

  test('only a material that exists has a description', () => {
    expect(genLayClass('form', 'ConfigInput')).toBe(materials.ConfigInput)
    // An empty first argument gives false even for a real material, and so does an inherited name
    // such as toString.
    expect([genLayClass('', 'ConfigInput'), genLayClass('form', 'toString')]).toEqual([false, false])
  })
})

describe('rights', () => {
  // Each group of lines has a field of the same name, so the results depend on which rights reach
  // which lines.
  const lines = (name: string) => ({ type: 'ConfigSubForm', gid: name, children: [field('price')] })
  const group = (type: string, ...children: object[]) => ({ type, gid: type, children })
  // The lines inside the grid stand before 'first' in the document, which lets a later test tell
  // document order from the order of subFormsOf.
  const { form } = read({
    form: [
      field('name'),
      group('ConfigGridContainer', lines('inGrid'), field('secret')),
      lines('first'),
      group('ConfigTabbar', group('ConfigSection', field('total'))),
      lines('second'),
    ],
  })
  const inside = (node: FormLayout | Material) => 'form' in node ? node.form : 'children' in node ? node.children : []
  // Lists each material before its children, so results come in document order.
  const all = (node: FormLayout | Material): Material[] => inside(node).flatMap(child => [child, ...all(child)])
  // Works on a clone, so the shared form stays unrestricted, and checks that the same object comes
  // back. The cast lets tests pass malformed rights.
  const restricted = (...rights: unknown[]) => {
    const copy = structuredClone(form)
    expect((readFieldPermission as (...given: unknown[]) => unknown)(copy, ...rights)).toBe(copy)
    return all(copy).flatMap(material => {
      if (!('datasource' in material) || !('field' in material.datasource) || !material.datasource.field) return []
      const { field, addmode_behavior, editmode_behavior } = material.datasource
      // Yields texts such as 'total add'; a field without marks adds nothing to the list.
      const marks = [!material.visible && 'hidden', addmode_behavior && 'add', editmode_behavior && 'edit'].filter(Boolean)
      return marks.length ? `${field} ${marks.join(' ')}` : []
    })
  }

  test('hide and lock fields at any depth, by the operations asked for', () => {
    // The null for name must be skipped without an error and leave that field unrestricted.
    const rights = { secret: { readable: false }, total: { createable: false, writable: false }, name: null }
    expect(restricted(rights, ['show', 'create'])).toEqual(['secret hidden', 'total add'])
    // Without 'show' the unreadable secret is not hidden, and without 'create' only the writable
    // right of total counts.
    expect(restricted(rights, ['update'])).toEqual(['total edit'])
    // Rights wrapped in a list are not a record by field name, so they restrict nothing.
    expect(restricted([rights], ['show'])).toEqual([])
    expect(readFieldPermission(undefined, rights, ['show'])).toBe(false)
  })

  test('lines have the rights on their own entity: first those of the top level, then those inside containers', () => {
    expect(subFormsOf(form).map(({ gid }) => gid)).toEqual(['first', 'second', 'inGrid'])
    const [hidden, locked] = [{ price: { readable: false } }, { price: { createable: false } }]
    // Rights on the form's own price do not reach the lines, although their field has the same
    // name.
    expect(restricted({ price: { readable: false } }, ['show'])).toEqual([])
    expect(restricted({}, [], [hidden], [['show', 'create']])).toEqual(['price hidden'])
    // Rights pair with the lines by position: {} goes to 'first', locked to 'second' and hidden to
    // 'inGrid'. The grid comes first in the document, hence 'price hidden' before 'price add'. The
    // single list of operations serves all three.
    expect(restricted({}, [], [{}, locked, hidden], [['show', 'create']])).toEqual(['price hidden', 'price add'])
  })
})
