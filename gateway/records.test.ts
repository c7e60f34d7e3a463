/*
 * Exercises records through gateway calls: searching, adding, changing and deleting, and above all
 * what each user may see or do. The data is reset once, so what one test adds can still be there
 * for the next. Both users sign in again before each test, because a test may sign one of them
 * out. Refusals are read from error_code or error_msg, as a refused call still returns an answer.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { Values } from './engine/values.ts'
import { call, signIn } from './testing.ts'

interface Page {
  data: Values[]
  totalData: Record<string, unknown>[]
}

/**
 * Asks for the first page of customers, sorted by name. No page size is sent, so the server's own
 * applies: the first test gets 20 rows of 3000.
 */
const query = (token: string, fields: string, filters: object[] = []) => call<Page>('POST /gw/entity/adv-queryZn', {
  token,
  query: { entity: 'Account', fields, page_no: '1', sortField: 'accountName', ascending: 'true' },
  body: { type: 'AND', filters, children: [] },
})

let manager: string
let clerk: string
beforeAll(() => call('POST /sample/reset'))
beforeEach(async () => {
  manager = await signIn()
  clerk = await signIn('13800000002')
})

test('managers see all customers, clerks their own and no protected field', async () => {
  const all = await query(manager, 'accountName,c__xinyongedu')
  expect(all.data.totalData[0]).toEqual({ totalCount: 3000 })
  expect(all.data.data).toHaveLength(20)
  const own = await query(clerk, 'owningUser')
  expect(new Set(own.data.data.map(({ owningUser }) => owningUser))).toEqual(new Set(['林晓雯']))
  // Naming a protected field refuses the whole query; the field is not quietly left out.
  expect((await query(clerk, 'c__xinyongedu')).error_msg).toContain('信用额度')
})

test('what the server does not know is refused by name', async () => {
  const condition = { fieldName: 'accountName', operator: 'cl', value: '' }
  expect((await query(manager, 'nonsense')).error_msg).toContain('nonsense')
  expect((await query(manager, '', [{ ...condition, operator: 'like' }])).error_msg).toContain('like')
  // An unknown placeholder must not be compared as plain text, which could give an empty list and
  // hide the mistake.
  const nextYear = { ...condition, operator: '=', value: '$NEXT_YEAR$' }
  expect((await query(manager, '', [nextYear])).error_msg).toContain('$NEXT_YEAR$')
})

test('the guarded entity stays shut until both passwords were given', async () => {
  const token = manager
  // The same question is asked after each step: refused at first, refused after one password,
  // answered after both.
  const ask = async () => (await call('GET /gw/apiGrid/gridSearch', { token, query: { entity: 'e__xzda' } })).error_code
  expect(await ask()).not.toBe(0)
  const modulePassword = { entity: 'e__xzda', sysSecondPwd: 'Tiv-module-1' }
  await call('POST /gw/sysSecondPwd/checkSysSecondPwd', { token, body: modulePassword })
  expect(await ask()).not.toBe(0)
  await call('POST /gw/secondarypassword/verificationSecondPwd', { token, body: { inputPwd: 'Tiv-second-1' } })
  expect(await ask()).toBe(0)
  // Signing out ends what the passwords opened, so a new sign-in finds the entity shut.
  await call('GET /gw/user/UserExit', { token })
  const again = await call('GET /gw/apiGrid/gridSearch', { token: await signIn(), query: { entity: 'e__xzda' } })
  expect(again.error_code).not.toBe(0)
})

test('records are added, changed and deleted by those who may', async () => {
  const address = { entity: 'Account' }
  const body = { accountName: '测试客户', c__kehujibie: '1' }
  const add = (token: string, values: object) =>
    call<{ record_id: string }>('POST /gw/customentity/add', { token, query: address, body: { ...values } })
  expect((await add(clerk, { c__kehujibie: '1' })).error_msg).toContain('客户名称')
  const { record_id } = (await add(clerk, body)).data
  const record = { ...address, record_id }
  const change = { token: clerk, query: record, body: { shortName: '测试' } }
  expect((await call('POST /gw/customentity/update', change)).error_code).toBe(0)
  // The clerk made the record and may change it, yet may not delete it; the manager may.
  expect((await call('POST /gw/customentity/delete', { token: clerk, query: record })).error_code).not.toBe(0)
  expect((await call('POST /gw/customentity/delete', { token: manager, query: record })).error_code).toBe(0)
  const found = await query(manager, 'accountName', [{ fieldName: 'accountName', operator: '=', value: '测试客户' }])
  expect(found.data.data).toEqual([])
})

test('an order’s lines belong to those who may see it, and statements to those who may make them', async () => {
  const idsOf = async (token: string, entity: string) => {
    // The page_size is large because the lists are compared with each other: on short pages a line
    // could seem foreign merely for lying on a later page.
    const answer = await call<Page>('POST /gw/entity/adv-queryZn', {
      token, query: { entity, fields: '', page_size: '5000' }, body: { type: 'AND', filters: [], children: [] },
    })
    return answer.data.data.map(({ id }) => id!)
  }
  const [own, all] = await Promise.all([clerk, manager].map(token => idsOf(token, 'SalesOrderDetail')))
  expect(own!.length).toBeGreaterThan(0)
  // A line that the manager sees and the clerk does not.
  const foreign = all!.find(id => !own!.includes(id))!
  // An order of the clerk's own. In the updateWithDetail attempt only the line inside is foreign,
  // so a check of the order alone would let the new price through.
  const [order] = await idsOf(clerk, 'SalesOrder')
  const line = { entity: 'SalesOrderDetail', record_id: foreign }
  const tries = [
    ['GET /gw/genericEntity/GetEntityDataV2', { query: { entity: line.entity, entityId: foreign } }],
    ['POST /gw/customentity/update', { query: line, body: { c__danjia: '0.01' } }],
    ['POST /gw/customentity/delete', { query: line }],
    ['POST /gw/entity/updateWithDetail', {
      query: { entityName: 'SalesOrder', record_id: order! },
      body: { entityData: {}, detailData: [{ id: foreign, c__danjia: '0.01' }] },
    }],
    ['POST /gw/inventory/accountStatementGenerate', {
      body: { type: 'CUSTOMER', date: '2026-01-31', targetId: (await idsOf(clerk, 'Account'))[0] },
    }],
  ] as const
  // The last attempt names a customer of the clerk's own; what is missing there is the right to
  // make statements.
  for (const [endpoint, parts] of tries) {
    expect((await call(endpoint, { token: clerk, ...parts })).error_code, endpoint).not.toBe(0)
  }
  // The refused calls must also have left the line in place.
  expect(await idsOf(manager, 'SalesOrderDetail')).toContain(foreign)
})

test('the total of an order follows its lines and its discount; an update leaves the lines, and the values of lines, that it does not name', async () => {
  const accountId = (await query(manager, '')).data.data[0]!.id
  const productId = '004-100100001'
  const line = (c__shuliang: string) => ({ productId, c__shuliang, c__danjia: '12.50' })
  const entityData = { accountId, orderDate: '2026-01-05' }
  const address = { entityName: 'SalesOrder' }
  const added = await call<{ record_id: string }>('POST /gw/entity/addWithDetail', {
    token: manager, query: address, body: { entityData, detailData: [line('2'), line('4')] },
  })
  const { record_id } = added.data
  const read = async () => {
    const { data } = await call<{ entityMessage: Values[]; detail: { detailMessages: Values[][] } }>(
      'GET /gw/genericEntity/GetEntityDataV2', { token: manager, query: { entity: 'SalesOrder', entityId: record_id } })
    const total = data.entityMessage.find(({ fieldName }) => fieldName === 'total')!.fieldValue
    return { total, lines: data.detail.detailMessages.map(fields => fields.find(({ entityId }) => entityId)!.entityId!) }
  }
  const first = await read()
  // 2 × 12.50 + 4 × 12.50 = 75.00.
  expect(first.total).toBe('75.00')
  expect(first.lines).toHaveLength(2)
  // The first line goes to 10 pieces and keeps its unnamed price of 12.50, the second is not named
  // and stays, and a third is new: 125 + 50 + 12.50 = 187.50. The discount of 10 percent leaves
  // 168.75.
  await call('POST /gw/entity/updateWithDetail', {
    token: manager,
    query: { ...address, record_id },
    body: { entityData: { ...entityData, c__youhui: '10' }, detailData: [{ id: first.lines[0], c__shuliang: '10' }, line('1')] },
  })
  expect(await read()).toMatchObject({ total: '168.75', lines: [...first.lines, expect.any(String)] })
})

test('a company that registers has the records that it enters, and nothing that is made up about them', async () => {
  const mobilePhone = '13911112222'
  await call('POST /login/registerInMobilePhone', { body: { emailMobilePhone: mobilePhone } })
  await call('POST /login/updateNewUserProfileInMobilePhone', {
    body: { mobilePhone, organizationName: '新公司', securityCode: '123456', userName: '赵一', LoginPassword: 'Tiv-sample-1' },
  })
  const token = await signIn(mobilePhone, '1003')
  const customer = { accountName: '某某有限公司', c__kehujibie: '1', c__genjinjieduan: '4' }
  const { data } = await call<{ record_id: string }>('POST /gw/customentity/add', { token, query: { entity: 'Account' }, body: customer })
  const progress = await call<object[]>('GET /gw/progressAxis/GetProgress', { token, query: { entity: 'Account', entityId: data.record_id } })
  // One entry, for the stage that was entered; an invented history would add more.
  expect(progress.data).toHaveLength(1)
})

test('of a customer that they may not see, users read the name alone, through whatever belongs to them', async () => {
  // The phone must not be empty: otherwise the blank expected below would prove nothing, and the
  // last check would look for an empty text, which every string contains.
  const [hidden] = (await query(manager, 'accountName,phone,owningUser', [{ fieldName: 'phone', operator: '=', value: '$NOT_NULL$' }])).data.data
    .filter(({ owningUser }) => owningUser && owningUser !== '林晓雯')
  const contact = { contactName: '沈若兰', accountId: hidden!.id }
  const { data: { record_id } } = await call<{ record_id: string }>('POST /gw/customentity/add', { token: clerk, query: { entity: 'Contact' }, body: contact })
  const feed = { entityName: 'Contact', entityId: record_id, fieldNames: 'accountId@@@accountId.phone@@@accountId.c__dizhi' }
  const { data: { data: [row] } } = await call<{ data: Values[] }>('GET /gw/event/GetQueryListView', { token: clerk, query: feed })
  // The clerk's own contact leads to the hidden customer: the name comes through, while the fields
  // reached by a dot are blanked, not refused.
  expect(row).toMatchObject({ accountId: hidden!.accountName, 'accountId.phone': '', 'accountId.c__dizhi': '' })

  const { data } = await call('POST /gw/checking/checkRepeat', { token: clerk, query: { entityName: 'Account' }, body: { accountName: hidden!.accountName } })
  expect(data).toMatchObject({ isRepeat: true })
  // The duplicate check may say whose customer it is, but must not give the phone number.
  expect(JSON.stringify(data)).toContain(hidden!.owningUser)
  expect(JSON.stringify(data)).not.toContain(hidden!.phone)
})
