/*
 * Plays the whole way of a shared form through the gateway: a signed-in manager shares a form and
 * gets a token, and an outsider then works with that token alone. The tests check both what the
 * token opens and what it refuses, such as other records, fields outside the form and payments not
 * made. An `openId` tells one outsider from another under the same token. The sample is reset
 * before each test, so records and shares don't carry over.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ShareFormLayout, ShareLayout, Submission } from '../src/services/shareForm.ts'
import type { EntityRecordData } from '../src/services/universal/records.ts'
import { stored, type Values } from './engine/values.ts'
import { call, signIn } from './testing.ts'

/**
 * An hour from the moment of the call, so a share does not run out during a test.
 */
const soon = () => stored(new Date(Date.now() + 3_600_000))
const openId = 'reader-1'

let manager: string
// Resets first and signs in afterwards, so that the token belongs to the fresh sample.
beforeEach(async () => {
  await call('POST /sample/reset')
  manager = await signIn()
})

/**
 * Shares a form by its name, as the manager would: looks it up among the forms offered for the
 * entity, then asks for a token. An empty `entityId` shares a form for new records. Some tests
 * ignore the result and call it just so that the share exists.
 */
async function shared(name: string, entityName: string, entityId = '') {
  const { data: { data: forms } } = await call<{ data: ShareLayout[] }>('GET /gw/share/GetShareSstting', {
    token: manager, query: { entityName, formType: 'add,edit,share,pay' },
  })
  const { id: outerformId, layouttype } = forms.find(form => form.name === name)!
  const { data } = await call<{ token: string }>('GET /gw/share/GetShareToken', {
    token: manager, query: { entityName, entityId, outerformId, validityTime: soon(), shareId: '', formType: '', operationtype: '' },
  })
  return { token: data.token, formId: outerformId, layouttype }
}

/**
 * Reads as the manager, so tests get ids and names of records that the outsider may not be able to
 * list.
 */
const newest = async (entity: string, field: string) => {
  const { data } = await call<{ data: (Values & { id: string })[] }>('POST /gw/entity/adv-queryZn', {
    token: manager, query: { entity, fields: field }, body: { type: 'AND', filters: [] },
  })
  return data.data
}

/**
 * `more` adds to the query, for instance the `openId` of the reader.
 */
const read = (token: string, entity: string, entityId: string, more = {}) =>
  call<EntityRecordData>('GET /gw/genericEntity/GetEntityDataV2', { token, query: { entity, entityId, ...more } })

test('whoever was sent a record sees its form and its fields, nothing else, and only as long as it is shared', async () => {
  const [customer, other] = await newest('Account', 'accountName')
  const { token, layouttype } = await shared('客户资料', 'Account', customer!.id)
  const layout = await call<ShareFormLayout>('GET /gw/entity/GetEntityLayout', { token, query: { entity: 'Account', type: layouttype, version: '1.0.0' } })
  expect(layout.data.fields!.map(({ __vModel__ }) => __vModel__)).toContain('c__dizhi')
  const { data } = await read(token, 'Account', customer!.id)
  expect(data.entityMessage.map(({ fieldName }) => fieldName)).toContain('accountName')
  expect(data.entityMessage.map(({ fieldName }) => fieldName)).not.toContain('c__xinyongedu')

  // The calls start together as the list is built. None of them should change anything, so their
  // order does not matter.
  const refused = [
    read(token, 'Account', other!.id),
    call('POST /gw/customentity/update', { token, query: { entity: 'Account', record_id: customer!.id }, body: { phone: '1' } }),
    call('POST /gw/entity/adv-queryZn', { token, query: { entity: 'Account', fields: 'accountName' }, body: { type: 'AND', filters: [] } }),
    call('GET /gw/user/bizunit-tree', { token }),
  ]
  for (const { error_code } of await Promise.all(refused)) expect(error_code).not.toBe(0)

  // Ends the share through its log entry. The token is the same as before, so the refusal that
  // follows comes from the share and not from the token.
  const { data: [log] } = await call<{ shareId: string }[]>('GET /gw/share/GetShareLogAll', { token: manager, query: { page: '1' } })
  await call('GET /gw/share/GetShareLogRevoke', { token: manager, query: { shareId: log!.shareId } })
  expect((await read(token, 'Account', customer!.id)).error_msg).toBe('分享已结束')
})

test('a link opens a record only with a form that it was shared with', async () => {
  const [customer, other] = await newest('Account', 'accountName')
  // This token names no record and no form. The same token is refused before the share below and
  // accepted after it, and still does not open the other customer.
  const { data: { token } } = await call<{ token: string }>('GET /gw/sysSetting/GetFormToken', { token: manager })
  expect((await read(token, 'Account', customer!.id)).error_code).not.toBe(0)
  await shared('更正资料', 'Account', customer!.id)
  expect((await read(token, 'Account', customer!.id)).error_code).toBe(0)
  expect((await read(token, 'Account', other!.id)).error_msg).toBe('您没有权限查看')
  const update = (record_id: string, body: Record<string, string>) =>
    call('POST /gw/customentity/update', { token, query: { entity: 'Account', record_id }, body })
  // A field of the form may be changed and even emptied; `c__xinyongedu` is not in the form, and
  // the message names it.
  expect((await update(customer!.id, { phone: '0571-1', c__wangzhi: '' })).error_code).toBe(0)
  expect((await update(customer!.id, { c__xinyongedu: '9' })).error_msg).toContain('c__xinyongedu')
})

test('an entry is paid with the right amount, marked only then, and found again by its author alone', async () => {
  const { token, formId } = await shared('活动报名', 'e__bm')
  const body = { c__xingming: '李雷', c__shouji: '13800138000' }
  const { data: { record_id } } = await call<{ record_id: string }>('POST /gw/customentity/add', { token, query: { entity: 'e__bm', openId }, body })
  // Kept as a function because the same request is sent twice, before and after the payment.
  const mark = () => call('POST /gw/customentity/update', {
    token, query: { entity: 'e__bm', record_id, openId }, body: { c__zhifuzhuangtai: '2' },
  })
  const order = (moneyTotal: string) => call<{ orderId: string }>('POST /gw/wxPay/unifiedOrder', { token, body: { moneyTotal, body: '报名支付', openId } })
  // The right amount is the form's `fee` of 199.00, not what the outsider sends.
  expect((await order('0.01')).error_msg).toBe('支付金额不正确')
  const { data: { orderId } } = await order('199.00')
  // An order exists by now but has not been paid, and that is not enough to mark the entry.
  expect((await mark()).error_msg).toBe('订单尚未支付')
  await call('POST /sample/pay', { body: { orderId } })
  expect((await mark()).error_code).toBe(0)
  const submissions = async (reader: string) =>
    (await call<Submission[]>('GET /gw/share/GetShareFormLogByOpenId', { token, query: { openId: reader, formId } })).data
  expect(await submissions(openId)).toMatchObject([{ entityId: record_id }])
  expect(await submissions('reader-2')).toEqual([])
  // The token is still good for the form, but another reader does not get the entry.
  expect((await read(token, 'e__bm', record_id, { openId: 'reader-2' })).error_code).not.toBe(0)
})

test('a customer orders without an account, and learns of no other customer', async () => {
  const { token, formId } = await shared('在线下单', 'SalesOrder')
  const [customer] = await newest('Account', 'accountName')
  const find = async (queryValue: string) => (await call<{ data: object[] }>('GET /gw/entity/GetEntityLookUpSearch', {
    token, query: { entity: 'SalesOrder', fieldName: 'accountId', to: 'Account', showFields: 'accountName', condition: '', queryValue },
  })).data.data
  // Neither an empty search nor the start of a name gives a customer away; the full name has to be
  // known.
  expect([await find(''), await find(customer!.accountName!.slice(0, 2))]).toEqual([[], []])
  expect(await find(customer!.accountName!)).toHaveLength(1)

  const [product] = await newest('Product', 'productName')
  const order = (line: object) => call<{ record_id: string }>('POST /gw/entity/addWithDetail', {
    token, query: { entityName: 'SalesOrder', openId, formId },
    body: { entityData: { accountId: customer!.id, orderDate: '2026-01-05' }, detailData: [{ productId: product!.id, c__shuliang: '2', ...line }] },
  })
  // The order form has no price among its rows, so an outsider cannot set one.
  expect((await order({ c__danjia: '0.01' })).error_msg).toContain('c__danjia')
  const { data: { record_id }, error_msg } = await order({})
  expect(error_msg).toBe('')
  // No price was sent, so a total other than zero shows that the gateway found the price itself.
  expect((await read(manager, 'SalesOrder', record_id)).data.entityMessage.find(({ fieldName }) => fieldName === 'total')!.fieldValue).not.toBe('0.00')

  // So does a colleague who opens the form.
  const byColleague = await call('POST /gw/entity/updateWithDetail', {
    token: manager, query: { entityName: 'SalesOrder', record_id, openId }, body: { entityData: {}, detailData: [{ productId: product!.id, c__shuliang: '1' }] },
  })
  expect(byColleague.error_msg).toBe('')
})

// Several forms are shared at once here, two of them for the same order, so the `formId` in a
// request has to decide whose rules apply.
test('each form is used by its own rules, whatever else is shared; it offers no more than a reader chooses from', async () => {
  await shared('活动报名', 'e__bm')
  const [order] = await newest('SalesOrder', 'c__NOM')
  const payment = await shared('订单支付', 'SalesOrder', order!.id)
  await shared('核对订单', 'SalesOrder', order!.id)
  const { data: { token } } = await call<{ token: string }>('GET /gw/sysSetting/GetFormToken', { token: manager })
  // The sign-in form, which is public: the test never shares it, yet it accepts an entry. The body
  // has `c__kecheng`, a field that the enrolment form shared above lacks.
  const formId = '110-00000000-0000-0000-0000-000000000001'
  const body = { c__kecheng: '210-100100001', c__xingming: '李雷', c__shouji: '13800138000' }
  const added = await call('POST /gw/customentity/add', { token, query: { entity: 'e__bm', openId, formId }, body })
  expect(added.error_msg).toBe('')

  const marked = await call('POST /gw/customentity/update', {
    token, query: { entity: 'SalesOrder', record_id: order!.id, openId, formId: payment.formId }, body: { c__zhifuzhuangtai: '2' },
  })
  // The field belongs to the payment form and not to the one for checking the order. The answer is
  // therefore about the missing payment, not about the field.
  expect(marked.error_msg).toBe('订单尚未支付')

  const offered = (query: object) => call('GET /gw/entity/GetEntityLookUpSearch', { token, query: { condition: '', ...query } })
  const course = { entity: 'e__bm', fieldName: 'c__kecheng', to: 'e__xm', showFields: 'c__xiangmumingcheng' }
  const customer = { entity: 'SalesOrder', fieldName: 'accountId', to: 'Account', showFields: 'accountName' }
  // `accountId` is also shown in the shared payment form, but that does not open the list of
  // customers.
  expect((await offered(customer)).error_msg).toBe('您没有权限查看')
  expect((await offered(course)).error_msg).toBe('')
  // A course may be looked up, but not with a condition of the reader's own.
  expect((await offered({ ...course, condition: "createdBy = '1'" })).error_msg).toBe('您没有权限查看')

  const [product] = await newest('Product', 'productName')
  const brought = await call<{ destName: string }[]>('GET /gw/entity/GetEntityFieldMappingManager', {
    token, query: { entity: 'SalesOrderDetail', fieldName: 'productId', id: product!.id, actionType: 'update' },
  })
  // Compares the whole list: choosing a product brings its unit and nothing more, a price
  // included.
  expect(brought.data.map(({ destName }) => destName)).toEqual(['c__danwei'])
})
