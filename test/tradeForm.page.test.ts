/*
 * Drives the trade forms without their pages: a form is opened with the trade family, fields are
 * changed in code, and the lines are read back once the answers have come. The tests cover amounts
 * that grow with the pieces made, tax rates that follow the invoice type, and lines that follow
 * the chosen order. Replies prepared just before a change make an answer late, failed or special,
 * so their place in the sequence matters. Each test starts with a fresh session of the same
 * manager.
 */
import { beforeEach, expect, test } from 'vitest'
import { manager, prepareReply, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { trade } from '@/record/families/trade/index.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import { loadStep } from '@/record/page/steps.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData, req_updateWithDetail } from '@/services/universal/records.ts'

beforeEach(() => startAfresh(manager, teaShop))

/**
 * Gives one value per line in the order of the list, so comparing the array also checks how many
 * lines there are.
 */
const inLines = (form: OpenForm, field: string) => form.lines.list.map(({ key }) => form.control({ field, line: key })!.g_value)

/** Chooses the first record, or the one with that name. */
async function choose(form: OpenForm, field: string, name = '') {
  const { to = '', nameField = '' } = form.control({ field })!
  const { data: { data } } = await req_advReferenceList(to, nameField, 1, [])
  // An empty name is contained in any text, so without a name the first record of the first page
  // is found.
  const record = data.find(found => String(found[nameField]).includes(name))!
  // Sets the shown name and the id together, with the cause of a real choice. Most other changes
  // here pass a bare string, as typed text.
  form.change({ field }, { g_value: String(record[nameField]), g_fieldValue: record.id }, { cause: 'chosen' })
}

test('parts grow with what is made of them, also from what the user typed', async () => {
  const form = await openForm('e__zzd', { family: trade })
  const make = (pieces: string) => form.change({ field: 'c__shuliang' }, pieces)
  const parts = () => inLines(form, 'c__lingliaoshuliang')
  make('5')
  await choose(form, 'c__wuliaoqingdan', '碧螺春')
  await expect.poll(parts).toEqual(['10', '5'])
  form.lines.add()
  form.change({ field: 'c__lingliaoshuliang', line: form.lines.list[2]!.key }, '7')
  // Emptying the field must not lose what the amounts were based on: the next number still scales
  // from 5 pieces.
  make('')
  make('6')
  // 10 and 5 for 5 pieces become 12 and 6 for 6. The 7 on the line added by hand belongs to no
  // list of materials and stays, where scaling would give 8.4.
  expect(parts()).toEqual(['12', '6', '7'])
  form.change({ field: 'c__lingliaoshuliang', line: form.lines.list[0]!.key }, '13')
  make('12')
  // The 13 typed for 6 pieces is the new basis of its line, so 12 pieces take 26. The second line
  // doubles from 6 to 12, and the hand-made one keeps its 7.
  expect(parts()).toEqual(['26', '12', '7'])
})

test('half of what a copied document made takes half of its parts', async () => {
  const { data: { data: [source] } } = await req_advReferenceList('e__zzd', 'c__danhao', 1, [])
  const form = await openForm('e__zzd', { family: trade, purpose: 'copy', id: source!.id })
  const parts = inLines(form, 'c__lingliaoshuliang')
  form.change({ field: 'c__shuliang' }, String(Number(form.control({ field: 'c__shuliang' })!.g_value) / 2))
  expect(inLines(form, 'c__lingliaoshuliang')).toEqual(parts.map(part => String(Number(part) / 2)))
  await choose(form, 'c__wuliaoqingdan', '碧螺春')
  await form.settle()
  // This list brings two parts, as in the test above. A total of two means that they replace the
  // copied lines instead of joining them.
  expect(form.lines.list).toHaveLength(2)
})

test('what a record needs for several pieces is taken as that', async () => {
  const form = await openForm('e__zzd', { family: trade })
  // By then, all that the owner brings has been asked for.
  await form.save()
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { error_code: 0, data: [
    { destName: 'c__shuliang', destValue: '4', destLabel: '4' },
    { destName: 'e__zzdmx', destValue: '', destLabel: '', details: [[{ destName: 'c__lingliaoshuliang', destValue: '8', destLabel: '' }]] },
  ] } })
  form.change({ field: 'c__shuliang' }, '4')
  await choose(form, 'c__wuliaoqingdan')
  // The reply gives 8 for 4 pieces. Taking it as the need of a single piece would show 32 here.
  await expect.poll(() => inLines(form, 'c__lingliaoshuliang')).toEqual(['8'])
  form.change({ field: 'c__shuliang' }, '5')
  // 8 for 4 pieces is 2 each, hence 10 for 5.
  expect(inLines(form, 'c__lingliaoshuliang')).toEqual(['10'])
})

test('the type of the invoice taxes all lines, and those that come later', async () => {
  const form = await openForm('e__ckjl', { family: trade })
  const rates = () => inLines(form, 'c__shuilv')
  const invoice = (text: string) => form.change({ field: 'c__fapiaoleixing' }, text)
  form.lines.add()
  // Without an invoice type a new line gets the rate 0, not an empty one.
  await expect.poll(rates).toEqual(['0'])
  invoice('增值税发票')
  await expect.poll(rates).toEqual(['13'])
  form.lines.add()
  await expect.poll(rates).toEqual(['13', '13'])
  await prepareReply({ path: '/gw/ssdb/GetDictDataSsdb', reply: { data: [{ dictvalue: 6 }] } })
  invoice('普通发票')
  await expect.poll(rates).toEqual(['6', '6'])
  invoice('增值税发票')
  await expect.poll(rates).toEqual(['13', '13'])
  await prepareReply({ path: '/gw/ssdb/GetDictDataSsdb', reply: { error_code: 1, error_msg: '服务器忙' } })
  invoice('普通发票')
  await expect.poll(() => document.body.textContent).toContain('服务器忙')
  // A refused lookup leaves the last known rates in place; they are neither emptied nor set to 0.
  expect(rates()).toEqual(['13', '13'])
  // What got no answer is asked again, now and with the next save.
  await prepareReply({ path: '/gw/ssdb/GetDictDataSsdb', times: 2, status: 502 })
  invoice('不开票')
  await form.save()
  expect(rates()).toEqual(['13', '13'])
  // Both prepared failures are used up by now, so this save gets a real answer and the lines
  // change from 13 to 0.
  await form.save()
  expect(rates()).toEqual(['0', '0'])
  // A new form starts at 0 again: the rates seen in the last one must not carry over.
  const next = await openForm('e__ckjl', { family: trade })
  next.lines.add()
  await expect.poll(() => inLines(next, 'c__shuilv')).toEqual(['0'])
})

test('another type of invoice taxes the lines of a stored order anew; what a colleague makes of them stays', async () => {
  const { data: { data: [order] } } = await req_advReferenceList('e__cgdd', 'c__danhao', 1, [])
  const { id } = order!
  const linesOf = async () => (await req_genericEntityGetEntityData('e__cgdd', id)).data.detail!.detailMessages
    .map(line => Object.fromEntries(line.map(({ fieldName, fieldValue = '' }) => [fieldName, fieldValue])))
  // As a set, the rates equal one value just when all stored lines agree on it.
  const rates = async () => new Set((await linesOf()).map(({ c__shuilv }) => c__shuilv))
  const form = await openForm('e__cgdd', { family: trade, purpose: 'edit', id })
  await form.settle()
  // The rate is still on its way when the save begins. A save that did not wait for it would store
  // the old rate.
  await prepareReply({ path: '/gw/ssdb/GetDictDataSsdb', delay: 200 })
  form.change({ field: 'c__fapiaoleixing' }, '不开票')
  // The user looks into the lines meanwhile.
  for (const line of form.lines.list) line.isOpen = true
  expect(await form.save()).toMatchObject({ how: 'updated' })
  expect(await rates()).toEqual(new Set(['0']))

  // This form is opened before the lines are changed behind its back, so it still knows the rate
  // 0.
  const next = await openForm('e__cgdd', { family: trade, purpose: 'edit', id })
  const detailData = (await linesOf()).map(({ c__cgddmxId }) => ({ id: c__cgddmxId, c__shuilv: '9' }))
  expect(await req_updateWithDetail('e__cgdd', id, { entityData: { c__fapiaoleixing: '3' }, detailData })).toMatchObject({ success: true })
  next.change({ field: 'c__beizhu' }, '送到总仓')
  // The form changed nothing but the note. Were it to send its lines or tax them anew because the
  // stored invoice type differs, the 9 would be lost.
  expect(await next.save()).toMatchObject({ how: 'updated' })
  expect(await rates()).toEqual(new Set(['9']))
})

test('a delivery that goes to another customer leaves the order on whose page it was begun', async () => {
  const form = await openForm('e__ckjl', { family: trade, parent: { field: 'c__dingdan', id: '005-100200040', idField: 'orderId' } })
  await expect.poll(() => inLines(form, 'c__chanpin')).toEqual(['洞庭碧螺春'])
  await choose(form, 'c__kehu', '宁波汇成酒店')
  await expect.poll(() => form.lines.list).toHaveLength(0)
  let order: string | undefined
  // Catches the values on their way into the save; returning false keeps the test from depending
  // on what the save would answer.
  form.onSave(async ({ values }) => {
    order = values.c__dingdan
    return false
  })
  await form.save()
  // An empty string, not undefined: the values have to name the order as cleared, or the link to
  // the order it was begun on could remain.
  expect(order).toBe('')
})

async function receiveGoods() {
  const { data: { data: [purchase] } } = await req_advReferenceList('e__cgdd', 'c__danhao', 1, [])
  const { step } = await loadStep({ flowStepId: 'store', entity: 'e__cgdd', entityId: purchase!.id })
  // The options of the step come first, so that the family and the step itself win over entries of
  // the same name.
  return openForm(step!.entity, { ...step!, family: trade, step })
}

test.each([
  ['delivery that is begun on an order', 'c__dingdan', 'c__chanpin', '039',
    () => openForm('e__ckjl', { family: trade, parent: { field: 'c__dingdan', id: '005-100200040', idField: 'orderId' } })],
  ['receipt that a step makes of an order', 'c__caigoudingdan', 'c__chanpinmingcheng', '009', receiveGoods],
])('a %s has the lines of the order that is chosen in the end, and each once', async (_which, field, product, other, open) => {
  const form = await open()
  await form.settle()
  const [order, first] = [form.control({ field })!.g_fieldValue!, inLines(form, product)]
  const linesWith = async (id: string) => {
    form.change({ field }, { g_value: id, g_fieldValue: id }, { cause: 'chosen' })
    await form.settle()
    return inLines(form, product)
  }
  expect(first).not.toEqual([])
  // Half of the goods may belong in another warehouse.
  form.lines.copy(form.lines.list[0]!)
  // Swaps the last three digits of the id for those of another order, such as 005-100200040 for
  // 005-100200039.
  const others = await linesWith(order.slice(0, -3) + other)
  expect(others).not.toEqual([])
  expect(others).not.toEqual(expect.arrayContaining(first))
  // The awaits run from left to right: back to the first order, the same order once more, then
  // none. Equal results show that neither the copied line nor a repeated choice leaves extra
  // lines.
  expect([await linesWith(order), await linesWith(order), await linesWith('')]).toEqual([first, first, []])
})

test.each(['GetEntityFieldMappingManager', 'GetEntityCascade'])('an order goes with its lines if another customer was chosen before its own one had come, also where %s answers last', async question => {
  for (const parent of [undefined, { field: 'c__dingdan', id: '005-100200040', idField: 'orderId' }]) {
    const form = await openForm('e__ckjl', { family: trade, parent })
    // Settling here lets the delay below fall on the requests of the order chosen next. With a
    // parent, settling would let the order's own customer arrive first, and there would be no race
    // to test.
    if (!parent) await form.settle()
    await prepareReply({ path: `/gw/entity/${question}`, times: 2, delay: 300 })
    if (!parent) form.change({ field: 'c__dingdan' }, { g_value: '订单', g_fieldValue: '005-100200040' }, { cause: 'chosen' })
    await choose(form, 'c__kehu', '宁波汇成酒店')
    await form.settle()
    // A late answer must bring back neither the order nor its customer nor its lines.
    expect([form.control({ field: 'c__dingdan' })!.g_fieldValue, form.control({ field: 'c__kehu' })!.g_value, form.lines.list.length]).toEqual(['', '宁波汇成酒店', 0])
  }
})

test('a line that an order brings keeps what the order says, and takes the rest from its product', async () => {
  const form = await openForm('e__ckjl', { family: trade })
  await form.save()
  const { data: { data: [tea] } } = await req_advReferenceList('Product', 'productName', 1, [])
  // The order states the product, a price of 7 and a rate of 9. All else on the line is left for
  // the product to fill.
  const line = [['c__chanpin', tea!.id], ['c__danjia', '7'], ['c__shuilv', '9']].map(([destName, destValue]) => ({ destName, destValue, destLabel: '' }))
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { error_code: 0, data: [
    { destName: 'e__ckjlmx', destValue: '', destLabel: '', details: [line] },
  ] } })
  await choose(form, 'c__dingdan')
  // The 7 is the order's own. The 1 is not part of the prepared reply, so it has to come from the
  // product.
  await expect.poll(() => [inLines(form, 'c__danjia'), inLines(form, 'c__danweihuansuanlv')]).toEqual([['7'], ['1']])
  await form.settle()
  expect(inLines(form, 'c__shuilv')).toEqual(['9'])
  form.change({ field: 'c__fapiaoleixing' }, '增值税发票')
  await form.settle()
  // Once the user picks an invoice type, its rate replaces even the one that the order brought.
  expect(inLines(form, 'c__shuilv')).toEqual(['13'])
})
