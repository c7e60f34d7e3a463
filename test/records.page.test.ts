import { beforeEach, expect, test } from 'vitest'
import { manager, startAfresh } from './client.ts'
import { type FilterGroup, quoteLiteral } from '@/core/condition.ts'
import { req_advReferenceList as findForPicker } from '@/services/event/lookups.ts'
import { req_GetEntityLookUpSearch } from '@/services/universal/forms.ts'
import { req_advUniversalEntityList, req_advUniversalRelationsData, req_apiGridGridfilter } from '@/services/universal/lists.ts'
import { req_add, req_detelt, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

beforeEach(() => startAfresh(manager))

const all: FilterGroup = { type: 'AND', filters: [], children: [] }
const customers = (group: FilterGroup, keyword: string) =>
  req_advUniversalEntityList('Account', 'accountName,c__kehujibie', '', [], keyword, 1, group, '', '')

test('a customer is added, found by category and keyword, opened and deleted', async () => {
  const record = { accountName: "O'Neil (1=1) 科技", c__kehujibie: '1' }
  const { data: { record_id } } = await req_add('Account', record)

  const categories = (await req_apiGridGridfilter('Account')).data
  const important = categories.find(({ filterName }) => filterName === '重点客户')!
  const found = (await customers(important.filter, "o'neil")).data.data
  expect(found).toMatchObject([{ id: record_id, c__kehujibie: '重点客户' }])

  const { data: { entityMessage } } = await req_genericEntityGetEntityData('Account', record_id)
  expect(entityMessage.find(({ fieldName }) => fieldName === 'accountName')?.label).toBe(record.accountName)

  const condition = `accountName = ${quoteLiteral(record.accountName)}`
  const lookUp = await req_GetEntityLookUpSearch('', 'accountId', 'Contact', 'accountName', 'Account', condition, 0)
  expect(lookUp.data).toMatchObject({ data: [{ _fields: [{ _fieldValue: record_id }, {}] }] })

  expect((await req_detelt('Account', record_id)).success).toBe(true)
  expect((await customers(all, "o'neil")).data.data).toEqual([])
})

test('a picker finds by any of its fields, a relation of users finds only those related', async () => {
  const typed = ['userName', 'mobilePhone'].map(fieldName => ({ fieldName, operator: 'cl' as const, value: manager }))
  const picked = (await findForPicker('User', 'userName,mobilePhone', 1, typed)).data.data
  expect(picked).toHaveLength(1)

  const related = await req_advUniversalRelationsData('User', 'userName', 'userId,userName', picked[0]!.id, '', 1, true)
  expect(related.data.data).toMatchObject([{ id: picked[0]!.id }])
})
