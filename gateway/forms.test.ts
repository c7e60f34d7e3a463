/*
 * Checks over the gateway what a form is filled with, which layout rules fire and what saving
 * refuses. The sample is reset once, before the first test, so the tests share the token, the
 * customer and whatever orders were saved before. ask reads what a chosen record brings into a
 * form; addOrder saves an order and leaves the verdict in error_msg.
 */
import { beforeAll, expect, test } from 'vitest'
import type { CascadeAnswer, LayoutRule, MappingEntry } from '../src/services/universal/forms.ts'
import { call, signIn } from './testing.ts'

let token: string
let customer: string
beforeAll(async () => {
  await call('POST /sample/reset')
  token = await signIn()
  const contact = { entity: 'Contact', record_id: '003-100101200', fields: 'accountId' }
  // Taking the customer from a contact makes sure that the cascade has a contact to bring.
  customer = (await call<{ accountId: string }>('GET /gw/customentity/get', { token, query: contact })).data.accountId
})

const ask = async <T>(endpoint: string, entity: string, fieldName: string, id: string) => (await call<T>(
  `GET /gw/entity/${endpoint}`, { token, query: { id, entity, fieldName, actionType: 'create' } })).data

/**
 * The given values are spread last and replace the valid ones: addOrder({ accountId: '杭州' }) sends
 * 杭州 in place of the customer's id.
 */
const addOrder = (values: object) => call<{ record_id: string }>('POST /gw/customentity/add', {
  token, query: { entity: 'SalesOrder' }, body: { accountId: customer, orderDate: '2026-01-05', ...values },
})

test('a chosen customer brings contact and prices, and narrows the contracts', async () => {
  const { value, cascade } = await ask<CascadeAnswer>('GetEntityCascade', 'SalesOrder', 'accountId', customer)
  expect(value).toContain('有限公司')
  // An array in toMatchObject must have the same length, so these are all the cascades, in this
  // order, and exactly one contact is brought.
  expect(cascade).toMatchObject([
    { mainField: 'contactId', result: [{ id: expect.any(String) }], associateField: 'contactId' },
    { associateField: 'c__hetong', relationField: 'accountId' },
    { associateField: 'c__yuandingdan', relationField: 'accountId' },
  ])
  const mapping = await ask<MappingEntry[]>('GetEntityFieldMappingManager', 'SalesOrder', 'accountId', customer)
  expect(mapping.map(({ destName }) => destName)).toEqual(['c__jiagebiao', 'c__youhui'])
})

test('an order becomes the lines of a stock-out', async () => {
  const [line] = await ask<Record<string, MappingEntry>[]>('initEntityDetailData', 'e__ckjl', 'c__dingdan', '005-100100420')
  expect(line).toMatchObject({
    c__chanpin: { destLabel: expect.stringContaining('伺服电机'), cascade: { cascade: [{ associateField: 'c__pihao' }] } },
    c__tupian: { destValue: expect.stringContaining('.svg') },
  })
})

test('rules fire by the values of the form, and saving checks them again', async () => {
  const query = { layoutId: 'layout-SalesOrder', type: '1' }
  const { data: rules } = await call<LayoutRule[]>('GET /gw/layoutRules/query', { token, query })
  const body = { c__dingdanzhuangtai: '5', c__jiesuanfangshi: '3' }
  const { data: fired } = await call<string[]>('POST /gw/layoutRules/verify', { token, query, body })
  // Filtering the queried rules keeps their order, so the effects do not depend on the order of
  // the fired ids.
  const effects = rules.filter(({ layoutRuleId }) => fired.includes(layoutRuleId))
    .flatMap(({ actions }) => actions.map(({ type, impactFields }) => `${type} ${impactFields?.join(' ')}`))
  expect(effects).toEqual(['show c__quxiaoyuanyin', 'unReadonly accountId c__jiagebiao', 'require c__jiaohuoriqi'])

  expect((await addOrder({})).error_msg).toBe('')
  expect((await addOrder({ c__dingdanzhuangtai: '5' })).error_msg).toContain('取消原因')
  expect((await addOrder({ c__jiesuanfangshi: '3' })).error_msg).toContain('交货日期')
  // 20 itself is refused here, as the message asks for less than 20%.
  expect((await addOrder({ c__jiesuanfangshi: '4', c__youhui: '20' })).error_msg).toContain('低于20%')
})

// Each refusal must quote the value, so one text is both input and expectation.
test.each([
  ['accountId', '杭州'], ['c__youhui', '12.5%'], ['orderDate', 'NaN'], ['c__dingdanzhuangtai', '9'], ['c__tupian', 'upload/lost.png'],
])('%s takes no "%s"', async (field, value) => expect((await addOrder({ [field]: value })).error_msg).toContain(value))
