/*
 * Follows work that waits for a user: the counts in the to-do centre, the lists behind them, and
 * the decisions, rules and messages that change them. `entries` fetches the menu and `list` runs
 * an entry's own filter as a query, so a count can be held against the records it stands for. Two
 * colleagues take part, since what one does shows up in the other's messages. The documents test
 * stands apart and uses only the clerk's token.
 */
import { beforeEach, expect, test } from 'vitest'
import type { FilterGroup } from '../src/core/condition.ts'
import type { DocumentFolder, SharedDocument } from '../src/services/documents.ts'
import type { WorkMessage } from '../src/services/messages.ts'
import type { TodoEntry, TodoGroup } from '../src/services/universal/approval.ts'
import { call, clerk, manager, startOver } from './testing.ts'

// `manager` and `clerk` are live bindings that `startOver` assigns anew. Read them inside a test:
// while the module loads they do not hold tokens yet.
beforeEach(startOver)

const entries = async (token: string) => {
  const { data } = await call<{ menus: TodoGroup[] }>('GET /gw/toDoCenter/getToDoCenterMenus', { token, query: { isMobile: 'true' } })
  // Keyed by entity, so if two groups held the same entity, the later entry would win.
  return new Map(data.menus.flatMap(({ children }) => children).map(entry => [entry.entityName, entry]))
}

const list = async (token: string, { entityName, filter }: TodoEntry, name = 'TO_BE_APPROVED_BY_ME') => {
  // A filter is either one JSON text or several by name; `name` matters only in the second case.
  const text = typeof filter === 'string' ? filter : filter![name]!
  const { data } = await call<{ data: { id: string }[]; totalData: [{ totalCount: number }] }>('POST /gw/entity/adv-queryZn', {
    token, query: { entity: entityName, fields: '', page_size: '50' }, body: { ...JSON.parse(text) as FilterGroup },
  })
  // `ids` ends at the page size of 50, while `count` is the total that the server reports, so the
  // two can differ for longer lists.
  return { ids: data.data.map(({ id }) => id), count: data.totalData[0].totalCount }
}

test('visits and orders that wait are counted, and decided together or not at all', async () => {
  const visits = (await entries(manager)).get('e__bfjl')!
  const orders = (await entries(manager)).get('SalesOrder')!
  expect(visits).toMatchObject({ count: 23, isBatchApproval: true })
  expect(await list(manager, visits)).toMatchObject({ count: 23 })
  expect((await list(manager, orders)).count).toBe(orders.count)

  const decide = (ids: string[], state = 1) => call('POST /gw/auditFlow/BatchAudit', {
    token: manager, body: { state, remark: '同意', attachments: '', photos: '', nextAuditers: '', entityIds: ids.join() },
  })
  const { ids } = await list(manager, visits)
  expect((await decide(ids.slice(0, 2))).error_code).toBe(0)
  // Overlaps the first batch on purpose: `ids[1]` is already decided, `ids[2]` and `ids[3]` still
  // wait. The one that no longer waits makes the whole batch fail, and the message names it.
  expect((await decide(ids.slice(1, 4))).error_msg).toMatch(/拜访记录“.+”没有等待您审批/)
  expect((await decide((await list(manager, orders)).ids.slice(0, 2))).error_code).toBe(0)
  expect((await entries(manager)).get('SalesOrder')!.count).toBe(orders.count - 2)
  expect((await decide(['001-100100001'])).error_msg).toContain('不能批量')
  // 23 less the two of the first batch. A refused batch that had decided its other visits would
  // leave 19.
  expect((await entries(manager)).get('e__bfjl')!.count).toBe(21)
  expect((await list(manager, visits, 'AGREED')).ids).toEqual(expect.arrayContaining(ids.slice(0, 2)))
  // The remaining 21 include the two from the refused batch, so this passes only if they were left
  // waiting.
  expect((await decide(ids.slice(2))).error_code).toBe(0)
})

test('a rule changes several customers, which leaves fewer to call', async () => {
  const customers = (await entries(clerk)).get('Account')!
  const { ids } = await list(clerk, customers)
  // The count at the end falls by exactly 3, so the clerk needs at least three customers in the
  // list.
  const entityIds = ids.slice(0, 3).join()
  const run = (rule: string, more: object = {}) => call(`POST /gw/batchupdateRule/batchUpdateRule${rule}`, {
    token: clerk, body: { id: 'called', entityIds, isSystemRule: false, ...more },
  })
  const level = { id: 'stage', field: 'c__kehujibie', content: '9', replaceContent: '', type: '1' }
  // A value the field does not accept is refused with the field's label; the same stage with '1'
  // passes.
  expect((await run('IsManualExecute', level)).error_msg).toContain('客户级别')
  expect((await run('IsManualExecute', { ...level, content: '1' })).error_code).toBe(0)
  const owner = { id: 'stage', field: 'owningUser', content: '027-100100001', type: '1' }
  // The clerk may run the rule but not hand customers to another owner through it.
  expect((await run('IsManualExecute', owner)).error_msg).toContain('没有权限')
  // Goes without a stage: only the rule's id and the chosen customers are sent.
  expect((await run('Execute')).error_code).toBe(0)
  expect((await entries(clerk)).get('Account')!.count).toBe(customers.count - 3)
})

test('documents lie in folders, and are found from above', async () => {
  // Folders and files come in one list. Only a folder has a `type`, which decides where the name
  // is found.
  const look = async (query: Record<string, string>) => (await call<(DocumentFolder | SharedDocument)[]>(
    'GET /gw/document/getFolder', { token: clerk, query })).data.map(entry => entry.type ? entry.folderName : entry.documentFileName)
  expect(await look({})).toEqual(['公司制度', '产品资料', '市场推广'])
  // The folder found here is not among the three at the top, so a search without a folder reaches
  // deeper levels.
  expect(await look({ keyword: '说明书' })).toEqual(['说明书', '伺服电机说明书.pdf', '变频器说明书.pdf'])
  const file = { folderId: '', documentFileName: '合同.pdf', documentFileUrl: 'upload/lost.pdf' }
  const add = (body: object) => call('POST /gw/document/addDocument', { token: clerk, body: { ...body } })
  // The address has to lead to a stored file; the refusal names the document by its given name,
  // not by its address.
  expect((await add(file)).error_msg).toContain('合同.pdf')
  await add({ ...file, documentFileUrl: 'document/采购合同.pdf' })
  expect(await look({})).toContain('合同.pdf')
})

test('a decision tells the submitter, and an assignment the new owner; what was read is no longer counted', async () => {
  const count = async (token: string) =>
    (await call<{ workCount: number; needCount: number }>('GET /gw/message/GetUnReadMessageCount', { token })).data
  expect(await count(clerk)).toEqual({ workCount: 57, needCount: 0 })
  // Asks for unread messages only, one at most, so the result is undefined once everything is
  // read.
  const newest = async (filter: Record<string, string> = {}) => (await call<WorkMessage[]>(
    'GET /gw/message/GetMessageNotificationsByTypeNew', { token: clerk, query: { maxResults: '1', isUnRed: 'true', ...filter } })).data[0]

  const add = await call<{ record_id: string }>('POST /gw/customentity/add', {
    token: clerk,
    query: { entity: 'e__bfjl' },
    body: { c__zhuti: '新拜访', c__kehu: '001-100103000', c__baifangfangshi: '2', c__baifangshijian: '2026-01-05 10:00' },
  })
  const entityId = add.data.record_id
  await call('POST /gw/auditFlow/auditFlowSubmit', { token: clerk, body: { entityId, flowId: 'visit' } })
  // The submitted visit raises `needCount`, what waits for the manager, and leaves `workCount`
  // alone.
  expect(await count(manager)).toEqual({ workCount: 57, needCount: 1 })
  const refusal = { entityIds: entityId, state: -1, remark: '请写明结果' }
  await call('POST /gw/auditFlow/BatchAudit', { token: manager, body: refusal })
  const message = await newest({ tab_value: 'oa', dateFilterValue: '0' })
  expect(message).toMatchObject({ msgType: 'Refuse', relatedId: entityId, content: '陈思远拒绝了拜访记录“新拜访”：请写明结果' })

  await call('POST /gw/message/SetMessageIsRead', { token: clerk, body: { messageId: message!.msgId, messageType: '' } })
  // Back to the numbers from before the refusal, since its message was the only new one.
  expect(await count(clerk)).toEqual({ workCount: 57, needCount: 0 })
  const query = { relationAssignEntities: '', relationShareEntities: '', ids: entityId, sendMessage: 'true', owningUser: '027-100100002' }
  await call('GET /gw/assignAndShare/assign', { token: manager, query })
  expect(await newest()).toMatchObject({ msgType: 'Assign' })
  await call('POST /gw/message/SetMessageAllIsRead', { token: clerk })
  expect(await newest()).toBeUndefined()
})
