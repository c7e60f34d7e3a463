import { beforeAll, beforeEach, expect, test } from 'vitest'
import { call, signIn } from '../testing.ts'
import { date, datetime, define, money, multi, picklist, reference, text } from './model.ts'
import { criteriaTest, filterTest } from './query.ts'
import { stored, type Values } from './values.ts'

const entity = define({
  name: 'Example',
  label: '示例',
  code: '999',
  id: 'id',
  nameField: 'name',
  columns: 'name',
  search: 'name',
  form: {
    基本信息: [
      text('name', '名称'),
      money('price', '价格'),
      picklist('level', '级别', ['高', '中', '低']),
      multi('tags', '标签', ['新', '热', '促']),
      date('day', '日期'),
      datetime('time', '时间'),
      reference('owner', '负责人', 'User'),
    ],
  },
})

const find = (name: string) => entity.fields.get(name)!

const today = stored(new Date(), 3)
const rows: Values[] = [
  { id: 'a', name: 'Alpha 科技', price: '1000.00', level: '1', tags: '新,热', day: today, time: `${today} 23:59` },
  { id: 'b', name: 'beta', price: '200.00', level: '2', tags: '热', day: '2020-01-31', time: '2020-01-31 08:00' },
  { id: 'c', name: '', price: '', level: '', tags: '', day: '', time: '', owner: '027-100100001' },
]

test.each([
  ['name', 'cl', 'ALPHA', 'a'],
  ['name', '=', 'beta', 'b'],
  ['name', '<>', 'beta', 'ac'],
  ['name', '=', '$NULL$', 'c'],
  ['name', '=', '$NOT_NULL$', 'ab'],
  ['price', '>=', '1000', 'a'],
  ['price', '<=', '1000', 'ab'],
  ['price', '=', '200', 'b'],
  ['level', '=', '1,2', 'ab'],
  ['level', '<>', '1', 'bc'],
  ['tags', 'cl', '热', 'ab'],
  ['tags', '=', '新', 'a'],
  ['day', '=', '$TODAY$', 'a'],
  ['day', '=', '$THIS_SEASON$', 'a'],
  ['day', '=', '$YESTERDAY$', ''],
  ['time', '<=', '2020-01-31', 'b'],
  ['time', '>=', today, 'a'],
  ['owner', '=', '027-100100001', 'c'],
  ['owner', 'cl', '陈思', 'c'],
])('%s %s %s finds "%s"', (fieldName, operator, value, found) => {
  const passes = filterTest({ type: 'AND', filters: [{ fieldName, operator, value }] }, '1001', find)
  expect(rows.filter(passes).map(({ id }) => id).join('')).toBe(found)
})

test('groups combine their conditions and children', () => {
  const cheap = { fieldName: 'price', operator: '<=', value: '500' }
  const hot = { fieldName: 'tags', operator: 'cl', value: '热' }
  const unnamed = { fieldName: 'name', operator: '=', value: '$NULL$' }
  const group = { type: 'OR', filters: [unnamed], children: [{ type: 'AND', filters: [cheap, hot] }] }
  expect(rows.filter(filterTest(group, '1001', find)).map(({ id }) => id)).toEqual(['b', 'c'])
})

test.each([
  ["(price > 200) and (&owner = '陈思远')", ''],
  ["&owner like '%思远%' or price < 1000", 'bc'],
  ['level {not in (1,2)}', 'c'],
])('the text %s finds "%s"', (text, found) => {
  expect(rows.filter(criteriaTest(text, '1001', find)).map(({ id }) => id).join('')).toBe(found)
})

interface Page {
  data: Values[]
  totalData: Record<string, unknown>[]
}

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
  expect((await query(clerk, 'c__xinyongedu')).error_msg).toContain('信用额度')
})

test('what the server does not know is refused by name', async () => {
  const condition = { fieldName: 'accountName', operator: 'cl', value: '' }
  expect((await query(manager, 'nonsense')).error_msg).toContain('nonsense')
  expect((await query(manager, '', [{ ...condition, operator: 'like' }])).error_msg).toContain('like')
  const nextYear = { ...condition, operator: '=', value: '$NEXT_YEAR$' }
  expect((await query(manager, '', [nextYear])).error_msg).toContain('$NEXT_YEAR$')
})

test('the guarded entity stays shut until both passwords were given', async () => {
  const token = manager
  const ask = async () => (await call('GET /gw/apiGrid/gridSearch', { token, query: { entity: 'e__xzda' } })).error_code
  expect(await ask()).not.toBe(0)
  const modulePassword = { entity: 'e__xzda', sysSecondPwd: 'Tiv-module-1' }
  await call('POST /gw/sysSecondPwd/checkSysSecondPwd', { token, body: modulePassword })
  expect(await ask()).not.toBe(0)
  await call('POST /gw/secondarypassword/verificationSecondPwd', { token, body: { inputPwd: 'Tiv-second-1' } })
  expect(await ask()).toBe(0)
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
  expect((await call('POST /gw/customentity/delete', { token: clerk, query: record })).error_code).not.toBe(0)
  expect((await call('POST /gw/customentity/delete', { token: manager, query: record })).error_code).toBe(0)
  const found = await query(manager, 'accountName', [{ fieldName: 'accountName', operator: '=', value: '测试客户' }])
  expect(found.data.data).toEqual([])
})
