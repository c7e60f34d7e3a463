/*
 * Runs the record services against a sample server, from saving a record through lists, look-ups
 * and relations to its deletion. The hook resets the data and stores a fresh login before each
 * test, so neither test relies on what the other left behind.
 */
import { beforeEach, expect, test } from 'vitest'
import type { QueryGroup } from './advQuery.ts'
import { req_advReferenceList as findForPicker } from './event.ts'
import {
  req_add, req_advUniversalEntityList, req_advUniversalRelationsData, req_apiGridGridfilter, req_detelt,
  req_genericEntityGetEntityData, req_GetEntityLookUpSearch,
} from './universal.ts'
import { quoteLiteral } from '@/core/condition.ts'
import { get } from '@/core/request/service.ts'
import { storage } from '@/core/storage.ts'
import type { UserInfo } from '@/core/userinfo.ts'

beforeEach(async () => {
  await fetch('/sample/reset', { method: 'POST' })
  const account = { mobilePhone: '13800000001', password: 'Tiv-sample-1', organizationId: '1001' }
  storage.set('userinfo', (await get<UserInfo>('/appLogin/login', account)).data)
})

/**
 * With no filters and no children it sets no condition, so the keyword alone narrows the search.
 */
const all: QueryGroup = { type: 'AND', filters: [], children: [] }
const customers = (group: QueryGroup, keyword: string) =>
  req_advUniversalEntityList('Account', 'accountName,c__kehujibie', '', [], keyword, 1, group, '', '')

test('a customer is added, found by category and keyword, opened and deleted', async () => {
  // Apostrophe, brackets and `1=1` must pass as plain text through both the keyword search and the
  // quoted condition below.
  const record = { accountName: "O'Neil (1=1) 科技", c__kehujibie: '1' }
  const { data: { record_id } } = await req_add('Account', record)

  const categories = (await req_apiGridGridfilter('Account')).data
  const important = categories.find(({ filterName }) => filterName === '重点客户')!
  const found = (await customers(important.filter, "o'neil")).data.data
  // Saved as `1`, the category comes back from the list as its label; the lower-case keyword also
  // shows that case is ignored.
  expect(found).toMatchObject([{ id: record_id, c__kehujibie: '重点客户' }])

  const { data: { entityMessage } } = await req_genericEntityGetEntityData('Account', record_id)
  expect(entityMessage.find(({ fieldName }) => fieldName === 'accountName')?.label).toBe(record.accountName)

  const condition = `accountName = ${quoteLiteral(record.accountName)}`
  const lookUp = await req_GetEntityLookUpSearch('', 'accountId', 'Contact', 'accountName', 'Account', condition, 0)
  // `{}` matches whatever the second field holds, but the array still has to have exactly two
  // fields.
  expect(lookUp.data).toMatchObject({ data: [{ _fields: [{ _fieldValue: record_id }, {}] }], totalLength: 1 })

  expect((await req_detelt('Account', record_id)).success).toBe(true)
  // Searched without the category, so an empty list means that the record is gone and not merely
  // filed elsewhere.
  expect((await customers(all, "o'neil")).data.data).toEqual([])
})

test('a picker finds by any of its fields, a relation of users finds only those related', async () => {
  // Both conditions carry the phone number, so a hit in one of the fields has to be enough.
  const typed = ['userName', 'mobilePhone'].map(fieldName => ({ fieldName, operator: 'cl' as const, value: '13800000001' }))
  const picked = (await findForPicker('User', 'userName,mobilePhone', 1, typed)).data.data
  expect(picked).toHaveLength(1)

  const related = await req_advUniversalRelationsData('User', 'userName', 'userId,userName', picked[0]!.id, '', 1, true)
  expect(related.data.data).toMatchObject([{ id: picked[0]!.id }])
})
