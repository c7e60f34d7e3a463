/*
 * Times opening forms and typing into them: plain ones, one with lines, and ones drawn in a
 * designer. useForm and useDrawnForm stub the layout and the stored record, so they have to run
 * before a page asks for either. The opening cases then wait for the last field or line, while the
 * typing cases hand over to type, which counts script time alone. Drawn forms are held against the
 * same plain reference runs as ordinary ones.
 */
import { loadReference, openPage, signIn } from './client.mjs'
import { openingTime, scriptTime } from './measure.mjs'

const types = ['text', 'text', 'money', 'picklist', 'text', 'date', 'textarea', 'text', 'phone', 'int']
const options = [{ value: '1', lable: '重点客户' }, { value: '2', lable: '普通客户' }]

/**
 * Types repeat after ten fields: with prefix f, index 13 gives f13, labelled 字段13, of types[3], a
 * picklist.
 */
const cells = (count, prefix) => Array.from({ length: count }, (_, index) => ({
  name: `${prefix}${index}`, label: `字段${index}`, type: types[index % types.length], entity: 'SalesOrder',
  readable: true, canCreate: true, canUpdate: true,
}))
/**
 * Puts each field in a row of its own, so a section of ten fields has ten rows.
 */
const area = (id, fields) => ({ id, title: `分组${id}`, isSpread: 'false', rows: fields.map(cell => ({ cells: [cell] })) })
/**
 * Every field gets the options, whatever its type; only the name ties an entry to its field.
 */
const pickList = fields => fields.map(({ name }) => ({ fieldName: name, options }))
const stored = fields => fields.map(({ name, label }) => ({ fieldName: name, label: `${label}的内容`, fieldValue: `${label}的内容` }))

/** A form of so many fields, ten in a section, and a stored document with so many lines of ten fields. */
async function useForm(page, fieldCount, lineCount) {
  // The lines' fields are named l0 to l9 to keep them apart from f0 onwards, but their labels
  // repeat those of the form: 字段0 to 字段9 occur in both.
  const [fields, lineFields] = [cells(fieldCount, 'f'), cells(10, 'l')]
  // The field count has to be a multiple of ten: 200 gives 20 sections, but 105 would give ten and
  // drop the last five fields. A line count of 0 spreads a plain 0, which adds no key, so such a
  // layout has no hasDetail at all.
  const layout = {
    layoutId: 'bench',
    areas: Array.from({ length: fieldCount / 10 }, (_, index) => area(index, fields.slice(index * 10, index * 10 + 10))),
    pickList: pickList(fields),
    multi: [],
    ...lineCount && {
      hasDetail: {
        detailEntityName: 'SalesOrderDetail', detailEntityLabel: '明细', detailLayout: [area('line', lineFields)],
        detailInfoAreas: [area('line', lineFields)], detailPickList: pickList(lineFields), detailMulti: [],
      },
    },
  }
  // A line is the ten stored fields and then its id, which is an entry like the others and not a
  // property of the line.
  const line = id => [...stored(lineFields), { fieldName: 'id', fieldValue: id, entityId: 'id' }]
  const detailMessages = Array.from({ length: lineCount }, (_, index) => line(`line${index}`))
  const answer = data => route => route.fulfill({ json: { error_code: 0, error_msg: '', data } })
  await page.route('**/gw/layout/mobileLayoutV2*', answer(layout))
  // Playwright tries the route registered last first. This general answer therefore has to come
  // before the two narrower ones, and is left with the requests that neither of them matches.
  await page.route('**/gw/genericEntity/GetEntityDataV2*', answer({ entityMessage: stored(fields), nameField: 'f0', idFieldName: 'id' }))
  // The & after SalesOrder ends the name; without it the pattern would match SalesOrderDetail as
  // well.
  await page.route('**/gw/genericEntity/GetEntityDataV2*entity=SalesOrder&*',
    answer({ entityMessage: stored(fields), nameField: 'f0', idFieldName: 'id', detail: { detailMessages } }))
  // One line with an empty id, for requests that name the lines' entity itself.
  await page.route('**/gw/genericEntity/GetEntityDataV2*entity=SalesOrderDetail&*', answer({ entityMessage: line(''), nameField: 'l0', idFieldName: 'id' }))
}

const materialTypes = {
  text: 'ConfigInput', money: 'ConfigMoney', picklist: 'ConfigSelect', date: 'ConfigDate', textarea: 'ConfigTextarea', phone: 'ConfigInput', int: 'ConfigNumber',
}

/** A form that the company drew itself, with all that its designer writes of each field. */
async function useDrawnForm(page, fieldCount) {
  // Takes over the layout and record stubs without lines; the three routes below only add where
  // the drawn form is found and what it looks like.
  await useForm(page, fieldCount, 0)
  const looks = { fontsize: 14, fontcolor: '', fontweight: '', fontstyle: '', textdecoration: '', textalign: '', letterspacing: 0 }
  // Made by the same cells call as in useForm, so datasource.field names exactly the fields f0
  // onwards of the stubbed record. Only picklists get a listsource: for other types the condition
  // is false, and spreading false adds nothing.
  const form = cells(fieldCount, 'f').map(({ name, label, type }, index) => ({
    gid: `field-${name}`, type: materialTypes[type], visible: true, banprint: false, srch_pdf: false, sortindex: index,
    css: { w: 24, h: -1, height: -1, minw: 1, minh: -1, bgcolor: '', ...looks, pagebreak_before: false, pagebreak_after: false },
    name: { text: label, show: false }, description: '',
    datasource: {
      isbind: true, datasource: 'main', field: name, addmode_behavior: 'editable', editmode_behavior: 'editable', defaultvaluetype: 'custom',
      defaultvalue: '', valueformat: '', format: { type: '' }, linkcomponent: '', linkfield: '', complexformula: '',
      linkdata: { entity: '', conditions: [], showfield: '', triggerTiming: [1, 2] },
    },
    label: { text: label, show: true, label_text_align: 'left', label_position: 'top', css: looks, placeholder_text: '', tooltip: '' },
    expression: [{ id: 'most', type: 'maxlength', value: '200', ruleproperty1: '', ruleproperty2: '', code: '', msg: '', trigger: 'blur', isblock: true }],
    ...type === 'picklist' && { listsource: { datatype: 'custom', listvalue: options.map(({ lable, value }) => ({ name: lable, value })) } },
    methods: [], modifier: { prefix_str: '', suffix_str: '', prefix_icon: '', suffix_icon: '' },
  }))
  const root = {
    gid: 'form', type: 'ConfigContainerForm', name: { text: '', show: false }, columnsnum: 24, usesubmit: true, methods: [], form,
    datasource: [{ name: 'main', type: 'entity', ismain: true, entityname: 'SalesOrder' }], label: { inline: false }, bizrule: { rules: [] },
  }
  const answer = data => route => route.fulfill({ json: { error_code: 0, error_msg: '', data } })
  await page.route('**/gw/rememberlayout/GetRememberlayout*', answer([{ layoutContext: [{ layoutId: 'bench', layoutName: '试验', layoutIcon: '' }] }]))
  await page.route('**/gw/userrememberlayout/getUserRememberlayout*', answer([]))
  // The content is JSON within JSON: the form travels as a string that the client has to parse
  // once more.
  await page.route('**/gw/entity/GetEntityLayoutById*', answer({ content: JSON.stringify({ datajson: [root] }) }))
}

const openDrawnForm = page => openPage(page, 'renderer/views/vehicle/Index')

const labels = (page, text) => page.getByText(text, { exact: true })

const openForm = (page, more = '') => openPage(page, `views/universal/detail/universal-control?entity=SalesOrder&name=销售订单${more}`)

/**
 * Types into the fourth visible input, after half a second for the page to settle. Only the 50
 * keystrokes of the loop are counted; the first one and the pause after it lie before the
 * measurement.
 */
const type = async page => {
  await page.waitForTimeout(500)
  const input = page.locator('input:visible').nth(3)
  await input.focus()
  // The first keystroke of a page is dearer than all others.
  await page.keyboard.type('a')
  await page.waitForTimeout(100)
  return scriptTime(page, async () => {
    for (let key = 0; key < 50; key++) await page.keyboard.type('1')
  })
}

/** What both kinds of forms are compared with. */
const plainForm = {
  // Labels count from 0, so 字段199 belongs to the last of the 200 fields. The reference is loaded
  // while the arguments are evaluated, before openingTime reads its first counter.
  async opened(page) {
    await useForm(page, 200, 0)
    return openingTime(page, await loadReference(page, 'form'), labels(page, '字段199'))
  },
  // loadReference only loads the page and returns the function that changes its address. Without
  // the call to open there would be no form and no input to type into.
  async typed(page) {
    await useForm(page, 200, 0)
    const open = await loadReference(page, 'form')
    await open()
    return type(page)
  },
}

export default [
  {
    name: 'Form: opening one of 200 fields',
    unit: 'ms',
    aim: 2,
    async ours(page) {
      await useForm(page, 200, 0)
      await signIn(page)
      return openingTime(page, () => openForm(page), labels(page, '字段199'))
    },
    reference: plainForm.opened,
  },
  {
    name: 'Form: opening one with 50 lines of 10 fields',
    unit: 'ms',
    aim: 2,
    async ours(page) {
      await useForm(page, 10, 50)
      await signIn(page)
      // The anchors of the lines count from 1, so 明细50 is the last of the 50.
      return openingTime(page, () => openForm(page, '&entityId=1'), page.locator('[data-anchor="明细50"]'))
    },
    async reference(page) {
      await useForm(page, 10, 50)
      // The label 字段9 occurs once in the form itself and once in each of the 50 lines, 51 times in
      // all; index 50 is the last of them.
      return openingTime(page, await loadReference(page, 'form', { entityId: 1 }), labels(page, '字段9').nth(50))
    },
  },
  {
    name: 'Form: 50 keystrokes among 200 fields',
    unit: 'ms',
    aim: 2,
    async ours(page) {
      await useForm(page, 200, 0)
      await signIn(page)
      await openForm(page)
      return type(page)
    },
    reference: plainForm.typed,
  },
  {
    name: 'Drawn form: opening one of 200 fields',
    unit: 'ms',
    // Not 2: the client also reads what its designer wrote of each field, looks, rules and formulas, and slides the page in.
    aim: 2.3,
    async ours(page) {
      await useDrawnForm(page, 200)
      await signIn(page)
      return openingTime(page, () => openDrawnForm(page), labels(page, '字段199'))
    },
    reference: plainForm.opened,
  },
  {
    name: 'Drawn form: 50 keystrokes among 200 fields',
    unit: 'ms',
    aim: 2,
    async ours(page) {
      await useDrawnForm(page, 200)
      await signIn(page)
      await openDrawnForm(page)
      // A change of the hash does not wait for the form to be drawn, so the last label is awaited
      // before typing. Attached is enough, as that label may lie far below the visible part.
      await labels(page, '字段199').waitFor({ state: 'attached' })
      return type(page)
    },
    reference: plainForm.typed,
  },
]
