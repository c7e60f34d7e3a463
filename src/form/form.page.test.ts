/*
 * Checks how a form takes in changes and judges its mistakes, without mounting a component. A
 * fresh form with a text and a picklist field is built before each test; most tests then send
 * values through `change` and look at what listeners heard, what the controls hold or what
 * `findMistakes` returns. Tests about planned answers wait for `settle`, and those about lines put
 * groups from `createLines` into the form first.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { newControl, newSection, sentInLine } from './controls.ts'
import { createForm, type Form } from './form.ts'
import { createLines } from './lines.ts'
import { findMistakes } from './mistakes.ts'
import { uploadingText } from '@/fields/files.ts'

let form: Form

beforeEach(() => {
  // `createForm` registers `onScopeDispose`, so it needs an active scope. `run` gives undefined
  // only for a scope that was stopped, hence the assertion.
  form = effectScope().run(createForm)!
  const unit = newControl({ name: 'unit', label: '单位', type: 'picklist', g_pickListOptions: [{ value: '1', lable: '台' }] })
  form.sections = [newSection('产品', [newControl({ name: 'name', label: '名称', type: 'text' }), unit])]
})

// Six changes give three reports. The repeated name and the text 台, which matches the option
// already held, end at the comparison with the old content; the repeated unit passes it because
// its cause is `chosen`. A place without a control is dropped silently.
test('the same value again is no change, unless the user chose it', () => {
  const heard: string[] = []
  form.onChange(({ field, cause, before }) => void heard.push(`${field} ${cause}, was ${before.g_value as string}`))
  const unit = { g_value: '台', g_fieldValue: '1' }
  form.change({ field: 'name' }, '电机')
  form.change({ field: 'name' }, '电机')
  form.change({ field: 'unit' }, unit)
  form.change({ field: 'unit' }, unit, { cause: 'chosen' })
  form.change({ field: 'unit' }, '台')
  form.change({ field: 'missing' }, '台')
  expect(heard).toEqual(['name entered, was ', 'unit entered, was ', 'unit chosen, was 台'])
})

test('of a text that ends in half an emoji, a line sends the rest', () => {
  const control = newControl({ name: 'remark', label: '备注', type: 'textarea', g_fieldValue: '加急😀\ud83d' })
  expect(sentInLine(control)).toEqual([['remark', encodeURI('加急😀')]])
})

test('what a listener changes, at once or with an answer that it planned, came with the record that it heard of', async () => {
  const customer = newControl({ name: 'customer', label: '客户', type: 'reference' })
  // The sections are held in a `shallowRef`, so a new array replaces the old one; a push would not
  // refresh the computed controls.
  form.sections = [...form.sections, newSection('客户', [customer])]
  form.onChange(({ control }) => {
    if (control !== customer) return
    form.change({ field: 'name' }, '电机')
    // `plan` remembers the change that is being reacted to and restores it around the effect.
    // Without that, the answer would arrive outside any reaction and `unit` would have no
    // `filledBy`.
    form.plan('unit', 0, async () => () => form.change({ field: 'unit' }, '台'))
  })
  form.change({ field: 'customer' }, { g_value: '启源', g_fieldValue: '1' }, { cause: 'chosen' })
  await form.settle()
  const owners = () => ['name', 'unit'].map(field => form.control({ field })!.filledBy)
  expect(owners()).toEqual([customer, customer])
  // Made outside a listener, this change has no trigger, so it clears the owner of `name` alone.
  form.change({ field: 'name' }, '泵')
  expect(owners()).toEqual([undefined, customer])
})

test('changes that set off one another without end come to one', () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  form.onChange(({ field, control }) => form.change({ field }, `${control.g_value as string}.`))
  // The field is empty already, so this sets off nothing.
  form.change({ field: 'name' }, '')
  form.change({ field: 'name' }, '.')
  // The user's change has chain 0 and leaves one dot; chains 1 to 20 add one each, which makes 21.
  // The change with chain 21 is refused with the single error.
  expect(form.control({ field: 'name' })!.g_value).toHaveLength(21)
  expect(failures).toHaveBeenCalledTimes(1)
  failures.mockRestore()
})

test('what is typed counts as entered once its field is left, or the form is saved; a choice does at once', async () => {
  const heard: string[] = []
  form.onEntered(({ control, before }) => void heard.push(`${before.g_value as string}>${control.g_value as string}`))
  // Both texts wait under one place, and the later keeps the `before` of the first: listeners hear
  // '>电机', never the half-typed 电.
  for (const text of ['电', '电机']) form.change({ field: 'name' }, text, { isTyped: true })
  form.change({ field: 'unit' }, { g_value: '台', g_fieldValue: '1' }, { cause: 'chosen' })
  expect(heard).toEqual(['>台'])
  form.leaveField()
  form.change({ field: 'name' }, '泵', { isTyped: true })
  // `settle` leaves the field first, as saving does, so 泵 is heard without a further call.
  await form.settle()
  expect(heard).toEqual(['>台', '>电机', '电机>泵'])
})

test('nothing is asked anew for a form that is gone', async () => {
  const scope = effectScope()
  const left = scope.run(createForm)!
  const ask = vi.fn(async () => undefined)
  left.plan('price', 0, ask)
  // Nothing is awaited between `settle` and `stop`, so the scope ends before the answer can be
  // dealt with.
  const settled = left.settle()
  scope.stop()
  await settled
  expect(ask).toHaveBeenCalledTimes(1)
})

test('what is missing is named before what is still being uploaded', () => {
  const photos = newControl({ name: 'photos', label: '照片', type: 'picture', g_value: [{ address: '', path: '', upload: 'running' }] })
  const name = newControl({ name: 'name', label: '名称', type: 'text', req: true })
  // The photos stand first in the section, so the order expected below cannot come from the order
  // of the fields.
  form.sections = [newSection('产品', [photos, name])]
  expect(findMistakes(form)).toEqual(['“名称”不能为空', uploadingText])
})

test('an old line may lack what its user only reads, until another product has to fill it; a new line may not', () => {
  // A function, because each line needs controls of its own: a change writes into them.
  const newControls = () => [
    newControl({ name: 'product', label: '产品', type: 'reference', to: 'Product', g_fieldValue: '电机' }),
    newControl({ name: 'model', label: '型号', type: 'text', req: true, access: 'locked' }),
    newControl({ name: 'amount', label: '数量', type: 'int', req: true, g_value: '1', g_fieldValue: '1' }),
  ]
  const lines = createLines(form, { title: '明细', newControls, stored: [{ id: '1', controls: newControls() }] })
  form.groups = [lines]
  const mistakesAfter = (field: string, text: string) => {
    form.change({ field, line: lines.list[0]!.key }, { g_value: text, g_fieldValue: text })
    return findMistakes(form)
  }
  const isMissing = ['第1条明细：“型号”不能为空']
  // The locked model is empty from the start, but neither it nor the product has changed, so only
  // the amount is held to `req`.
  expect(mistakesAfter('amount', '2')).toEqual([])
  expect(mistakesAfter('amount', '')).toEqual(['第1条明细：“数量”不能为空'])
  expect(mistakesAfter('amount', '3')).toEqual([])
  expect(mistakesAfter('product', '泵')).toEqual(isMissing)
  expect(mistakesAfter('model', 'B-2')).toEqual([])
  expect(mistakesAfter('model', '')).toEqual(isMissing)
  // With the stored product back and the model empty as before, nothing counts as changed for the
  // model any longer.
  expect(mistakesAfter('product', '电机')).toEqual([])
  // The copy has no id, so it is judged as a new line although its content equals that of the
  // stored one.
  lines.copy(lines.list[0]!)
  expect(findMistakes(form)).toEqual(['第2条明细：“型号”不能为空'])
})

test('an odd phone number is a mistake of whoever types it, not of whoever finds it there or chooses its record', () => {
  const customer = newControl({ name: 'customer', label: '客户', type: 'reference' })
  const stored = { g_value: '021-5888 0000', g_fieldValue: '021-5888 0000' }
  form.sections = [newSection('客户', [customer, newControl({ name: 'phone', label: '电话', type: 'phone', ...stored })])]
  // The phone is changed while the customer's change is being reacted to, so its `filledBy` is the
  // customer. Typing the number afterwards removes that mark, and the last check finds a mistake.
  form.onChange(({ control }) => { if (control === customer) form.change({ field: 'phone' }, '0571-88880000-801') })
  const mistakesAfter = (field: string, text: string) => {
    form.change({ field }, text)
    return findMistakes(form).length
  }
  expect(findMistakes(form)).toEqual([])
  expect(mistakesAfter('phone', '021-5888 000')).toBe(1)
  // Typing the stored number again is accepted, odd as it is.
  expect(mistakesAfter('phone', '021-5888 0000')).toBe(0)
  expect(mistakesAfter('customer', '启源')).toBe(0)
  expect(mistakesAfter('phone', '0571-88880000-80')).toBe(1)
})

test('a change finds its line in any group, and none once the line is gone', () => {
  const [costs, people] = ['费用', '同行人'].map(title =>
    createLines(form, { title, newControls: () => [newControl({ name: 'name', label: '名称', type: 'text' })] }))
  form.groups = [costs!, people!]
  const [cost, first, second] = [costs!.add(), people!.add(), people!.add()]
  people!.remove(first)
  // Keys are counted across all groups, so a key alone finds its line. That of `first` is in no
  // list any more, and its change is dropped: the removed line keeps its empty name.
  for (const [line, name] of [[cost, '车票'], [first, '王芳'], [second, '李雷']] as const) form.change({ field: 'name', line: line.key }, name)
  expect([cost, first, second].map(({ controls }) => controls[0]!.g_value)).toEqual(['车票', '', '李雷'])
})
