/*
 * Checks posts, follow-ups, approvals, comments and their pages against a server whose answers can
 * be refused, held or lost. Many tests work on the modules directly: a draft comes from blankDraft
 * or draftOf, saveDraft stores it, and a fresh read shows what the server has. The others open the
 * client and act beside it, as a colleague or a second phone would. Saving tells true for stored
 * and null for not confirmed, and what was not confirmed is tried again without being stored
 * twice. A prepared answer has to be in place before the request it is meant for.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { clerk, isAsked, loosenReplies, loseAnswer, manager, openClient, prepareReply, releaseReply, signIn, startAfresh } from './client.ts'
import { isOutdated } from '@/form/lastAct.ts'
import { pause, questionThatSays, withdrawQuestions } from '@/platform/index.ts'
import { createReward } from '@/posts/actions.ts'
import { blankComment, postComment } from '@/posts/comments.ts'
import { loadCosts } from '@/posts/costs.ts'
import { createDecision } from '@/posts/decision.ts'
import { loadEntries } from '@/posts/entries.ts'
import { readItems, rereadItem } from '@/posts/feedQuery.ts'
import type { FeedKind, Item } from '@/posts/item.ts'
import { createItemList } from '@/posts/itemList.ts'
import type { NoticeItem } from '@/posts/notice/index.ts'
import { loadProgress, loadRelationProgress } from '@/posts/progress.ts'
import { saveDraft } from '@/posts/saveDraft.ts'
import { blankDraft, draftOf, todoOf } from '@/posts/startDraft.ts'
import { advQuery } from '@/services/advQuery.ts'
import { req_advApprovalAppeal } from '@/services/attendance.ts'
import { comment_GetQueryListView } from '@/services/event/feed.ts'
import { comment_addNewModule, comment_modifyTheModule } from '@/services/event/items.ts'
import { req_universalEntityUpdate } from '@/services/universal/records.ts'

// Tests that need somebody else sign in themselves; otherwise the requests made here are the
// clerk's.
beforeEach(async () => {
  document.body.innerHTML = '<div id="phone"></div>'
  await startAfresh(clerk)
})

/**
 * The text stands between single quotes in the condition, so it must not contain any itself.
 */
const find = async (kind: FeedKind, content: string) => (await readItems(kind, { condition: `content='${content}'` }))!
/**
 * Gives a new item as the server has it now, since the one passed in still shows the time it was
 * read. An item that is gone makes this throw.
 */
const reread = async ({ kind, id }: Item) => (await rereadItem(kind as FeedKind, id))![0]!

/**
 * The empty id marks a line that is not stored yet. The amount comes back with decimals: 80 is
 * read as 80.00.
 */
const newLine = (name: string) => ({ id: '', name, amount: '80', description: '出差' })

test('two who change one follow-up undo nothing of one another', async () => {
  const draft = Object.assign(blankDraft('Activity', '1', '电话沟通'), { text: '初次联系' })
  await saveDraft(draft)
  const [item] = await find('Activity', '初次联系')
  // Two drafts from one reading stand for two phones that know nothing of each other's changes.
  const [mine, colleagues] = [draftOf(item!), draftOf(item!)]
  Object.assign(colleagues, { text: '已发报价', tags: ['重要'], pictures: [{ path: 'shop/1.svg', address: '' }] })
  colleagues.progress.chosen = { id: '3', name: '方案报价' }
  Object.assign(mine, { isDone: false, tags: ['紧急'], pictures: [{ path: 'shop/2.svg', address: '' }] })
  // The array awaits one saving after the other, so mine is stored last and with outdated
  // knowledge. It must write just what it changed: text and progress stay the colleague's, the
  // finished mark is mine, and the tags and pictures of both are joined.
  expect([await saveDraft(colleagues), await saveDraft(mine)]).toEqual([true, true])
  const now = await reread(item!)
  expect(now).toMatchObject({ content: '已发报价', finished: '0', tags: '重要,紧急', progress: { id: '3' } })
  expect(now.pictures.map(({ path }) => path)).toEqual(['shop/1.svg', 'shop/2.svg'])
})

test('a text that is taken back after the answer to its change got lost is as it was before', async () => {
  const draft = Object.assign(blankDraft('Activity', '1', '电话沟通'), { text: '初次联系' })
  await saveDraft(draft)
  const [item] = await find('Activity', '初次联系')
  const change = Object.assign(draftOf(item!), { text: '写错了' })
  const path = '/gw/event/updateActivityAndShare'
  await prepareReply({ path, held: true })
  // Held and lost at once: the server stores the change, but its answer never reaches the draft.
  // The saving is not awaited yet, so that the questions that follow it can be refused first.
  loseAnswer(window, path)
  const saving = saveDraft(change)
  await isAsked(path)
  // Nobody can say what became of it.
  await prepareReply({ path: '/gw/event/GetQueryListView', times: 2, reply: { error_code: 1, error_msg: '系统繁忙' } })
  await releaseReply(path)
  expect(await saving).toBeNull()
  // The server did store it, although the saving could not confirm that.
  expect(await reread(item!)).toMatchObject({ content: '写错了' })
  // The text now equals the one the draft started from. Comparing with that alone would find no
  // change and send nothing, and the wrong text would stay. The draft has to remember that its
  // unconfirmed text may be there.
  change.text = '初次联系'
  expect(await saveDraft(change)).toBe(true)
  expect(await reread(item!)).toMatchObject({ content: '初次联系' })
})

test('a day report that is corrected stays with its day, also with one that was chosen on another phone', async () => {
  const written = Object.assign(blankDraft('Fresh', '6', '日报'), { text: '拜访三家客户', period: '2026-01-05', person: { id: '027-100100001', name: '' } })
  await saveDraft(written)
  // rereadItem needs just kind and id, so the draft together with its stored id passes for an
  // item.
  const item = await reread({ ...written, id: written.stored!.id } as unknown as Item)
  const [mine, other] = [draftOf(item), draftOf(item)]
  const days = async () => (await reread(item)).report
  mine.text = '拜访四家客户'
  expect(await saveDraft(mine)).toBe(true)
  expect(await days()).toMatchObject({ start: '2026-01-05', end: '2026-01-05' })
  // The other phone moves the report to the next day. My draft still holds the former day when its
  // plan is saved afterwards, and must not carry that day along as if it had been changed.
  other.period = '2026-01-06'
  mine.plan = '回访'
  expect([await saveDraft(other), await saveDraft(mine)]).toEqual([true, true])
  expect(await days()).toMatchObject({ start: '2026-01-06', end: '2026-01-06' })
})

test('a follow-up whose answer got lost is there once, also when it is longer than an address', async () => {
  // 13 characters 150 times are 1950, and each takes nine in an encoded address. Looking for the
  // lost follow-up by its whole text in the address would therefore fail.
  const draft = Object.assign(blankDraft('Activity', '1', '电话沟通'), { text: '讨论了设备交付与付款计划。'.repeat(150) })
  await draft.entry!.begin()
  loseAnswer(window, '/gw/event/addActivityAndShare')
  // True at the first try: the saving finds out by itself that the follow-up arrived.
  expect(await saveDraft(draft)).toBe(true)
  const contents = (await readItems('Activity', { condition: "systemTypeCode='1'", order: 'createdOn' }))!.map(({ content }) => content)
  expect(contents.filter(content => content === draft.text)).toHaveLength(1)
})

test('costs that were added to an application on another phone stay, and changed ones change', async () => {
  const [item] = await find('Approval', '上海出差费用报销。')
  const costs = (await loadCosts(item!))!
  const [mine, others] = [draftOf(item!, costs), draftOf(item!, costs)]
  // Two equal lines on purpose: each is a cost of its own, and neither may be dropped as a
  // repetition of the other.
  others.costs.push(newLine('地铁'), newLine('地铁'))
  mine.costs[0]!.amount = '90'
  expect(await saveDraft(others)).toBe(true)
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd', status: 502 })
  // The first saving meets the 502 and the second completes it. Neither may remove the two lines
  // that my draft has never seen.
  expect([await saveDraft(mine), await saveDraft(mine)]).toEqual([null, true])
  const [first, second] = costs
  expect((await loadCosts(item!))!.map(({ name, amount }) => `${name} ${amount}`))
    .toEqual(['地铁 80.00', '地铁 80.00', `${first!.name} 90.00`, `${second!.name} ${second!.amount}`])
})

test('while answers come without data, an application is stored once, with its costs', async () => {
  const draft = Object.assign(blankDraft('Approval', '5', '费用申请'), { text: '展会差旅', costs: [newLine('车票'), newLine('车票')] })
  for (const path of ['/gw/event/addActivityAndShare', '/gw/event/GetQueryListView', '/gw/approval/ApprovalEntityAdd']) {
    // Every step of the storing, from the application to its costs, gets answers that succeed but
    // carry nothing, twice each.
    await prepareReply({ path, times: 2, reply: { data: null } })
  }
  // Given as a part of the address, so that it hits the entry in the history and not the costs,
  // which go to the same path.
  loseAnswer(window, 'entityName=ApprovalHistory')
  const tries: unknown[] = []
  // Goes on until a saving succeeds, but ends after nine tries, so that a failure shows up as an
  // expectation and not as an endless loop.
  while (!tries.includes(true) && tries.length < 9) tries.push(await saveDraft(draft))
  expect(tries.at(-1)).toBe(true)
  const stored = await find('Approval', '展会差旅')
  expect(stored).toHaveLength(1)
  expect(await loadCosts(stored[0]!)).toHaveLength(2)
  expect(await loadEntries('history', stored[0]!.id)).toHaveLength(1)
})

test.each(['lost', 'broken'])('a comment and a reward are there once after a %s request', async how => {
  const [post] = (await readItems('Fresh', { condition: "freshType='0'", order: 'createdOn' }))!
  // The comment and the reward are each made once, outside the loop. Sending again means sending
  // the same one again, which is how a repetition can be told from a second comment.
  const [comment, { begin, give }] = [Object.assign(blankComment(post!.id), { text: '辛苦了' }), createReward(post!)]
  await Promise.all([comment.entry.begin(), begin()])
  for (const [path, send] of [
    ['/gw/event/addActivityAndShare', () => postComment(comment)],
    ['/gw/event/addGoldReward', () => give('5', '辛苦了')],
  ] as const) {
    if (how === 'lost') loseAnswer(window, path)
    else await prepareReply({ path, status: 502 })
    // A 502 leaves the first sending unconfirmed and asks for a second. A lost answer is cleared
    // up within the first, so there this line is skipped.
    if (how === 'broken') expect(await send()).toBeNull()
    expect(await send()).toBe(true)
  }
  for (const list of ['comments', 'rewards'] as const) {
    expect((await loadEntries(list, post!.id))!.filter(({ content }) => content === '辛苦了')).toHaveLength(1)
  }
  // Another reward of the same is another one.
  await prepareReply({ path: '/gw/event/addGoldReward', status: 502 })
  // An equal reward is in the list already. It must not pass for the one that has just failed, so
  // the answer is null and not true.
  expect(await give('5', '辛苦了')).toBeNull()
})

test('half an emoji, as it stands where texts were cut, is not stored', async () => {
  const texts = { text: '拜访三家客户😀\ud83d', plan: '回访\ud83d' }
  const draft = Object.assign(blankDraft('Fresh', '6', '日报'), texts, { person: { id: '027-100100001', name: '' } })
  await saveDraft(draft)
  const report = await reread({ ...draft, id: draft.stored!.id } as unknown as Item)
  expect(report).toMatchObject({ content: '拜访三家客户😀', plan: '回访' })
  await postComment(Object.assign(blankComment(report.id), { text: '辛苦了\ud83d' }))
  expect(await loadEntries('comments', report.id)).toMatchObject([{ content: '辛苦了' }])
})

test.each([
  { name: 'its progress', sent: '3' },
  { name: 'no step of a related record', about: { relateId: '005-100100419', relateEntityTrackProgress: '0' }, sent: null },
])('a to-do that was handed to a colleague stays theirs when it is done, and goes out with $name', async ({ about, sent }) => {
  const { screen, shows, window } = await openClient()
  const [item] = (await readItems('Task', { condition: "systemTypeCode='4' and finished='0'", order: 'createdOn' }))!
  window().location.hash = `#/views/communal/communal-content?entity=Task&id=${item!.id}`
  await shows('待办于')
  const other = '027-100100003'
  // Changed beside the open page, which therefore still knows the former owner. In the second case
  // the to-do also gets a related record without a progress, and the page has to send no step for
  // it.
  await comment_modifyTheModule('Activity', [], [], [], '', { activityId: item!.id, systemTypeCode: '4', principalId: other, ...about }, '3')
  const { prototype } = (window() as Window & typeof globalThis).XMLHttpRequest
  // The spies let the requests through and merely note them.
  const [open, send] = [vi.spyOn(prototype, 'open'), vi.spyOn(prototype, 'send')]
  await screen.getByRole('button', { name: '待办于' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('完成待办')
  expect(await reread(item!)).toMatchObject({ finished: '1', principal: { id: other } })
  // Each open is followed by its own send, so one index finds the address and the body of the same
  // request.
  const index = open.mock.calls.findIndex(([, address]) => String(address).includes('updateActivityAndShare'))
  // get returns null for a parameter that is not in the address, which is what the second case
  // expects; the first expects 3.
  expect(new URL(open.mock.calls[index]![1], location.href).searchParams.get('progressValue')).toBe(sent)
  expect(JSON.parse(String(send.mock.calls[index]![0]))).toMatchObject({ principalId: other })
})

test('a report that was marked, and a to-do that was finished on another phone stay as they are', async () => {
  const { screen, shows, window } = await openClient()
  const open = async (kind: FeedKind, condition: string) => {
    const [item] = (await readItems(kind, { condition }))!
    window().location.hash = `#/views/communal/communal-content?entity=${kind}&id=${item!.id}`
    return item!
  }
  const button = (name: string) => screen.getByRole('button', { name })
  const report = await open('Fresh', "freshType='4' and reportStatus='0'")
  await expect.element(button('批阅')).toBeVisible()
  // Comes after the page has shown the report, so the page counts one comment too few. Marking
  // must not write that old count back: the expected number is the one read before plus 1.
  await postComment(Object.assign(blankComment(report.id), { text: '已阅' }))
  await button('批阅').click()
  await shows('已批阅')
  expect((await reread(report)).counts.comments).toBe(report.counts.comments + 1)

  const todo = await open('Task', "systemTypeCode='4' and finished='0'")
  await expect.element(button('待办于')).toBeVisible()
  // A time that differs clearly from now. If the page finished the to-do a second time, its end
  // would move to the present and no longer equal the one read here.
  const yesterday = String(Date.now() - 24 * 60 * 60 * 1000)
  await comment_modifyTheModule('Activity', [], [], [], '', { activityId: todo.id, systemTypeCode: '4', finished: '1', endTime: yesterday })
  const finished = await reread(todo)
  await button('待办于').click()
  await button('确认').click()
  // The outdated page still offers the button; pressing it has to tell that the to-do is done
  // already, not do it again.
  await shows('已经完成')
  expect((await reread(todo)).endTime).toBe(finished.endTime)
})

test('what is deleted leaves the screen and all lists; whoever comes back sees what was written meanwhile', async () => {
  const { screen, shows, text, window, goBack } = await openClient()
  const [source] = (await readItems('Activity', { condition: "finished='1' and systemTypeCode='1'", order: 'createdOn' }))!
  const { id: objectId, counts } = source!
  // The to-do belongs to the follow-up, so it shows both in the list and among the related items
  // of its source. Deleting it there has to take it out of both.
  await saveDraft(Object.assign(todoOf(source!, { menuURL: '1', menuLabel: '电话沟通' }), { text: '确认样机到货' }))
  const show = (address: string) => { window().location.hash = `#/views/communal/${address}` }
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  show('index?pageMarkup=Activity&pageMarkupName=跟进')
  await shows('确认样机到货')
  show(`communal-content?entity=Activity&id=${objectId}&index=4`)
  await screen.getByRole('article').filter({ hasText: '点击查看' }).getByRole('time').click()
  await button('删除').click()
  await shows('待办 0')
  show(`reward?entity=Activity&id=${objectId}`)
  await shows('打赏理由')
  // Written while the reward page lies on top of the item. Going back has to show one comment more
  // than the item had when it was read.
  await comment_addNewModule('Comment', [], [], [], '', { objectId, content: '样机已到' })
  await goBack()
  await shows(`评论 ${counts.comments + 1}`)
  await goBack()
  await expect.poll(text).toContain('全部数据')
  // The list lay further back in the history and was not opened anew, yet it must have lost the
  // deleted to-do.
  expect(text()).not.toContain('确认样机到货')

  await screen.getByRole('article').first().getByRole('strong').click()
  await button('下一条').click()
  await button('更多').click()
  await button('删除').click()
  const remove = screen.getByRole('main', { name: '删除相关联项' }).getByRole('button', { name: '删除' })
  await remove.click()
  await expect.poll(() => window().location.hash).toContain('communal/index')

  // Also for who has gone back to the item before the answer came.
  await screen.getByRole('article').first().getByRole('strong').click()
  await button('下一条').click()
  await button('更多').click()
  await button('删除').click()
  const path = '/gw/customentity/delete'
  // Holds the answer, not the deletion: after the step back, the item already reads as gone while
  // the removing page still waits. The late answer then has to close the item as well.
  await prepareReply({ path, held: true })
  await remove.click()
  await isAsked(path)
  await goBack()
  await shows('内容不存在或已被删除')
  await releaseReply(path)
  await expect.poll(() => window().location.hash).toContain('communal/index')
})

test('a customer who was renamed has the new name on all cards, which are read together and stay in their places', async () => {
  const { data: { data: [customer] } } = await advQuery({ entity: 'Account', fields: 'accountName', page: 1 })
  const accountId = customer!.id
  // More follow-ups than one page of the list holds, so that reading them again really takes
  // several pages.
  for (let index = 0; index < 25; index++) {
    await comment_addNewModule('Activity', [], [], [], '', { accountId, systemTypeCode: '1', finished: '1', content: `第${index}次回访` })
  }
  const list = createItemList('Activity', () => ({ condition: `accountId='${accountId}'`, order: 'createdOn' }))
  await list.start()
  await list.next()
  const before = list.items.map(({ id }) => id)
  await req_universalEntityUpdate('Account', accountId, { accountName: '新名字有限公司' })
  // Counting starts here, so the requests of the preparation do not matter.
  performance.clearResourceTimings()
  const questions = () => performance.getEntriesByType('resource').filter(({ name }) => name.includes('GetQueryListView'))
  // No card names this customer, so nothing needs to be read.
  await list.follow([{ entity: 'Account', id: 'another', how: 'updated' }])
  expect(questions()).toHaveLength(0)
  await list.follow([{ entity: 'Account', id: accountId, how: 'updated' }])
  // Two questions for the whole list, not one per card.
  expect(questions()).toHaveLength(2)
  await prepareReply({ path: '/gw/event/GetQueryListView', status: 502 })
  // A failed reading reports null but leaves the cards as they are: the same order, and the new
  // name from the reading before. The set has a single member if no card differs.
  expect(await list.follow([{ entity: 'Account', id: accountId, how: 'updated' }])).toBeNull()
  expect(list.items.map(({ id }) => id)).toEqual(before)
  expect(new Set(list.items.map(item => item.customer?.name))).toEqual(new Set(['新名字有限公司']))
})

test('a feed that is read to its end asks no more, also when a colleague has written meanwhile', async () => {
  const question = { condition: 'systemTypeCode {not in (3,4,5,6)}', order: 'createdOn' }
  const list = createItemList('Activity', () => question)
  await list.start()
  // Written after the first page was read, so every later row moves down by one. The last row of
  // the first page would come again as the first of the second.
  await comment_addNewModule('Activity', [], [], [], '', { systemTypeCode: '1', finished: '1', content: '刚写的' })
  // More rounds than there are pages; those after the end must change nothing.
  for (let pages = 0; pages < 20; pages++) await list.next()
  expect(list.state.more).toBe(false)
  // One reading of everything serves as the measure. Equal ids in equal order mean that no item is
  // missing or doubled, the colleague's new one included.
  const { data } = await comment_GetQueryListView('Activity', `${question.condition} order by createdOn desc`, undefined, 1, 999)
  expect(list.items.length).toBeGreaterThan(20)
  expect(list.items.map(({ id }) => id)).toEqual(data.data.map(({ activityId }) => activityId))
})

test('whoever likes a notice gives the receipt that it asks for; nobody does while somebody changes whom it names', async () => {
  const [{ id } = { id: '' }] = (await readItems('Fresh', { condition: 'freshType=3', order: 'createdOn' }))!
  const list = createItemList('Fresh', () => ({ condition: `activityId='${id}'` }))
  await list.start()
  const readers = () => (list.items[0] as NoticeItem).notice.readers.map(({ name }) => name)
  // A change of the author makes the list read the notice again to get the name. That must not
  // count as a receipt of the clerk; a change of the notice itself, as a like causes, must.
  await list.follow([{ entity: 'User', id: list.items[0]!.owner.id, how: 'updated' }])
  expect(readers()).not.toContain('林晓雯')
  await list.follow([{ entity: 'Fresh', id, how: 'updated' }])
  expect(readers()).toContain('林晓雯')
})

test('a decision whose answer got lost stands in the history once; one from another phone is not taken for it', async () => {
  await signIn(manager, '1001')
  const [first, second] = (await readItems('Approval', { condition: "finished='0' and systemTypeCode<'5'" }))!
  // Counts approvals alone, since the history also holds the entry of the submission.
  const entries = async ({ id }: Item) => (await loadEntries('history', id))!.filter(({ decision }) => decision === '1')
  const decide = createDecision(first!, 1)
  loseAnswer(window, '/gw/event/updateActivityAndShare')
  // It takes a moment until the server can say what became of it.
  await prepareReply({ path: '/gw/event/GetQueryListView', times: 2, status: 502 })
  // Both calls go through one decision object. The second finds the first done and succeeds
  // without a second entry.
  expect([await decide('好'), await decide('好')]).toEqual([true, true])
  expect(await entries(first!)).toMatchObject([{ content: '好' }])

  // An approval and a refusal that both fail at first. Meanwhile another decision object, standing
  // for another phone, approves the application with other words.
  const late = [createDecision(second!, 1), createDecision(second!, '-1')]
  await prepareReply({ path: '/gw/event/updateActivityAndShare', status: 502, times: 2 })
  for (const decideLate of late) expect(await decideLate('晚了')).toBeNull()
  await createDecision(second!, 1)('同意')
  for (const decideLate of late) {
    // The page says so, and closes.
    const told = decideLate('晚了')
    // The decision ends only when its message is closed, so its promise is kept aside, the message
    // awaited and withdrawn, and the result read after that.
    await vi.waitUntil(() => questionThatSays('申请已在别处处理'))
    withdrawQuestions()
    expect(await told).toBe('elsewhere')
  }
  // The late approval is of the same kind as the one that counts, and still must not take it for
  // its own: the word in the history is that of the other phone.
  expect(await entries(second!)).toMatchObject([{ content: '同意' }])
})

test.each([['-1', '拒绝'], ['3', '复议']])('whoever waits for the lost answer to a decision (%s) reads that it counts', async (type, name) => {
  const { screen, shows, window } = await openClient()
  const [item] = (await readItems('Approval', { condition: "finished='0'" }))!
  window().location.hash = `#/views/communal/opinion?type=${type}&id=${item!.id}`
  // An appeal goes on to somebody else, so the next approver has to be chosen before it can be
  // sent; a refusal needs nobody.
  if (type === '3') {
    await screen.getByRole('button', { name: /^下一审批人/ }).click()
    await screen.getByRole('searchbox').fill('施雅琴')
    await screen.getByText('施雅琴').last().click()
  }
  loseAnswer(window(), '/gw/event/updateActivityAndShare')
  await screen.getByRole('button', { name, exact: true }).click()
  await shows(`申请已${name}`)
})

test('a follow-up counts the steps of its related record where these have any, and its own otherwise', async () => {
  const draft = blankDraft('Activity', '1', '电话沟通')
  await loadProgress(draft, true)
  const own = draft.progress
  // Without a reply, the question reaches the server itself, which has steps for sales orders.
  const choose = async (reply?: object) => {
    if (reply) await prepareReply({ path: '/gw/event/getRelateEntityTrackProgress', reply })
    await loadRelationProgress(draft, 'SalesOrder')
    return draft.progress
  }
  const none = { data: { must: 'false' } }
  expect(await choose(none)).toEqual(own)
  expect(await choose()).toMatchObject({ isOfRecord: true, steps: [{ name: '下单' }, {}, {}, {}] })
  // Going from a record with steps to one without has to bring the follow-up's own steps back, and
  // leave none of the record's behind.
  expect(await choose(none)).toEqual(own)
})

test('a progress that is required stops a follow-up also when that got lost at first', async () => {
  const draft = Object.assign(blankDraft('Activity', '1', '电话沟通'), { text: '已回访' })
  const path = '/gw/event/getRelateEntityTrackProgress'
  // The first question fails, so the draft does not know yet that a progress is required.
  await prepareReply({ path, status: 502 })
  await loadProgress(draft, true)
  // Meant for the saving, which has to ask again. It learns that a step is a must, finds none
  // chosen and stops with null. The steps are in the draft from then on, so one can be chosen.
  await prepareReply({ path, reply: { data: { trackProgressList: [{ label: '初次接触', value: '1' }], must: 'true' } } })
  expect(await saveDraft(draft)).toBeNull()
  draft.progress.chosen = draft.progress.steps[0]
  expect(await saveDraft(draft)).toBe(true)
})

test('a withdrawal whose entry in the history got lost can be completed', async () => {
  const { screen, shows, window } = await openClient('', { user: clerk })
  const [item] = (await readItems('Approval', { condition: "finished='0' and systemTypeCode='1'" }))!
  window().location.hash = `#/views/communal/communal-content?entity=Approval&id=${item!.id}`
  await screen.getByRole('button', { name: '撤回' }).click()
  // Prepared after the first press, for the second request of the withdrawal: the withdrawal
  // itself is stored, its entry in the history is not.
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd', status: 502 })
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('“审批历史”没有保存')
  expect(await loadEntries('history', item!.id)).toHaveLength(1)
  await screen.getByRole('button', { name: '再次提交' }).click()
  await shows('申请已取消')
  // Decision 0 is the submission, 4 the withdrawal. Completing adds the entry that was lacking,
  // and it adds it once.
  expect(await loadEntries('history', item!.id)).toMatchObject([{ decision: '0' }, { decision: '4' }])
})

test('whoever signs in while the entry of a withdrawal is looked for is not asked about it', async () => {
  const [item] = (await readItems('Approval', { condition: "finished='0' and systemTypeCode='1'" }))!
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd', status: 502 })
  await prepareReply({ path: '/gw/event/GetQueryListView', held: true })
  // Not awaited, since it stops at the held question of whether its entry arrived. In that gap
  // somebody else signs in.
  const withdrawal = createDecision(item!, 2)()
  await isAsked('/gw/event/GetQueryListView')
  await signIn(manager, '1001')
  await releaseReply('/gw/event/GetQueryListView')
  // Ends with null by itself. A question put to the new user would find nobody here to answer it.
  expect(await withdrawal).toBeNull()
})

test('whoever has left a withdrawal that never arrived learns which one it was', async () => {
  const { screen, shows, window } = await openClient('', { user: clerk })
  const [item] = (await readItems('Approval', { condition: "finished='0' and systemTypeCode='1'" }))!
  window().location.hash = `#/views/communal/communal-content?entity=Approval&id=${item!.id}`
  await screen.getByRole('button', { name: '撤回' }).click()
  const path = '/gw/event/updateActivityAndShare'
  await prepareReply({ path, status: 502, held: true })
  await screen.getByRole('button', { name: '确认' }).click()
  await isAsked(path)
  // The page is left while the withdrawal is under way, so the message that follows has to name
  // the application; its button is no longer in sight to explain it.
  window().location.hash = '#/views/my/my'
  await releaseReply(path)
  await shows(`“${item!.content}”提交时遇到问题：撤回没有生效`)
})

test('a withdrawn application counts as submitted only once it waits for its decision', async () => {
  const [item] = (await readItems('Approval', { condition: "finished='0' and systemTypeCode='1'" }))!
  await createDecision(item!, 2)()
  // Makes a new draft from a fresh reading at each try, as an author would who opens the
  // application again.
  const submit = async () => saveDraft(draftOf(await reread(item!)))
  await prepareReply({ path: '/gw/event/updateActivityAndShare', status: 502 })
  expect(await submit()).toBeNull()
  expect(await submit()).toBe(true)
  expect(await reread(item!)).toMatchObject({ finished: '0' })
  // Submission, withdrawal and second submission. The failed try must leave neither a missing nor
  // a double entry.
  expect(await loadEntries('history', item!.id)).toHaveLength(3)
})

const firstId = async (kind: FeedKind, condition: string) => (await readItems(kind, { condition }))![0]!.id

// Each row says who acts, where, what is filled in by placeholder, and which buttons are pressed
// in turn. path is the request that is held, told the message after it, and stored reads back what
// must equal expected.
test.each([
  ['a reward', {
    user: clerk, address: 'reward?entity=Fresh', texts: { 请输入金币数: '5', 请输入: '辛苦了' }, buttons: ['打赏'],
    path: '/gw/event/addGoldReward', told: '“打赏5金币”提交成功',
    of: () => firstId('Fresh', "freshType='0'"),
    stored: async (id: string) => (await loadEntries('rewards', id))!.filter(({ content }) => content === '辛苦了').length, expected: 1,
  }],
  ['an opinion', {
    user: manager, address: 'opinion?type=-1', texts: { 请输入意见: '太贵' }, buttons: ['拒绝'],
    path: '/gw/approval/ApprovalEntityAdd', told: '”已拒绝',
    of: () => firstId('Approval', "finished='0' and systemTypeCode='1'"),
    stored: async (id: string) => (await loadEntries('history', id))!.map(({ content }) => content), expected: ['提交', '太贵'],
  }],
  ['a deletion', {
    user: clerk, address: 'communal-content?entity=AttendanceAppeal', texts: {}, buttons: ['删除', '确认'],
    path: '/gw/event/delActivityRelated', told: '删除成功',
    of: () => Promise.resolve('032-100100001'),
    stored: async () => (await req_advApprovalAppeal([], 'reason', 1)).data!.data, expected: [],
  }],
])('%s counts once, and closes its own page only, when its user opens another one meanwhile', async (_what, sent) => {
  const { screen, shows, window, goBack } = await openClient('views/my/statistics', { user: sent.user })
  await shows('统计')
  const id = await sent.of()
  const open = (address: string) => { window().location.hash = `#/views/communal/${address}` }
  open(`${sent.address}&id=${id}`)
  for (const [field, text] of Object.entries(sent.texts)) await screen.getByPlaceholder(field, { exact: true }).fill(text)
  await prepareReply({ path: sent.path, held: true })
  for (const name of sent.buttons) await screen.getByRole('button', { name, exact: true }).click()
  await isAsked(sent.path)
  // Opens a second page above the first while the answer is held. When that arrives, closing must
  // hit the page that sent it, not the one on top.
  open('add-communal?entity=Fresh&type=0&name=分享')
  const post = screen.getByRole('textbox', { name: '内容描述' })
  await post.fill('仓库周六上班')
  await releaseReply(sent.path)
  await shows(sent.told)
  await expect.element(post).toHaveValue('仓库周六上班')
  // The unsaved text makes leaving a question. One step back from there has to reach the
  // statistics, which proves that the page below has gone from the history.
  await goBack()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => window().location.hash).toContain('statistics')
  expect(await sent.stored(id)).toEqual(sent.expected)
})

test('a comment that arrives late leaves open what its author answers to another one by then', async () => {
  const { screen, shows, window, settles } = await openClient('views/my/my', { user: clerk })
  // From here on, the phone is the clerk's, whoever signs in beside it.
  await shows('林晓雯')
  const id = await firstId('Fresh', "freshType='0'")
  // Changes who writes from the test, while the open client goes on as the clerk. The comment that
  // follows is therefore the manager's.
  await signIn(manager, '1001')
  await postComment(Object.assign(blankComment(id), { text: '辛苦了' }))
  window().location.hash = `#/views/communal/communal-content?entity=Fresh&id=${id}`
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  const text = screen.getByRole('textbox', { name: '评论内容' })
  await button('评论').click()
  await text.fill('已转发')
  const path = '/gw/event/addActivityAndShare'
  await prepareReply({ path, held: true })
  await button('提交').click()
  await isAsked(path)
  // Closes the field while the comment is on its way. It is opened again as an answer to the
  // manager's comment, so the late success meets a field that now serves something else.
  await button('关闭').click()
  const answered = await vi.waitUntil(() => window().document.querySelector<HTMLElement>('.entry-row header'))
  answered.click()
  await settles(button('回复评论'))
  await button('回复评论').click()
  await shows('回复陈思远')
  await releaseReply(path)
  await shows('评论成功')
  await text.fill('不客气')
  await button('提交').click()
  // The manager's comment, the clerk's and the answer: the third arrives only if the field stayed
  // open and usable after the message.
  await vi.waitUntil(async () => (await loadEntries('comments', id))!.length === 3)
})

test('an application whose change is on its way takes no second act until its author sees the change', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/my/my', { user: clerk })
  await shows('林晓雯')
  const [item] = (await readItems('Approval', { condition: "finished='0' and systemTypeCode='1'" }))!
  window().location.hash = `#/views/communal/communal-content?entity=Approval&id=${item!.id}`
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  const reason = screen.getByRole('textbox', { name: '事由' })
  await button('编辑').click()
  await reason.fill('申请两台投影仪')
  const path = '/gw/event/updateActivityAndShare'
  await prepareReply({ path, held: true })
  await button('提交').click()
  await isAsked(path)
  // Leaves the form with its request still open. The item below shows the former text, so acting
  // on it now would start from outdated content.
  await goBack()
  await button('确认').click()
  for (const name of ['撤回', '编辑']) {
    await button(name).click()
    await shows('之前的修改还在提交，请稍后再试')
    // Waits until the message is gone; otherwise the second round could take that of the first for
    // its own.
    await expect.poll(text).not.toContain('之前的修改还在提交')
  }
  // Whoever goes on as soon as it is done waits until the change is there to be seen.
  await prepareReply({ path: '/gw/event/GetQueryListView', times: 9, delay: 400 })
  await releaseReply(path)
  await shows('更新数据成功')
  // Pressed while the slowed reading of the change is still under way. The press has to wait and
  // then open the form with the new text, and not be turned away as before.
  await button('编辑').click()
  await expect.element(reason).toHaveValue('申请两台投影仪')
  expect(text()).not.toContain('之前的修改还在提交')
  await expect.poll(() => window().location.hash).toContain('add-communal')
  await goBack()
  await button('确认').click()
  await button('撤回').click()
  await button('确认').click()
  await shows('申请已取消')
  // The submission, the change and the withdrawal, each entered once; the presses that were
  // refused left nothing.
  expect(await loadEntries('history', item!.id)).toMatchObject([{ decision: '0' }, { decision: '0' }, { decision: '4' }])
})

test('what somebody is to choose waits for them on its own page', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/my/my', { user: clerk })
  await shows('林晓雯')
  const id = await firstId('Activity', "systemTypeCode='1'")
  const open = (address: string) => { window().location.hash = `#/views/communal/${address}` }
  // Two places where a tap first has to fetch what it offers: the menu for a new to-do, and the
  // list of customers. The last value is a word that shows when the choice is open.
  for (const [address, name, path, offered] of [
    [`communal-content?entity=Activity&id=${id}`, /^待办$/, '/gw/event/GetEventNavMenu', '邮件往来'],
    ['add-communal?entity=Activity&type=1&name=电话沟通', /^关联客户/, '/gw/entity/adv-queryZn', '清除'],
  ] as const) {
    open(address)
    await prepareReply({ path, held: true })
    await screen.getByRole('button', { name }).click()
    await isAsked(path)
    open('add-communal?entity=Fresh&type=0&name=分享')
    await screen.getByRole('textbox', { name: '内容描述' }).fill('仓库周六上班')
    await releaseReply(path)
    // Leaves a choice that opened in the wrong place the time to appear.
    await pause(300)
    expect(text()).not.toContain(offered)
    await goBack()
    await screen.getByRole('button', { name: '确认' }).click()
    // Opens without another tap, because the choice was asked for on this page and has waited for
    // it.
    await shows(offered)
  }
})

test('a new application is on its way until its history is there, also while nobody knows its id', async () => {
  const [adding, listing, path] = ['/gw/event/addActivityAndShare', '/gw/event/GetQueryListView', '/gw/approval/ApprovalEntityAdd']
  // Reads the application anew each time and asks whether it is free for another act.
  const isFree = async () => !isOutdated((await find('Approval', '申请一台投影仪'))[0]!)
  await prepareReply({ path: adding, held: true })
  // The answer with the new id gets lost, so the saving has to look for the application. Until it
  // is found, the application can be read by others here, while the saving does not know its id.
  loseAnswer(window, adding)
  const saving = saveDraft(Object.assign(blankDraft('Approval', '1', '普通申请'), { text: '申请一台投影仪' }))
  await isAsked(adding)
  await prepareReply({ path: listing, held: true })
  await releaseReply(adding)
  await isAsked(listing)
  // isFree reads through the same address as the held question and still gets its answer, because
  // a reply prepared without times serves one request.
  expect(await isFree()).toBe(false)
  await prepareReply({ path, held: true })
  await releaseReply(listing)
  await isAsked(path)
  // The id is known by now, but the entry in the history is on its way, and an application without
  // it is not complete.
  expect(await isFree()).toBe(false)
  await releaseReply(path)
  await saving
  expect(await isFree()).toBe(true)
})

test('of comments that are deleted in a row, each goes; so does their post, and its author reads no more than that', async () => {
  const { screen, shows, text, window } = await openClient('views/my/my', { user: clerk })
  await shows('林晓雯')
  const post = Object.assign(blankDraft('Fresh', '0', '分享'), { text: '仓库周六上班' })
  await saveDraft(post)
  const { id } = post.stored!
  for (const said of ['几点开始？', '要带工牌吗？']) await postComment(Object.assign(blankComment(id), { text: said }))
  window().location.hash = `#/views/communal/communal-content?entity=Fresh&id=${id}`
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  const read: string[] = []
  // Notes the whole text at every change of the page, so that even a message that stands for a
  // moment is found at the end.
  new MutationObserver(() => read.push(text())).observe(window().document.body, { childList: true, subtree: true, characterData: true })
  // Slows the first deletion, so that the second begins while the first is still under way.
  // Neither may get lost by that.
  await prepareReply({ path: '/gw/event/delActivityRelated', delay: 2000 })
  for (const said of ['几点开始？', '要带工牌吗？']) {
    await screen.getByRole('article').filter({ hasText: said }).getByRole('time').click()
    await button('删除').click()
  }
  await shows('评论 0')
  expect(await loadEntries('comments', id)).toEqual([])
  await button('更多').click()
  await button('删除').click()
  await button('确认').click()
  await expect.poll(() => window().location.hash).toContain('my/my')
  await shows('删除成功')
  // A closing quotation mark before the message would mean that it names what was deleted, as
  // messages do for those who have left the page. The author was there throughout and reads the
  // plain one.
  expect(read.join()).not.toContain('”删除成功')
})

test('a punch that was granted without a word counts as granted, also where the server keeps no empty texts', async () => {
  const { screen, shows, window } = await openClient('views/communal/opinion?entity=AttendanceAppeal&type=032-100100001')
  // Without a word of opinion, the stored text is empty and may be absent from what the server
  // returns. When the answer is lost, comparing what was sent with what is stored has to treat
  // both as equal.
  await loosenReplies()
  await screen.getByRole('button', { name: '同意' }).click()
  loseAnswer(window(), '/gw/attendance/handleAttendanceAppeal')
  await screen.getByRole('button', { name: '确定' }).click()
  await shows('处理成功')
})

test('a granted punch whose answer got lost counts as granted', async () => {
  const { screen, shows, window } = await openClient('views/communal/opinion?entity=AttendanceAppeal&type=032-100100001')
  await screen.getByRole('button', { name: '同意' }).click()
  await screen.getByRole('textbox', { name: '意见' }).fill('可以')
  const decide = screen.getByRole('button', { name: '确定' })
  // This request fails without effect, so the page may say so and offer another try. The lost
  // answer further down looks alike to the phone, but the server has done its work.
  await prepareReply({ path: '/gw/attendance/handleAttendanceAppeal', status: 502 })
  await decide.click()
  await shows('审批没有生效，请再试一次')
  let online = false
  // A getter, so that the variable can switch the network state of the page back and forth without
  // defining the property again.
  Object.defineProperty(window().navigator, 'onLine', { get: () => online })
  await decide.click()
  await screen.getByRole('button', { name: '确认' }).click()
  // Without a network, the page is its user's all the same.
  await expect.element(decide).toBeEnabled()
  // Back online, the same button has to serve for the next try, with the opinion still in its
  // field.
  online = true
  loseAnswer(window(), '/gw/attendance/handleAttendanceAppeal')
  await decide.click()
  await shows('处理成功')
})
