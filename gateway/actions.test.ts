/*
 * Tests what users may do with records and accounts through the gateway: share, assign, claim from
 * the pool, disable and reset. Each test calls the routes as two or more users and then reads the
 * data back through list and read, so it checks the effect and not only the reply. Refusals show
 * as an error_code other than 0 or in error_msg. The steps within a test build on one another and
 * cannot be reordered.
 */
import { beforeEach, expect, test } from 'vitest'
import type { EntityRecordData } from '../src/services/universal/records.ts'
import { call, clerk, manager, signIn, startOver } from './testing.ts'

const lin = '027-100100002'
const chen = '027-100100001'

// The tests reassign and delete records and disable users, so each one has to begin from a fresh
// state.
beforeEach(startOver)

interface Row { id: string; [field: string]: string }

/**
 * Conditions are pairs of field and value, compared for equality and joined by AND. The count is
 * the total that the server states, which can be higher than the number of rows it returned.
 */
const list = async (token: string, entity: string, fields = '', condition: [string, string][] = []) => {
  const filters = condition.map(([fieldName, value]) => ({ fieldName, operator: '=', value }))
  const { data } = await call<{ data: Row[]; totalData: [{ totalCount: number }] }>('POST /gw/entity/adv-queryZn', {
    token, query: { entity, fields }, body: { type: 'AND', filters, children: [] },
  })
  return { rows: data.data, count: data.totalData[0].totalCount }
}

/**
 * Hands the error_code on instead of failing, so that a refused read can be tested. The label
 * function searches entityMessage only when called, so it is meant for reads that succeeded; for
 * an unknown field it gives undefined.
 */
const read = async (token: string, entity: string, entityId: string) => {
  const { data, error_code } =
    await call<EntityRecordData>('GET /gw/genericEntity/GetEntityDataV2', { token, query: { entity, entityId } })
  return {
    error_code,
    ...data,
    label: (name: string) => data.entityMessage.find(({ fieldName }) => fieldName === name)?.label,
  }
}

test('a shared order is seen by its receivers with its lines, and names them', async () => {
  const { id } = (await list(manager, 'SalesOrder')).rows[0]!
  // The refusal before the share shows that it is the share that opens the order to the clerk
  // later on.
  expect((await read(clerk, 'SalesOrder', id)).error_code).not.toBe(0)
  const share = { relationShareEntities: 'ReturnMoneyRecord', owningUser: lin, ids: id, sendMessage: 'true' }
  // Somebody who cannot read the order cannot share it either, not even with the same body that
  // works for the manager.
  expect((await call('POST /gw/assignAndShare/share', { token: clerk, body: { ...share } })).error_code).not.toBe(0)
  expect((await call('POST /gw/assignAndShare/share', { token: manager, body: { ...share } })).data).toBe('共享成功')
  const { sharedUsers, detail, ReadMenu } = await read(clerk, 'SalesOrder', id)
  expect(sharedUsers).toMatchObject([{ userId: lin, userName: '林晓雯' }])
  expect(detail!.detailMessages).toHaveLength(10)
  // The payments were named in relationShareEntities, so the receiver's menu counts them too.
  expect(ReadMenu!.find(({ menuName }) => menuName === 'ReturnMoneyRecord')!.num).toBe(57)
})

test('sharing a customer with what belongs to it shows only what its user sees', async () => {
  const { id } = (await list(clerk, 'Account')).rows[0]!
  // Takes a customer from the manager's list that belongs to somebody other than 林晓雯, to stand for
  // one outside the clerk's view.
  const foreign = (await list(manager, 'Account', 'owningUser')).rows.find(({ owningUser }) => owningUser !== '林晓雯')!.id
  // The clerk may set the foreign customer as parent of their own one. That makes it related, so
  // the share below would take it along if rights were not checked for each record.
  const parent = { token: clerk, query: { entity: 'Account', record_id: id }, body: { parentAccountId: foreign } }
  expect((await call('POST /gw/customentity/update', parent)).error_code).toBe(0)
  const share = { relationShareEntities: 'Account', owningUser: lin, ids: id }
  expect((await call('POST /gw/assignAndShare/share', { token: clerk, body: share })).error_code).toBe(0)
  // The share itself succeeds, yet the foreign customer stays closed to the clerk.
  expect((await read(clerk, 'Account', foreign)).error_code).not.toBe(0)
})

test('an assigned order has its new owner in lists, and so have its payments; a deleted one leaves the sum', async () => {
  const { id } = (await list(manager, 'SalesOrder')).rows[0]!
  const query = { relationAssignEntities: 'ReturnMoneyRecord', relationShareEntities: '', ids: id, sendMessage: 'false' }
  const assign = (token: string, owningUser: string) =>
    call('GET /gw/assignAndShare/assign', { token, query: { ...query, owningUser } })
  // An order has one owner, so two ids joined by a comma are refused, although the manager may
  // assign.
  expect((await assign(manager, `${lin},${chen}`)).error_code).not.toBe(0)
  expect((await assign(manager, lin)).data).toBe('分配成功')
  // The clerk's user owns the order by now but still may not assign it: that right does not come
  // with ownership.
  expect((await assign(clerk, chen)).error_msg).toContain('权限')
  expect((await list(manager, 'SalesOrder', 'owningUser')).rows[0]!.owningUser).toBe('林晓雯')
  // The clerk finds all 57 payments of the order because relationAssignEntities named them.
  const payments = await list(clerk, 'ReturnMoneyRecord', 'actualAmount', [['orderId', id]])
  expect(payments.count).toBe(57)

  // Read before the deletion, as the test compares the sum on the order before and after. If it
  // was 1000 and the deleted payment 100, 900 has to be left.
  const paid = Number((await read(manager, 'SalesOrder', id)).label('c__yihuikuan'))
  const [payment] = payments.rows
  const gone = { entity: 'ReturnMoneyRecord', record_id: payment!.id }
  await call('POST /gw/customentity/delete', { token: manager, query: gone })
  const left = Number((await read(manager, 'SalesOrder', id)).label('c__yihuikuan'))
  // Compared as close and not as equal, since subtracting decimal fractions leaves rounding
  // errors.
  expect(left).toBeCloseTo(paid - Number(payment!.actualAmount))
})

test('a pool customer is claimed once, becomes a customer of who claimed it, and can go back', async () => {
  // The condition $NULL$ asks for records where the field is empty, here pool customers that
  // nobody has claimed; read gives 0 for the same state.
  const { id, accountName: name } = (await list(clerk, 'AccountPool', 'accountName', [['applyStatus', '$NULL$']])).rows[0]!
  const act = (token: string, action: string) => call(`POST /gw/accountPool/${action}`, { token, body: { id } })
  // Finds the customer by name, as long as it is in no pool: the second condition wants
  // owningHighSea empty. The count thus tells on which side the customer is.
  const customers = () => list(clerk, 'Account', '', [['accountName', name!], ['owningHighSea', '$NULL$']])
  expect((await read(clerk, 'AccountPool', id)).applyStatus).toBe(0)
  expect((await act(clerk, 'pickUp')).error_code).toBe(0)
  // A claim shuts out everybody else, the manager included.
  expect((await act(manager, 'pickUp')).error_msg).toContain('已被申领')
  expect(await read(clerk, 'AccountPool', id)).toMatchObject({ applyStatus: 1 })
  // Claiming alone does not make a customer yet; only retweetAccount does, after which the pool
  // record can no longer be read.
  expect((await customers()).count).toBe(0)
  await act(clerk, 'retweetAccount')
  expect((await customers()).count).toBe(1)
  expect((await read(clerk, 'AccountPool', id)).error_code).not.toBe(0)

  // The customer is looked up again, since going back to the pool needs its id in Account and not
  // the id that it had in the pool.
  const [customer] = (await customers()).rows
  const { data: [pool] } = await call<{ id: string }[]>('GET /gw/accountPool/getAllPool', { token: clerk })
  const query = { highSea: pool!.id, accountID: customer!.id }
  expect((await call('GET /gw/accountPool/retweet', { token: clerk, query })).data).toBe('转移成功')
  expect((await customers()).count).toBe(0)
  expect((await list(clerk, 'AccountPool', '', [['accountName', name!]])).count).toBe(1)
})

test('a disabled user is out at once; the administrator’s account takes a verification code', async () => {
  const disable = (token: string, userId: string) => call('POST /gw/userDisable/disable', { token, body: { userId } })
  expect((await disable(clerk, chen)).error_msg).toContain('权限')
  expect((await disable(manager, lin)).error_code).toBe(0)
  expect((await list(manager, 'User', 'isDisabled', [['userId', lin]])).rows[0]!.isDisabled).toBe('停用')
  // The token was given out before the user was disabled and is refused on its next use, with the
  // code as a string.
  expect((await call('GET /gw/user/GetUserGoldValue', { token: clerk })).error_code).toBe('-100')

  // Resetting a disabled user gives them a new number and password and lets them in again, which
  // the sign-in below proves.
  const reset = { userId: lin, type: 'mobile', password: 'Neu-pass-1' }
  const activate = (phone: string) => call('POST /gw/userReset/reset', { token: manager, body: { ...reset, phone } })
  expect((await activate('13800000001')).error_msg).toContain('已被其他用户使用')
  expect((await activate('13900000002')).error_code).toBe(0)
  const query = { mobilePhone: '13900000002', password: 'Neu-pass-1', organizationId: '1001' }
  expect((await call('GET /appLogin/login', { query })).error_code).toBe(0)

  const other = await signIn('13800000003')
  // This user has the right to disable, so the refusal asks for verification and does not speak of
  // rights as the clerk's did.
  expect((await disable(other, chen)).error_msg).toContain('验证')
  const sendTarget = '13800000001'
  // The code is sent first and then confirmed, both with the token of the user who acts; the later
  // calls carry no code of their own.
  await call('GET /gw/verificationCode/sendVerificationCode', { token: other, query: { sendTarget } })
  await call('POST /gw/verificationCode/validateCode', { token: other, body: { sendTarget, code: '123456' } })
  // The number already belongs to the account that is reset, so the rule against numbers of other
  // users does not apply.
  const sameNumber = { userId: chen, type: 'mobile', phone: sendTarget, password: 'Neu-pass-1' }
  expect((await call('POST /gw/userReset/reset', { token: other, body: sameNumber })).error_code).toBe(0)
  // The same call as the refused one above now passes, because the code has been confirmed in
  // between.
  expect((await disable(other, chen)).error_code).toBe(0)
})
