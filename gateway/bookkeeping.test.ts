/*
 * Tests that account balances follow the records of money in the second sample company. Records
 * are written through `save`, and `balances` is read before and after, so the expected amounts are
 * differences from the start and not fixed totals. The last test switches the sample data to
 * another edition, where receipts can also be listed as an entity of their own.
 */
import { beforeEach, expect, test } from 'vitest'
import { call, signIn } from './testing.ts'

let token: string
beforeEach(async () => {
  await call('POST /sample/reset')
  token = await signIn('13800000001', '1002')
})

type Row = Record<string, string>

/**
 * One page of 200 rows is read and no more, so a longer list would be cut off. Values arrive as
 * text, as in '300.00'.
 */
const rows = async (entity: string, fields: string, filters: object[] = []) =>
  (await call<Row[]>('POST /gw/entity/adv-query', { token, query: { entity, fields, page_size: '200' }, body: { type: 'AND', filters } })).data

/**
 * Balances by the name of the account, turned into numbers so that they can be added to.
 */
const balances = async () => Object.fromEntries(
  (await rows('e__yhzh', 'c__zhanghumingcheng,c__zhanghuyue')).map(account => [account.c__zhanghumingcheng, Number(account.c__zhanghuyue)]))

/**
 * Without a `record_id` a record is added, with one it is changed. The empty `error_msg` is
 * checked here, so a refused save fails at once and not later as a wrong balance.
 */
async function save(entity: string, body: object, record_id = '') {
  const query: Record<string, string> = record_id ? { entity, record_id } : { entity }
  const reply = await call<{ record_id: string }>(`POST /gw/customentity/${record_id ? 'update' : 'add'}`, { token, query, body: { ...body } })
  expect(reply.error_msg).toBe('')
  return reply.data.record_id
}

test('money moves with every record, stays right when one changes, and is what was counted', async () => {
  // The gap skips the third account, which no record here touches.
  const [corporate, cash, , wechat] = ['1', '2', '3', '4'].map(position => `261-10020000${position}`)
  const start = await balances()
  const receipt = await save('ReturnMoneyRecord', { actualAmount: '500', c__shoukuanzhanghu: wechat })
  // The receipt goes from 500 to 600, so the account must gain 600 in all; booking the change as a
  // second receipt would give 1100.
  await save('ReturnMoneyRecord', { actualAmount: '600' }, receipt)
  await save('e__fkjl', { c__zhichujine: '80.5', c__zhaiyao: '快递', c__zhanghu: cash })
  await save('e__zjtb', { c__tiaobojine: '1000', c__huichuzhanghu: cash, c__huiruzhanghu: corporate })
  // Cash loses 80.5 by the payment and 1000 by the transfer, 1080.5 together. Spreading `start`
  // demands that the other accounts stay as they were.
  expect(await balances()).toEqual({
    ...start, 微信: start.微信! + 600, 现金: start.现金! - 1080.5, 对公账户: start.对公账户! + 1000,
  })

  // A count sets the balance to what was found, whatever it was before.
  await save('e__zjpd', { c__shijizhanghujine: '300', c__guanlianzijinzhanghu: cash })
  expect((await balances()).现金).toBe(300)
  // The latest entry comes first: the count, then the transfer, which is skipped, then the
  // payment.
  const [counted, , paid] = await rows('e__szmx', 'c__zhanghuyue,c__shouzhileixing,c__fukuanjine,c__OperateTime', [
    { fieldName: 'c__zhanghu', operator: '=', value: cash },
  ])
  expect(counted).toMatchObject({ c__shouzhileixing: '盘点', c__zhanghuyue: '300.00' })
  expect(paid).toMatchObject({ c__shouzhileixing: '付款', c__fukuanjine: '80.50' })
  // Nobody gave a date: it was today.
  expect(Date.now() - Date.parse(paid!.c__OperateTime!)).toBeLessThan(60_000)
})

test('some editions keep receipts apart, whoever wrote them down, and the others know nothing of that', async () => {
  const query = { entity: 'e__skjl', fields: 'c__shoukuanjine' }
  expect((await call('POST /gw/entity/adv-query', { token, query })).error_msg).toContain('隐藏')
  await call('POST /sample/reset', { body: { edition: 'QDM' } })
  // The reset replaces the data, so the test signs in again before it reads on.
  token = await signIn('13800000001', '1002')
  const before = await rows('e__skjl', 'c__shoukuanjine')
  expect(before.length).toBeGreaterThan(20)
  const { 现金: cash } = await balances()
  await save('ReturnMoneyRecord', { actualAmount: '500', c__shoukuanzhanghu: '261-100200002' })
  // The receipt was saved as a `ReturnMoneyRecord`, yet it has to appear in this list too, and its
  // 500 must reach the account only once.
  expect(await rows('e__skjl', 'c__shoukuanjine')).toHaveLength(before.length + 1)
  expect((await balances()).现金).toBe(cash! + 500)
})
