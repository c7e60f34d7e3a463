/*
 * Checks the edit functions through their public index, working on materials made by
 * `addLayoutItem` rather than on hand-written objects. Each test changes its material step by
 * step, so later expectations often rest on earlier calls in the same test. Refusals are compared
 * with their full message, which makes the wording part of what is fixed here.
 */
import { describe, expect, test } from 'vitest'
import type { MaterialOf, MaterialType } from '../index.ts'
import * as edit from './index.ts'

/**
 * Without a gid one is generated. The cast hides a failed creation, which would show only later as
 * missing data.
 */
const make = <T extends MaterialType>(type: T, gid = ''): MaterialOf<T> => edit.addLayoutItem(type, gid).data as MaterialOf<T>
const done = expect.objectContaining({ success: true })
const failure = (msg: string) => expect.objectContaining({ success: false, msg })
/** What only a caller without types can hand over. */
const wrong = <T>(value: unknown) => value as T

test('a new material has an id of its own kind; many made at once have different ones', () => {
  expect(make('ConfigSubForm').gid).toMatch(/^subform-[\da.]{4}\d{7}$/)
  // The set drops repeats, so its size equals the number made only if no two ids are the same.
  expect(new Set(Array.from({ length: 5000 }, () => make('ConfigInput').gid)).size).toBe(5000)
  // An unknown type must come back as a failure, not as an exception.
  expect(edit.addLayoutItem(wrong<'ConfigInput'>('ConfigHologram')))
    .toEqual(failure('addLayoutItem error: generate LayoutItem fail, miss entity!'))
  expect(edit.getClassname(make('ConfigInput'))).toBe('LFInput')
})

test('values by path', () => {
  const tabs = make('ConfigTabbar')
  // Bracket and dot notation have to lead to the same entry, here the second tab.
  expect(edit.getValue(tabs, 'tabbar[1].name')).toMatchObject({ data: '分栏二' })
  expect(edit.setValue(tabs, 'tabbar.1.name', '二')).toEqual(done)
  expect(tabs.tabbar[1]!.name).toBe('二')
  // An object is taken only if its shape fits the present one: a lone `w` is refused, the full set
  // with a changed `w` accepted.
  expect(edit.setValue(tabs, 'css', { w: 1 })).toEqual(failure('type matches are not equal'))
  expect(edit.setValue(tabs, 'css', { ...tabs.css, w: 1 })).toEqual(done)
  // Text that looks like a number is not converted. With the fourth argument set, the message also
  // names the path.
  for (const value of ['3', null, undefined]) {
    expect(edit.setValue(tabs, 'sortindex', value, true)).toEqual(failure('type matches are not equal sortindex'))
  }
  // Covers an unknown name, the length of a list, inherited names and a step below a plain value.
  // A write through `__proto__` would otherwise reach the prototype shared by other objects.
  for (const path of ['srch_pdf', 'children.length', 'constructor', 'css.w.x', '__proto__.polluted']) {
    expect(edit.setValue(tabs, path, 1)).toEqual(failure('fieldName is not a property of itself'))
  }
  expect(edit.getValue(tabs, '')).toEqual(failure('miss fieldName'))
})

test('rules of a field', () => {
  const [input, area] = [make('ConfigInput'), make('ConfigTextarea')]
  // The same rule is refused for an input and accepted for a text area, so the check depends on
  // the kind of material.
  expect(edit.addExpression(input, { type: 'maxlength', value: 'abc' })).toEqual(failure('value is not valid'))
  expect(edit.addExpression(area, { type: 'maxlength', value: 'abc' })).toEqual(done)
  expect(edit.addExpression(input, { id: 'a' })).toEqual(failure('miss params type'))
  edit.addExpression(input, { id: 'a', type: 'maxlength', value: '5' })
  // A rule with an empty id is put in front directly, so that the searches below have to pass over
  // it.
  const stored = { ...input.expression[0]!, id: '', type: 'required' as const }
  input.expression.unshift(stored)
  // Without an id the rule is found by its type; the id "a" must survive the update.
  expect(edit.upExpression(input, { type: 'maxlength', value: '9', isblock: false })).toEqual(done)
  expect(input.expression).toMatchObject([stored, { id: 'a', type: 'maxlength', value: '9', isblock: false }])
  expect(edit.upExpression(input, { id: 'b' })).toEqual(failure('can not find expressionItem by params：id=b type='))
  expect(edit.delExpression(input, 'b')).toEqual(failure('can not find expressionItem by id：b'))
  // The empty id must not match the empty id of the stored rule; the type decides, and only "a"
  // goes.
  expect(edit.delExpression(input, '', 'maxlength')).toEqual(done)
  expect(input.expression).toEqual([stored])
})

describe('data sources', () => {
  // Each row gives the names present and the next one expected. The number follows the highest in
  // use, so 09 leads to 10, and "ds-accountpool" does not count because its ending is no number.
  test.each([
    [[], 'ds-account'],
    [['ds-account'], 'ds-account01'],
    [['ds-account', 'ds-account09'], 'ds-account10'],
    [['ds-account', 'ds-accountpool'], 'ds-account01'],
    // Counting on from the last one would take the name of the first.
    [['ds-account01', 'ds-account'], 'ds-account02'],
  ])('beside %j the next one is %s', (names, expected) => {
    const form = make('ConfigContainerForm')
    for (const name of names) edit.addDatasource(form, { name, type: 'entity' })
    // Capitals and the underscore disappear from the entity name before numbers are compared.
    expect(edit.genDsName(form, 'Acco_unt')).toBe(expected)
  })

  test('another main entity lets go of the fields of the first', () => {
    const form = make('ConfigContainerForm')
    const input = make('ConfigInput')
    input.datasource.field = 'phone'
    edit.upMainDatasource(form, 'Account')
    edit.addChildren(form, input)
    // Naming the same entity again must not clear anything; only the real change below does.
    edit.upMainDatasource(form, 'Account')
    expect(input.datasource.field).toBe('phone')
    edit.upMainDatasource(form, 'Contact')
    expect(input.datasource.field).toBe('')
    // Matching an array also fixes its length, so the new main source has replaced the old one
    // instead of joining it.
    expect(form.datasource).toMatchObject([{ name: 'ds-contact', ismain: true, filtercondition: { type: '', filters: [] } }])
  })

  test('conditions are checked as a whole', () => {
    const { datasource } = make('ConfigChartPie')
    expect(edit.setFilterCondition(datasource, null)).toEqual(failure('setFilterCondition error：miss value'))
    expect(edit.setFilterCondition(datasource, { type: 'AND', order: 1 }))
      .toEqual(failure('setFilterCondition error：value structure error'))
    // The leaf names its type only as `filtertype` and has a gap among its values; it is stored
    // with `fieldtype` "money" and without the null.
    const leaf = { fieldname: 'ds.total', filtertype: 'money', value: [5, null] }
    expect(edit.setFilterCondition(datasource, { type: 'OR', children: [{ type: 'AND', filters: [leaf] }] })).toEqual(done)
    expect(datasource.filtercondition.children[0]!.filters[0]).toMatchObject({ fieldtype: 'money', value: [5] })
  })
})

describe('order among siblings', () => {
  const fill = <T extends Parameters<typeof edit.addChildren>[0]>(container: T, places: number[]) => {
    // Children get the gids A, B and C in turn, so at most three places can be given.
    places.forEach((sortindex, index) => edit.addChildren(container, { ...make('ConfigInput', 'ABC'[index]), sortindex }))
    return container
  }
  // Writes gid and place together in list order: "C0 A1 B2" means that C stands first with place
  // 0.
  const order = (children: { gid: string; sortindex?: number }[]) =>
    children.map(({ gid, sortindex }) => `${gid}${sortindex}`).join(' ')

  // In the last row A first gets 9 while B and C drop to 0 and 1; renumbering then brings A to 2,
  // the same outcome as a move to 2.
  test.each([[2, 0, 'C0 A1 B2'], [0, 2, 'B0 C1 A2'], [0, 9, 'B0 C1 A2']])('from %i to %i', (from, to, expected) => {
    const [form, section] = [fill(make('ConfigContainerForm'), [0, 1, 2]), fill(make('ConfigSection'), [0, 1, 2])]
    edit.sortChildrenIndex(form, from, to)
    edit.sortChildrenIndex(section, from, to)
    expect([order(form.form), order(section.children)]).toEqual([expected, expected])
  })

  test.each([[2, 0, 'A0 B1 C2'], [0, 1, 'A0 B2 C1']])('in the column of a grid, from %i to %i', (from, to, expected) => {
    // A has no place yet, so the column reads B, C, A. Moving from 2 to 0 therefore picks A, and B
    // and C follow with 1 and 2. The children stay in their old array order, which is why the
    // expected text always starts with A.
    const grid = fill(make('ConfigGridContainer'), [-1, 0, 1])
    for (const gid of 'ABC') edit.addChildId(grid.grid, 1, gid)
    edit.sortChildrenIndex(grid, from, to, 1)
    expect(order(grid.children)).toBe(expected)
  })

  test('a column of a grid goes with what stands in it', () => {
    const grid = fill(make('ConfigGridContainer'), [0, 1])
    // X is named by the column but has no material, so it must turn up in the message.
    for (const gid of ['A', 'X']) edit.addChildId(grid.grid, 0, gid)
    // The exchange takes the gids along: what stood in column 0 is deleted through index 2 below.
    expect(edit.sortColumn(grid.grid, 0, 2)).toEqual(done)
    expect(edit.delGridColumn(grid, 2)).toMatchObject({ success: true, msg: '部分组件删除失败: X' })
    // B was in no column and stays, still with place 1, as deleting a column does not renumber the
    // rest.
    expect([grid.grid.columns.map(({ column }) => column), order(grid.children)]).toEqual([[6, 4], 'B1'])
  })
})

test('business rules', () => {
  const { bizrule } = make('ConfigContainerForm')
  const filter = { id: 'f', splicetype: 'AND', opera: '=', componentid: 'a', values: ['1'] }
  const actions = [{ id: 'x', type: 'show', values: ['b'] }]
  // The second condition has no operator, so it should be dropped without the rule being refused.
  const rule = { id: 'r', name: '规则', use: false, filters: [filter, { ...filter, opera: '' }], actions }
  expect(edit.addRule(bizrule, { ...rule, name: '' })).toEqual(failure('miss param of addRule：name'))
  expect(edit.addRule(bizrule, rule)).toEqual(done)
  expect(edit.copyRule(bizrule, 'r')).toEqual(done)
  const [first, copy] = bizrule.rules
  // A list of exactly one condition proves the drop; `svconfig` was not given and comes from the
  // defaults.
  expect(first).toMatchObject({ use: false, filters: [filter], actions: [{ svconfig: { list: [] } }] })
  expect(copy).toMatchObject({ name: '规则_copy', use: true, filters: [{ componentid: 'a' }] })
  expect([copy!.id, copy!.filters[0]!.id, copy!.actions[0]!.id]).not.toEqual(['r', 'f', 'x'])
  expect(edit.setRuleUse(bizrule, 'r', wrong('on'))).toEqual(failure('typeof value error：string'))
  // The rule was stored as off, so switching it off again is refused.
  expect(edit.setRuleUse(bizrule, 'r', false)).toEqual(failure('the same of value'))
  expect(edit.delRule(bizrule, 'z')).toEqual(failure('Error delRule：cannot found rule by id z'))
  // Removing the original must leave the copy in the list.
  edit.delRule(bizrule, 'r')
  expect(bizrule.rules).toEqual([copy])
})

describe('charts and tables', () => {
  test('lists of fields', () => {
    const { category_axis, serieslist } = make('ConfigChartBar').datasource
    // The name lacks its data source, so nothing is added, and the list is still empty when
    // "ds.total" follows.
    expect(edit.seriesList.addField(serieslist, 'total')).toEqual(failure('typeof param[field] error'))
    for (const field of ['ds.a', 'ds.b', 'ds.c']) edit.categoryAxis.addField(category_axis, field)
    // Moving from 0 to 2 takes the first entry out and puts it last, so the two others move up.
    edit.categoryAxis.sortField(category_axis, 0, 2)
    expect(category_axis.list.map(({ field }) => field)).toEqual(['ds.b', 'ds.c', 'ds.a'])
    expect(edit.categoryAxis.delField(category_axis, 'ds.z')).toEqual(failure('cannot found item by field ds.z'))
    expect(edit.categoryAxis.getItemInfo(category_axis, '')).toEqual(failure('typeof param[field] error '))
    edit.seriesList.addField(serieslist, 'ds.total')
    // `toBe` demands the very object of the list, because callers change the entry through it.
    expect(edit.seriesList.getItemInfo(serieslist, 'ds.total').data).toBe(serieslist.list[0])
    expect(serieslist.list[0]!.sequence.reference_axis).toBe('major')
  })

  test('a format of another kind keeps nothing of the one before', () => {
    const { columnlist, statslist } = make('ConfigTable').datasource
    edit.columnList.addField(columnlist, 'ds.total')
    edit.statsList.addField(statslist, 'ds.total', 'sum')
    const [column, statistic] = [columnlist.list[0]!.format.base, statslist.list[0]!.format.base]
    // The values go to decimal, unit and thousand by position; `template` and `timemode` do not
    // belong to this kind and stay empty.
    edit.setByType(column, 'numerical', 2, '元', true)
    expect(column).toEqual({ type: 'numerical', decimal: 2, unit: '元', template: '', thousand: true, timemode: '' })
    edit.setByType(column, 'time', 'yyyy')
    expect(column).toEqual({ type: 'time', decimal: 0, unit: '', template: '', thousand: false, timemode: 'yyyy' })
    // The format of a statistic has no `timemode`, so a kind that a column accepts is refused
    // here.
    expect(edit.setByType(statistic, 'time', 'yyyy')).toEqual(failure('typeof type not match time'))
    expect(edit.setByType(statistic, 'constructor')).toEqual(failure('typeof type not match constructor'))
  })

  test('one source, or several that are joined', () => {
    const { datasource: cube } = make('ConfigChartBar')
    // A source not yet set is no error: its type is empty and no relation is given.
    expect(edit.getCube(cube)).toEqual(['', [], false])
    const whole = { mainfield: 'id', relatedatasource: 'b', relatefield: 'a' }
    // The second link names no related source, so only the first should be stored.
    const relation = { type: 'left', relatefields: [whole, { ...whole, relatedatasource: '' }] }
    expect(edit.setCube(cube, 'multi', [], relation)).toEqual(failure('typeof param[datasource] error length < 1'))
    expect(edit.setCube(cube, wrong('both'), ['a'])).toEqual(failure('typeof param[datasourcetype] not match'))
    edit.setCube(cube, 'multi', ['a', 'b'], relation)
    expect(edit.getCube(cube)).toEqual(['multi', ['a', 'b'], { type: 'left', relatefields: [whole] }])
    // Going back to one source has to clear the joined fields, even though the relation is passed
    // again.
    edit.setCube(cube, 'single', ['a'], relation)
    expect(cube.datasource_relate).toEqual({ type: '', relatefields: [] })
  })
})
