/*
 * Begins records on the page of another one, their parent, and checks that the parent ends up in
 * the form and in the stored record. What competes with it are defaults of the owner, proposals
 * for a customer, scripts, late replies and the user, who alone may replace it. Most tests prepare
 * or hold back a reply of the gateway before they open the form, act while it is missing, then
 * release it and let the form settle. The results are read from the form by `shown`, and from the
 * gateway by `stored`.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { isAsked, manager, prepareReply, releaseReply, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { trade } from '@/record/families/trade/index.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { type LayoutArea, type LayoutCell, req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

beforeEach(() => startAfresh(manager))

const payment = 'ReturnMoneyRecord'
const lookUp = '/gw/entity/GetEntityLookUpSearch'
const startData = '/gw/entity/initEntityMainData'
const order = { field: 'orderId', id: '005-100100420', idField: 'orderId' }
/**
 * The same kind of parent sits in a differently named field of the delivery, while idField stays
 * the same.
 */
const orderOfTea = { field: 'c__dingdan', id: '005-100200040', idField: 'orderId' }

/** The account 现金. Whoever makes a payment has another one by default. */
async function cash() {
  const { data } = await req_advReferenceList('e__yhzh', 'c__zhanghumingcheng', 1, [])
  const { id } = data.data.find(({ c__zhanghumingcheng }) => c__zhanghumingcheng === '现金')!
  return { field: 'c__shoukuanzhanghu', id, idField: 'c__yhzhId' }
}

/**
 * Asks the gateway again instead of the form, since a parent may be stored without being shown.
 * The values are keyed by field name.
 */
async function stored(entity: string, id: string) {
  const { data } = await req_genericEntityGetEntityData(entity, id)
  return Object.fromEntries(data.entityMessage.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
}

/**
 * A field that the layout lacks gives an empty text, just as an empty one does.
 */
const shown = (form: OpenForm, ...fields: string[]) => fields.map(field => form.control({ field })?.g_value ?? '')

/**
 * The id also stands in for the name that is shown, which is enough where a test compares ids. As
 * a chosen value it counts as a change even if it is the same again.
 */
const choose = (form: OpenForm, field: string, id: string) => form.change({ field }, { g_value: id, g_fieldValue: id }, { cause: 'chosen' })

/** The layout of the next form, with its cells changed; without a change, a cell is left out. */
async function layOut(entity: string, field: string, change?: Partial<LayoutCell>) {
  const { data } = await req_apiLayoutMobileLayout(entity, '', '')
  for (const row of data.areas.flatMap(({ rows }) => rows)) {
    // flatMap puts in what it is given: other cells stay, the named one becomes a changed copy,
    // and an empty list drops it.
    row.cells = row.cells.flatMap(cell => cell.name !== field ? cell : change ? { ...cell, ...change } : [])
  }
  // Meant for the form that is opened next, so this has to come before openForm.
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', reply: { data } })
}

test.each<[string, (field: string) => Promise<unknown>, string]>([
  ['has no field for it', field => layOut(payment, field), ''],
  ['only shows it', field => layOut(payment, field, { canCreate: false }), '现金'],
  ['has a default of its own', field => layOut(payment, field, { defaultValue: '1', defaultValueLabel: '微信' }), '现金'],
  ['does not offer it', () => prepareReply({ path: lookUp, reply: { data: [] } }), ''],
  ['gets no answer about it', () => prepareReply({ path: lookUp, status: 502 }), ''],
])('a payment that is begun on an account belongs to that where the form %s', async (_where, prepare, name) => {
  const parent = await cash()
  // Comes before the form is opened, which would otherwise take the usual layout and replies.
  await prepare(parent.field)
  const form = await openForm(payment, { parent })
  form.change({ field: 'actualAmount' }, '100')
  const saved = await form.save()
  expect(shown(form, parent.field)).toEqual([name])
  // The id is stored in all five cases, even in the three where the form shows no name.
  expect(await stored(payment, saved!.id)).toMatchObject({ [parent.field]: parent.id })
})

test.each([lookUp, startData])('the account on whose page a payment is begun comes before that of its owner, also where %s answers last', async path => {
  const parent = await cash()
  await prepareReply({ path, held: true })
  const form = await openForm(payment, { parent })
  await isAsked(path)
  // `undefined` stands where the key of a line would be, and so means the main record. The rules
  // are in before the held reply is released, which makes that one the later of the two.
  await form.answered('rules undefined')
  await releaseReply(path)
  await form.settle()
  expect(shown(form, parent.field)).toEqual(['现金'])
})

test('the account on whose page a payment is begun stays with another owner, who has a usual one', async () => {
  const parent = await cash()
  const form = await openForm(payment, { parent })
  const { data: { data: users } } = await req_advReferenceList('User', 'userName', 1, [])
  // Several owners in turn, so that the account has to withstand repeated changes and not just the
  // first.
  for (const { id } of users.slice(0, 3)) {
    choose(form, 'owningUser', id)
    await form.settle()
    expect(shown(form, parent.field)).toEqual(['现金'])
  }
})

test('the contact on whose page an order is begun comes before the first one of their customer, also after another customer, and with what belongs to them', async () => {
  const { data: { data: contacts } } = await req_advReferenceList('Contact', 'contactName', 1, [])
  // Promise.all keeps the order, so customers[i] is the customer of contacts[i].
  const customers = await Promise.all(contacts.map(async ({ id }) => (await stored('Contact', id)).accountId!))
  // Finds a customer with at least two contacts. With the customers A, B, A, the last one is at
  // position 2, but indexOf gives 0, so A is taken.
  const own = customers.find((customer, position) => customers.indexOf(customer) < position)!
  const { data: { cascade } } = await req_GetEntityCascade(own, 'SalesOrder', 'accountId')
  const first = cascade.find(({ mainField }) => mainField === 'contactId')!.result![0]!
  // Another contact than the one the gateway proposes first for this customer. Otherwise the test
  // could not tell the parent from the proposal.
  const contact = contacts.find(({ id }, position) => customers[position] === own && id !== first.id)!
  const other = customers.find(customer => customer !== own)!
  const form = await openForm('SalesOrder', { parent: { field: 'contactId', id: contact.id, idField: 'contactId' } })
  await form.settle()
  const contactWith = async (customer: string) => {
    choose(form, 'accountId', customer)
    await form.settle()
    return form.control({ field: 'contactId' })!.g_fieldValue
  }
  expect(await contactWith(own)).toBe(contact.id)
  expect(await contactWith(other)).not.toBe(contact.id)
  // Prepared as start data for the customer: a description, which is to be taken over, and the
  // first contact, which has to give way to the parent.
  const belongings = { description: { destName: 'description', destValue: '电话' }, contactId: { destName: 'contactId', destValue: first.id } }
  form.change({ field: 'description' }, '别人的电话')
  await prepareReply({ path: startData, reply: { data: { data: belongings } } })
  // The phone asks again whose contact that is.
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', status: 502 })
  // The contact comes back although the gateway proposes another one and the prepared failure
  // meets the question about it. The description that was typed gives way to the one that belongs
  // to the choice.
  expect(await contactWith(own)).toBe(contact.id)
  expect(shown(form, 'description')).toEqual(['电话'])
  // Not awaited: the customer changes back at once, and answers for the one in between may not
  // win.
  choose(form, 'accountId', other)
  expect(await contactWith(own)).toBe(contact.id)
})

test('a payment that is saved at once has the customer of the order on whose page it was begun', async () => {
  // The reply takes longer than the test needs to enter the amount. The save therefore has to wait
  // for the order, because the customer comes with it.
  await prepareReply({ path: lookUp, delay: 300 })
  const form = await openForm(payment, { parent: order })
  form.change({ field: 'actualAmount' }, '100')
  const { id } = (await form.save())!
  const { accountId } = await stored('SalesOrder', order.id)
  expect(await stored(payment, id)).toMatchObject({ orderId: order.id, accountId })
})

test('what the user enters before the customer has come, on whose page an order is begun, stays', async () => {
  const { accountId = '' } = await stored('SalesOrder', order.id)
  await prepareReply({ path: lookUp, held: true })
  const form = await openForm('SalesOrder', { parent: { field: 'accountId', id: accountId, idField: 'accountId' } })
  await isAsked(lookUp)
  form.change({ field: 'c__youhui' }, '7')
  await releaseReply(lookUp)
  await form.settle()
  // The price list still arrives with the customer, while the discount keeps the 7 that was typed
  // before the reply.
  expect(shown(form, 'c__jiagebiao', 'c__youhui')).toEqual(['战略价', '7'])
})

test.each<[string, (form: OpenForm) => Promise<unknown>]>([
  ['a discount is typed', async form => {
    form.change({ field: 'c__youhui' }, '5')
    // Waits until the amount of the first line is calculated again, so that the parent's reply
    // comes after that calculation and not during it.
    await form.answered(`formula ${form.lines.list[0]!.key} c__jine`)
  }],
  ['its customer is chosen', async form => {
    choose(form, 'accountId', (await stored('SalesOrder', order.id)).accountId!)
    await form.answered('reference undefined accountId')
    await form.answered(`formula ${form.lines.list[0]!.key} c__jine`)
  }],
  ['another customer is chosen', async form => choose(form, 'accountId', '001-100102922')],
])('an order that is begun on another one has its lines, also if %s before they come', async (_what, act) => {
  const { data } = await req_apiLayoutMobileLayout('SalesOrder', '', '')
  const [{ rows }] = data.areas as [LayoutArea]
  const customer = rows.flatMap(({ cells }) => cells).find(({ name }) => name === 'accountId')!
  // The usual layout has no field for the original order. A copy of the customer's cell serves as
  // one, pointed at orders and not demanded.
  rows.push({ cells: [{ ...customer, name: 'c__yuandingdan', to: 'SalesOrder', nameField: 'c__NOM', showFields: 'c__NOM', req: false }] })
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', reply: { data } })
  await prepareReply({ path: lookUp, held: true })
  const form = await openForm('SalesOrder', { parent: { ...order, field: 'c__yuandingdan' } })
  await act(form)
  await releaseReply(lookUp)
  await form.settle()
  // All ten lines arrive, so neither a recalculated amount nor another customer may count as lines
  // that the user has entered.
  expect(form.lines.list).toHaveLength(10)
})

test('scripts keep what the user enters before the customer has come, on whose page an order is begun; those of defaults keep the customer', async () => {
  const { accountId = '' } = await stored('SalesOrder', order.id)
  await layOut('SalesOrder', 'accountId', { dynamicScript: 'parent' })
  // The first script empties the customer when the order date changes, which may not undo the
  // parent. The second is tied to the customer by the id that layOut put into its cell, and writes
  // to two fields.
  const masterModels = [
    { dynamicScriptId: 'SalesOrder.orderDate', triggerType: 'change', scriptContent: "setValue('accountId', '')" },
    { dynamicScriptId: 'parent', triggerType: 'change', scriptContent: "setValue('description', '脚本'); setValue('c__quxiaoyuanyin', '脚本')" },
  ]
  await prepareReply({ path: '/gw/dynamicScript/query', reply: { data: { masterModels, detailModels: [] } } })
  await prepareReply({ path: lookUp, held: true })
  const form = await openForm('SalesOrder', { parent: { field: 'accountId', id: accountId, idField: 'accountId' } })
  await isAsked(lookUp)
  form.change({ field: 'description' }, '自己')
  await releaseReply(lookUp)
  // The typed description stays. The other field, which nobody touched, takes the script's text
  // and so proves that the script ran.
  await expect.poll(() => shown(form, 'description', 'c__quxiaoyuanyin')).toEqual(['自己', '脚本'])
  expect(form.control({ field: 'accountId' })!.g_fieldValue).toBe(accountId)
})

test('an order on whose page a payment is begun is shown, with its customer, once a newer layout has a field for it', async () => {
  const { c__NOM, accountId } = await stored('SalesOrder', order.id)
  await layOut(payment, order.field)
  // Uses up the prepared layout without the field. The next form gets the gateway's own one, which
  // has it.
  await openForm(payment)
  const form = await openForm(payment, { parent: order })
  // Polled, because the field and its customer may appear only after the form has loaded.
  await expect.poll(() => [...shown(form, order.field), form.control({ field: 'accountId' })!.g_fieldValue]).toEqual([c__NOM, accountId])
})

test('an order on whose page a delivery is begun brings no lines once some were typed, and gives way to another one', async () => {
  await startAfresh(manager, teaShop)
  const { data: { data: [tea] } } = await req_advReferenceList('Product', 'productName', 1, [])
  for (const isTyped of [true, false]) {
    // Each round holds the reply back again, so that the user acts first and the parent's data
    // come second.
    await prepareReply({ path: lookUp, held: true })
    const form = await openForm('e__ckjl', { family: trade, parent: orderOfTea })
    await isAsked(lookUp)
    const product = { g_value: tea!.productName!, g_fieldValue: tea!.id }
    // In the first round a line with a product is entered, and the order stays but adds no lines.
    // In the second another order is chosen, and the late reply may not put the parent back.
    if (isTyped) form.change({ field: 'c__chanpin', line: form.lines.add().key }, product, { cause: 'chosen' })
    else form.change({ field: orderOfTea.field }, { g_value: '另一个', g_fieldValue: '005-100200041' }, { cause: 'chosen' })
    await releaseReply(lookUp)
    await form.settle()
    if (isTyped) expect(form.lines.list).toHaveLength(1)
    expect(form.control(orderOfTea)!.g_fieldValue).toBe(isTyped ? orderOfTea.id : '005-100200041')
  }
})

test('an order that may only be read goes when the user chooses another customer for the payment', async () => {
  await layOut(payment, order.field, { canCreate: false })
  const form = await openForm(payment, { parent: order })
  await form.settle()
  const { data } = await req_advReferenceList('Account', 'accountName', 1, [])
  const other = data.data.find(({ id }) => id !== form.control({ field: 'accountId' })!.g_fieldValue)!
  form.change({ field: 'accountId' }, { g_value: other.accountName!, g_fieldValue: other.id }, { cause: 'chosen' })
  form.change({ field: 'actualAmount' }, '100')
  const { id } = (await form.save())!
  // The user has no means to empty a locked field, so the form itself has to drop an order that
  // belongs to another customer.
  expect(await stored(payment, id)).toMatchObject({ orderId: '', accountId: other.id })
})

test('an order that may only be read stays so once it has gone from a delivery', async () => {
  await startAfresh(manager, teaShop)
  await layOut('e__ckjl', orderOfTea.field, { canCreate: false })
  const form = await openForm('e__ckjl', { family: trade, parent: orderOfTea })
  await form.settle()
  form.change({ field: 'c__kehu' }, { g_value: '', g_fieldValue: '' }, { cause: 'chosen' })
  await form.settle()
  // Emptying the customer takes the order away, but does not open its field for entry.
  expect(form.control(orderOfTea)).toMatchObject({ g_fieldValue: '', access: 'locked' })
})

test('a payment that is overwritten belongs to the order on whose page it was begun, and to its customer', async () => {
  const { data } = await req_advReferenceList(payment, 'orderId', 1, [])
  // The newest ones are for the same order.
  const { id } = data.data.at(-1)!
  const form = await openForm(payment, { parent: order })
  form.change({ field: 'actualAmount' }, '100')
  const field = { fieldName: 'returnMoneyRecordId', fieldLabel: '回款', value: id }
  // Reports a duplicate that may be overwritten, and names the stored payment by its id.
  await prepareReply({ path: '/gw/checking/checkRepeat', reply: { data: { isRepeat: true, cover: true, repeatData: { title: {}, data: [{ rrb: { fields: [field] } }] } } } })
  // Not awaited yet, because the save only ends once the question about the duplicate is answered.
  const saving = form.save()
  await page.getByRole('button', { name: '覆盖此数据' }).last().click()
  // The result carries the id of the overwritten payment, and counts as an update although the
  // form was opened for a new one.
  expect(await saving).toEqual({ id, how: 'updated' })
  const { accountId } = await stored('SalesOrder', order.id)
  expect(await stored(payment, id)).toMatchObject({ orderId: order.id, accountId, actualAmount: '100.00' })
})
