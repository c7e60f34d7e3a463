/*
 * Checks the services for lists, lookups and records, and the record list that builds on them,
 * without opening a page. Each test starts from startAfresh. Data is changed through the record
 * services and read back through a list or lookup, so that filters, keywords and followed changes
 * are tried on records whose ids are known.
 */
import { beforeEach, expect, test } from 'vitest'
import { manager, startAfresh } from './client.ts'
import { type FilterGroup, quoteLiteral } from '@/core/condition.ts'
import { createRecordList } from '@/record/list/createRecordList.ts'
import { req_advReferenceList as findForPicker } from '@/services/event/lookups.ts'
import { req_GetEntityLookUpSearch } from '@/services/universal/forms.ts'
import { req_advUniversalEntityList, req_advUniversalRelationsData, req_apiGridGridfilter } from '@/services/universal/lists.ts'
import { req_add, req_detelt, req_genericEntityGetEntityData, req_universalEntityUpdate } from '@/services/universal/records.ts'
import type { RecordChange } from '@/utils/changes.ts'

beforeEach(() => startAfresh(manager))

/**
 * A group without filters or children restricts nothing, so with it the keyword alone decides. It
 * also serves as the base for a group with a filter of its own.
 */
const all: FilterGroup = { type: 'AND', filters: [], children: [] }
const customers = (group: FilterGroup, keyword: string) =>
  req_advUniversalEntityList('Account', 'accountName,c__kehujibie', '', [], keyword, 1, group, '', '')

test('a customer is added, found by category and keyword, opened and deleted', async () => {
  // The name holds an apostrophe, brackets and an equals sign, all of which could be taken for
  // parts of a condition. It has to survive writing, searching and comparing unharmed.
  const record = { accountName: "O'Neil (1=1) 科技", c__kehujibie: '1' }
  const { data: { record_id } } = await req_add('Account', record)

  const categories = (await req_apiGridGridfilter('Account')).data
  const important = categories.find(({ filterName }) => filterName === '重点客户')!
  // Category and keyword apply together, and the keyword is in lower case although the name has
  // capitals.
  const found = (await customers(important.filter, "o'neil")).data.data
  // The category was saved as the code 1 and comes back from the list as its label.
  expect(found).toMatchObject([{ id: record_id, c__kehujibie: '重点客户' }])

  const { data: { entityMessage } } = await req_genericEntityGetEntityData('Account', record_id)
  expect(entityMessage.find(({ fieldName }) => fieldName === 'accountName')?.label).toBe(record.accountName)

  // Quoting keeps the apostrophe from ending the literal in the middle of the name.
  const condition = `accountName = ${quoteLiteral(record.accountName)}`
  const lookUp = await req_GetEntityLookUpSearch('', 'accountId', 'Contact', 'accountName', 'Account', condition, 0)
  expect(lookUp.data).toMatchObject({ data: [{ _fields: [{ _fieldValue: record_id }, {}] }] })

  expect((await req_detelt('Account', record_id)).success).toBe(true)
  expect((await customers(all, "o'neil")).data.data).toEqual([])
})

test('a picker finds by any of its fields, a relation of users finds only those related', async () => {
  // The same text is looked for in both fields. The one hit shows that a match in either field is
  // enough.
  const typed = ['userName', 'mobilePhone'].map(fieldName => ({ fieldName, operator: 'cl' as const, value: manager }))
  const picked = (await findForPicker('User', 'userName,mobilePhone', 1, typed)).data.data
  expect(picked).toHaveLength(1)

  const related = await req_advUniversalRelationsData('User', 'userName', 'userId,userName', picked[0]!.id, '', 1, true)
  // Arrays have to agree in length here, so any further user in the answer would fail the test.
  expect(related.data.data).toMatchObject([{ id: picked[0]!.id }])
})

test('a row goes when its record has left the list, and stays in its place while colleagues add others', async () => {
  const change = (how: RecordChange['how'], ...ids: string[]) => ids.map(id => ({ entity: 'Contact', id, how }))
  const { data: [category] } = await req_apiGridGridfilter('Contact')
  const list = createRecordList({ entity: 'Contact', category })
  await list.open()
  await list.next()
  const rows = list.records.map(({ id }) => id)
  // Row 5 will leave the category and row 30 will only be renamed, so the second must move up by
  // one place.
  const [left, renamed] = [rows[5]!, rows[30]!]

  const { data: { data: [customer] } } = await customers(all, '')
  // 45 additions outnumber the rows read so far. Reading the same pages again could return nothing
  // but new contacts if these sort first.
  await Promise.all(Array.from({ length: 45 }, () => req_add('Contact', { contactName: '金新', accountId: customer!.id, c__juese: '1' })))
  await req_universalEntityUpdate('Contact', left, { c__juese: '2' })
  await req_universalEntityUpdate('Contact', renamed, { contactName: '金晓东' })
  // Nobody has changed the third one.
  await list.follow(change('visited', left, renamed, rows[25]!))
  // Of the 40 rows read, 39 remain in their old order, with no added contact among them.
  expect(list.records.map(({ id }) => id).slice(0, 39)).toEqual(rows.filter(id => id !== left))
  // Index 30 became 29 because a row before it is gone.
  expect(list.records[29]).toMatchObject({ contactName: '金晓东' })

  // Emptied so that only requests of the next call are counted. The row is no longer in the list,
  // so following it must not ask the server.
  performance.clearResourceTimings()
  await list.follow(change('visited', left))
  expect(performance.getEntriesByType('resource')).toHaveLength(0)
})

test('a changed record comes into a list that was read to its end', async () => {
  const filter: FilterGroup = { ...all, filters: [{ fieldName: 'accountName', operator: 'cl', value: '金新' }] }
  const list = createRecordList({ entity: 'Account', category: { filterName: '', filter } })
  const { data: { data: [first, second] } } = await customers(all, '')
  for (const { id } of [first!, second!]) {
    await req_universalEntityUpdate('Account', id, { accountName: `金新${id}` })
    // The list is opened when only the first customer fits and read to its end. The second is
    // renamed afterwards and reported twice, yet may appear only once, behind the first.
    if (id === first!.id) await list.open().then(list.next)
    else await list.follow([{ entity: 'Account', id, how: 'updated' }, { entity: 'Account', id, how: 'updated' }])
  }
  expect(list.records.map(({ id }) => id)).toEqual([first!.id, second!.id])
  expect(list.totals).toContain('共2笔记录')
})
