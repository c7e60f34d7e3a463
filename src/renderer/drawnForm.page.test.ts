/*
 * Runs drawn forms inside a mounted page and checks what they show, demand and would send. Small
 * layouts built with `field` and `rule` pass through JSON and `readJsonIntoLayout` into `open`,
 * which has the page's setup create the form. The tests then change fields and read controls,
 * `mistakesIn` and `draftOf`. One page host and the variable `create` serve all tests, so forms
 * have to be opened one after another. Results of scripts and formulas can arrive later, which is
 * why some tests poll or call `settle`.
 */
import { expect, test, vi } from 'vitest'
import { createApp, defineComponent, h } from 'vue'
import { type ChartMaterial, cubeOf, enteredIn } from './charts/cube.ts'
import { draftOf, mistakesIn } from './draft.ts'
import { createDrawnForm, type DrawnForm } from './drawnForm.ts'
import { isChanged } from '@/form/controls.ts'
import type { Change } from '@/form/form.ts'
import { readJsonIntoLayout } from '@/material/index.ts'
import { PageHost, reLaunch, startPages } from '@/platform/index.ts'

/**
 * What the page's setup runs next; `open` replaces it before each launch, because the form has to
 * be created within a component's setup.
 */
let create = () => {}
const page = defineComponent(() => {
  create()
  return () => h('main')
})
document.body.innerHTML = '<div id="app"></div>'
startPages([{ path: 'form', title: '表单' }], { home: () => 'form' })
/**
 * Resolves once the host is ready; `open` waits for it before it launches a page.
 */
const mounted = new Promise<void>(resolve => {
  createApp(PageHost, { name: 'TIV', load: async () => page, onReady: () => resolve() }).mount('#app')
})

/** A text field, known by its name both as an element and to the server. */
const field = (name: string, more: object = {}, complexformula = '') =>
  ({ type: 'ConfigInput', gid: name, visible: true, label: { text: name }, datasource: { field: name, complexformula }, ...more })

/**
 * One condition, that `field` equals `value`, starts the actions. The same string can serve as
 * element id and field name because `field()` uses its name for both.
 */
const rule = (field: string, value: string, ...actions: object[]) => ({
  id: field, name: field, use: true, actions,
  filters: [{ id: '', splicetype: 'AND', opera: '=', componentid: field, valuetype: 'custom', values: [value] }],
})

/**
 * `rights` are those on the fields of the entity Order, by field name; a field that is not listed
 * has no entry at all.
 */
async function open(form: object[], rules: object[] = [], rights = {}): Promise<DrawnForm> {
  await mounted
  const datasource = [{ name: 'main', type: 'entity', ismain: true, entityname: 'Order' }]
  const { data } = readJsonIntoLayout(JSON.stringify([{ type: 'ConfigContainerForm', gid: 'form', datasource, form, bizrule: { rules } }]))
  const drawn = { root: data![0], entity: 'Order', rights: new Map([['Order', rights]]), options: new Map(), again: () => drawn }
  return new Promise(resolve => {
    // Has to be set before `reLaunch`: the launched page calls it during setup, and that call
    // resolves the promise with the finished form.
    create = () => resolve(createDrawnForm(drawn))
    reLaunch({ path: 'form' })
  })
}

const required = { expression: [{ type: 'required', msg: '' }] }
const enter = (form: DrawnForm, field: string, text: string) => form.change({ field }, text)

test('rules show and fill what the rights allow, and only what can be filled in is demanded', async () => {
  const form = await open([
    field('way'),
    field('place', { visible: false, sortindex: 1, ...required }),
    field('limit', { ...required }),
    { type: 'ConfigSection', gid: 'more', visible: false, children: [field('note', required)] },
  ], [
    rule('way', '1', { type: 'show', values: ['place', 'limit', 'more'] }, { type: 'setValue', values: [], svconfig: { list: [{ componentid: 'place', values: ['杭州'] }] } }),
  ], { limit: { readable: false, createable: false, writable: false } })
  // Three fields are required, yet none is demanded: `place` is hidden itself, `note` by its
  // section, and `limit` by the rights.
  expect(mistakesIn(form)).toEqual([])

  enter(form, 'way', '1')
  expect(form.control({ field: 'place' })).toMatchObject({ hidden: false, g_value: '杭州' })
  // The rule names `limit` as well, but a rule cannot show what the rights withhold.
  expect(form.control({ field: 'limit' })!.hidden).toBe(true)
  enter(form, 'place', '')
  // Mistakes follow `sortindex`, where a missing one counts as 0: the section with `note` comes
  // before `place`, which has 1.
  expect(mistakesIn(form)).toEqual(['note必填', 'place必填'])
  // What is sent follows the layout instead, so `place` precedes `note`; `limit` is left out
  // because the user may not fill it in.
  expect(Object.keys(draftOf(form).data_obj)).toEqual(['way', 'place', 'note'])
  enter(form, 'way', '2')
  expect(mistakesIn(form)).toEqual([])
})

test('what rules fill in as a form opens is nothing that somebody would lose', async () => {
  const form = await open([field('way', { datasource: { field: 'way', defaultvalue: '1' } }), field('place')], [
    rule('way', '1', { type: 'setValue', values: [], svconfig: { list: [{ componentid: 'place', values: ['杭州'] }] } }),
  ])
  expect(form.control({ field: 'place' })!.g_value).toBe('杭州')
  // Neither the default of `way` nor the value that the rule derives from it may count as a change
  // by the user.
  expect(form.controls().some(isChanged)).toBe(false)
})

test('methods and formulas read the form and change it', async () => {
  const code = `function () {
    const { data } = this.$form.getItemValueByID('price')
    this.$form.setItemValueByID('level', iif(data > 10, upper('a'), 'b'))
  }`
  // 折扣number-12 is bound to no field, so its name is its label followed by its gid. The formula
  // has to read that as one name, although it contains a hyphen and digits.
  const form = await open([
    field('price', { type: 'ConfigMoney', methods: [{ name: 'onChange', code }] }),
    field('count', { type: 'ConfigNumber' }),
    field('number-12', { type: 'ConfigNumber', label: { text: '折扣' }, datasource: { field: '' } }),
    field('level'),
    field('total', { type: 'ConfigMoney' }, 'iif(count > 1, price*count, price)-折扣number-12'),
    field('day', {}, 'today()'),
  ])
  await vi.waitFor(() => expect(form.control({ field: 'day' })!.g_value).toMatch(/^\d{4}-\d\d-\d\d$/), 10_000)
  enter(form, 'price', '17.27')
  enter(form, 'count', '1.1')
  enter(form, '折扣number-12', '9')
  // 17.27 is above 10, so the method takes the first branch and `upper('a')` gives A.
  await vi.waitFor(() => expect(form.control({ field: 'level' })!.g_value).toBe('A'), 10_000)
  // 17.27 × 1.1 = 18.997, less 9 is 9.997, which the money field holds as 10.00.
  await vi.waitFor(() => expect(form.control({ field: 'total' })!.g_value).toBe('10.00'))
})

test('a save waits for what a method fills in for the field that is left with it', async () => {
  const code = "function () { this.$form.setItemValueByID('level', 'A') }"
  const form = await open([field('name', { methods: [{ name: 'onChange', code }] }), field('level')])
  // With `isTyped` the value is still being typed and the field has not been left; `settle` has to
  // finish that, and the method it starts, before it resolves.
  form.change({ field: 'name' }, '启源', { isTyped: true })
  await form.settle()
  expect(form.control({ field: 'level' })!.g_value).toBe('A')
})

test('a line that only the form has filled in is neither checked nor sent, and one that is gone holds no save up', async () => {
  const lines = { type: 'ConfigSubForm', gid: 'lines', visible: true, datasource: {}, children: [field('customer', {}, 'name'), field('contact', required), field('kind')] }
  const form = await open([field('name'), lines], [
    rule('customer', '云昌', { type: 'show', values: ['contact'] }),
    rule('name', '启源', { type: 'setValue', values: [], svconfig: { list: [{ componentid: 'kind', values: ['厂家'] }] } }),
  ])
  // The form opens with one blank line of its own, which is the `line` taken here.
  const [{ add, remove, list: [line] }] = form.groups as [DrawnForm['groups'][number]]
  const gone = add()
  form.change({ field: 'customer', line: gone.key }, '云昌', { isTyped: true })
  // Removed while its typed value is still pending: `settle` below must not wait for a line that
  // no longer exists.
  remove(gone)
  enter(form, 'name', '启源')
  await form.settle()
  expect(['customer', 'kind'].map(each => form.control({ field: each, line: line!.key })!.g_value)).toEqual(['启源', '厂家'])
  // The formula and the rule have filled the line, but nobody touched it. It still counts as
  // blank, so `typedLines` drops it from both the checks and the draft.
  expect(mistakesIn(form)).toEqual([])
  expect(draftOf(form).mx_data).toEqual([])
})

test('an element that nobody can make anything of is missing by itself, in lines, too', async () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  const broken = field('hour', { type: 'ConfigTime', datasource: { field: 'hour', valueformat: 5 } })
  const form = await open([broken, field('name'), { type: 'ConfigSubForm', gid: 'lines', visible: true, datasource: {}, children: [broken, field('contact')] }])
  const [{ material, list: [line] }] = form.groups as [DrawnForm['groups'][number]]
  // The element without a control is not shown, while its neighbours are, in the form and in the
  // line alike.
  expect([form.materials.map(each => form.shows(each)), material.children.map(each => form.shows(each, line!.key))]).toEqual([[false, true, true], [false, true]])
  enter(form, 'name', '启源')
  form.change({ field: 'contact', line: line!.key }, '王芳')
  // `valuesOf` skips an element that has no control, so `hour` is missing from both parts of the
  // draft.
  expect(draftOf(form)).toEqual({ data_obj: { name: '启源' }, mx_data: [{ contact: '王芳' }] })
  expect(failures).toHaveBeenCalled()
  failures.mockRestore()
})

test('a line that a record brought is checked while it is shown, and sent, also where nobody may change what it holds', async () => {
  const product = field('product', { datasource: { field: 'product', addmode_behavior: 'readonly' } })
  const lines = { type: 'ConfigSubForm', gid: 'lines', visible: true, datasource: {}, children: [product, field('contact', required)] }
  const form = await open([field('way'), lines], [rule('way', '1', { type: 'hide', values: ['lines'] })])
  const { key } = form.groups[0]!.add({} as Change)
  form.change({ field: 'product', line: key }, '电机', { cause: 'brought' })
  // The number in the title is the position among all lines: the blank first line is not checked,
  // but it still counts, so this one is 2.
  expect(mistakesIn(form)).toEqual(['子表单2：contact必填'])
  enter(form, 'way', '1')
  // Hiding the lines ends their checks, but not their sending: `draftOf` does not ask whether the
  // group is shown.
  expect(mistakesIn(form)).toEqual([])
  form.change({ field: 'contact', line: key }, '王芳')
  expect(draftOf(form).mx_data).toEqual([{ product: '电机', contact: '王芳' }])
})

test('charts follow the fields that their filters name, also those that are bound to nothing', async () => {
  const filter = (fieldname: string, value: string) => ({ fieldname, fieldtype: '', operator: '>=', type: '', valuetype: 'formula', value: [value] })
  // The names in braces can contain brackets, hyphens and surrounding spaces.
  const filtercondition = { type: 'AND', filters: [filter('main.total', '{最低金额(元)input-9}*100'), filter('main.day', '{ day }')], children: [] }
  const form = await open([
    field('input-9', { type: 'ConfigNumber', label: { text: '最低金额(元)' }, datasource: { field: '' } }), field('day'),
    { type: 'ConfigChartBar', gid: 'chart', visible: true, datasource: { datasource: ['main'], filtercondition } },
  ])
  const chart = form.elements.get('chart') as ChartMaterial
  const before = enteredIn(form, chart)
  enter(form, '最低金额(元)input-9', '5')
  enter(form, 'day', '2026-03-05')
  // `useCube` watches this value and asks again when it differs, so a field named in a filter has
  // to alter it.
  expect(enteredIn(form, chart)).not.toBe(before)
  // 5 × 100 gives 500, and the source's name is gone from the field names: `main.total` becomes
  // `total`.
  expect(await cubeOf(form, chart)).toMatchObject({ filter: { filters: [{ fieldName: 'total', value: '500' }, { fieldName: 'day', value: '2026-03-05' }] } })
})

test.each([['running', '请稍等,图片上传中'], ['failed', '有文件没有上传成功，请重试或删除']] as const)('a photo whose upload is %s is not missing', async (upload, mistake) => {
  const form = await open([field('photo', { type: 'ConfigPicture' }), field('paper', { type: 'ConfigPicture', ...required })])
  // The photo has no path yet but counts as content. `mistakeOf` therefore keeps the message about
  // the upload, for the required field too, instead of calling it missing.
  for (const name of ['photo', 'paper']) form.change({ field: name }, { g_value: [{ address: 'blob:1', path: '', upload }] })
  expect(mistakesIn(form)).toEqual([mistake, mistake])
})
