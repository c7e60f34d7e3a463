/*
 * Works through the to-do centre: visits that wait for approval and customers who are due for a
 * call, decided or changed singly and in batches. The tests compare two numbers, that of the menu
 * (当下共…个) and that of the list (共…笔记录), with what was done, and look up records on the server
 * where the page alone proves too little. Replies prepared for one path are used up in order, so
 * their sequence follows the requests the client is expected to make. Held replies open a gap in
 * which a colleague decides, the user leaves or the network fails.
 */
import { expect, test, vi } from 'vitest'
import { clerk, isAsked, isTappedAtChange, loseAnswer, manager, openClient, password, prepareReply, releaseReply, turnToTomorrow } from './client.ts'
import { signedInUser } from '@/core/session.ts'
import type { UserInfo } from '@/core/userinfo.ts'
import { advQuery } from '@/services/advQuery.ts'
import { batchAudit, getToDoCenterMenus, req_AuditFlow, req_SubmitAudit } from '@/services/universal/approval.ts'
import { req_add, req_genericEntityGetEntityData, req_universalEntityUpdate } from '@/services/universal/records.ts'
import { getTime } from '@/utils/dates.ts'

const todos = 'views/agencyCenter/index'

/**
 * Up to 200 visits in one page, so that a title read from a card is found whichever page of the
 * list shows it.
 */
const findVisits = async () => (await advQuery({ entity: 'e__bfjl', fields: 'c__zhuti', page: 1, size: 200 })).data.data

/** A colleague agrees to a visit. */
const decideElsewhere = async (title: string) => batchAudit({
  state: 1, remark: '', attachments: '', photos: '', nextAuditers: '', entityIds: (await findVisits()).find(({ c__zhuti }) => c__zhuti === title)!.id,
})

/** The user comes back from another app. */
const comeBack = (phone: Window) => phone.document.dispatchEvent(new Event('visibilitychange'))

/** The visits that wait for the manager. */
async function openVisits() {
  const client = await openClient(todos)
  const button = (name: string) => client.screen.getByRole('button', { name, exact: true })
  await client.screen.getByRole('button', { name: '拜访记录' }).click()
  // The tests below calculate from these 23: two decided leave 21, one leaves 22. Waiting for the
  // number also ensures that there are cards to tap.
  await client.shows('共23笔记录')
  return { ...client, button }
}

test('two visits are decided at once; ticks survive the next page and a refusal', async () => {
  const { screen, button, shows, text, window, settles, hasLeftPanels } = await openVisits()
  const ticked = () => window().document.querySelectorAll('.record-list .base-check:checked').length
  // The button switches batch mode on and off. A hasty second tap must not undo the first, or the
  // cards tapped below would open instead of being ticked.
  await button('批量操作').dblClick()
  const cards = () => [...window().document.querySelectorAll<HTMLElement>('.record-card')]
  const titles = cards().slice(0, 2).map(card => card.querySelector('strong')!.textContent)
  for (const card of cards().slice(0, 2)) card.click()
  // Far beyond the end, so that the second page is loaded. The two ticks on the first page must
  // outlast that.
  window().document.querySelector('.record-list .pull-list__scroller')!.scrollTop = 9000
  await shows('全部已加载')
  await shows('选中2项')
  // Equal heights mean that the page itself does not scroll, just the list within it.
  const { scrollHeight, clientHeight } = window().document.querySelector('.page__body')!
  expect(scrollHeight).toBe(clientHeight)
  window().document.querySelector('.record-list .pull-list__scroller')!.scrollTop = 0
  await expect.poll(ticked).toBe(2)

  await button('同意').click()
  const tapBeside = () => window().document.querySelector<HTMLElement>('.van-overlay')!.click()
  // While the sheet is still moving, a tap may land elsewhere, hence the wait. Nothing is typed
  // yet, so a tap beside the sheet closes it.
  await settles(button('审批').last())
  tapBeside()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  // The next approvers are those of these records only.
  const nextApprover = screen.getByRole('button', { name: '下一步审批人' })
  await button('同意').click()
  await nextApprover.click()
  await screen.getByRole('checkbox', { name: '施雅琴' }).click()
  await button('确定（1）').click()
  await expect.element(nextApprover).toHaveTextContent('施雅琴')
  // Closing the sheet gives up the chosen approver: when it is opened again, the choice is back at
  // 按流程.
  await button('关闭').last().click()
  await hasLeftPanels()
  await button('同意').click()
  await expect.element(nextApprover).toHaveTextContent('按流程')
  await screen.getByRole('textbox', { name: '评论内容' }).fill('做得好')
  await settles(button('审批').last())
  // With a remark typed, the same tap must leave the sheet open; the steps below go on in it
  // without opening it again.
  tapBeside()
  await prepareReply({ path: '/gw/auditFlow/BatchAudit', reply: { error_code: 1, error_msg: '其中一条已撤回' } })
  await button('审批').last().click()
  await shows('其中一条已撤回')
  // After a refusal nothing has to be entered again: remark and ticks are still there, and a
  // second tap sends the same batch.
  await expect.element(screen.getByRole('textbox', { name: '评论内容' })).toHaveValue('做得好')
  expect(ticked()).toBe(2)
  await button('审批').last().click()
  // 23 less the two decided, in the list and in the menu alike, and no tick is left over from rows
  // that are gone.
  await shows('共21笔记录')
  await shows('当下共21个待办事项')
  for (const title of titles) expect(text()).not.toContain(title)
  expect(ticked()).toBe(0)

  cards()[0]!.click()
  await button('同意').click()
  // The approval reaches the server, but its answer does not come back. The client has to find out
  // by itself, and both numbers go from 21 to 20.
  loseAnswer(window(), '/gw/auditFlow/BatchAudit')
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await expect.element(button('同意')).not.toBeInTheDocument()
  await hasLeftPanels()
  window().history.back()
  await shows('当下共20个待办事项')
  await shows('共20笔记录')
  // The counts are refused while the rows are not. The message appears, and the list of the other
  // tab loads all the same, with a visit decided above.
  await prepareReply({ path: '/gw/toDoCenter/getToDoCenterMenus', reply: { error_code: 1, error_msg: '没有新的计数' } })
  await button('我已审批').click()
  await shows('没有新的计数')
  await shows(titles[0]!)
})

test('a to-do list that did not come is no empty one, and rows stay when it is asked again in vain', async () => {
  const menu = '/gw/toDoCenter/getToDoCenterMenus'
  const { screen, shows, text, window } = await openClient('views/my/my')
  await shows('我的')
  // Two failures in a row at different depths: first the menu, without which there is no page,
  // then the rows below a menu that has arrived. Neither may look like an empty list, which would
  // say 暂无.
  await prepareReply({ path: menu, status: 500 })
  window().location.hash = `#/${todos}`
  await shows('没有加载成功')
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 500 })
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('待我审批')
  await shows('没有加载成功')
  expect(text()).not.toContain('暂无')
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('共18笔记录')
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 500 })
  // Leaving the tab and returning asks for the rows again. When that fails, the 18 already read
  // stay, with an offer to retry beside them.
  await screen.getByRole('button', { name: '我的', exact: true }).click()
  await screen.getByRole('button', { name: '待办', exact: true }).click()
  await shows('加载失败，点击重试')
  expect(text()).toContain('共18笔记录')
})

test('entries that the server leaves without filter and count open all the same, as does a visit whose report has no files', async () => {
  const { screen, shows, window } = await openClient('views/my/my')
  await shows('我的')
  const { data: { menus } } = await getToDoCenterMenus()
  // Built from the real menus, so that nothing but filter and count differs from what the server
  // usually sends.
  const bare = menus.map(menu => ({ ...menu, children: menu.children.map(entry => ({ ...entry, filter: null, count: null })) }))
  // More than one reply, as the menus may be asked for again while the test goes on.
  await prepareReply({ path: '/gw/toDoCenter/getToDoCenterMenus', times: 9, reply: { data: { menus: bare } } })
  window().location.hash = `#/${todos}`
  await screen.getByRole('button', { name: '拜访记录' }).click()
  // A missing count is shown as 0. The list still opens, and how many records it finds without a
  // filter does not matter here.
  await shows('当下共0个待办事项')
  await shows('笔记录')

  const [visit] = (await advQuery({ entity: 'e__bfjl', fields: 'createdOn', page: 1 })).data.data
  const { data } = await req_genericEntityGetEntityData('e__bfjl', visit!.id)
  // Empties pictures and files of the visit report and leaves its other content alone; fields
  // without such a report pass unchanged.
  const entityMessage = data.entityMessage.map(field => field.follow_OA
    ? { ...field, follow_OA: { ...field.follow_OA, pictures: null, files: { label: null, fieldValue: null } } } : field)
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', times: 9, reply: { data: { ...data, entityMessage } } })
  window().document.querySelector<HTMLElement>('.record-card')!.click()
  await shows('基本信息')
})

test('the tab keeps its own filter until its user leaves, and the list of all records as it is', async () => {
  const { screen, shows, text, window, signIn } = await openClient(todos)
  await screen.getByRole('button', { name: '自定义待办' }).click()
  // Gives NaN while the line is not there yet. NaN is neither greater nor less than anything, so
  // the polls below wait on instead of passing too early.
  const found = () => Number(/共(\d+)笔记录/.exec(text())?.[1])
  await expect.poll(found).toBeGreaterThan(0)
  const all = found()
  await screen.getByRole('searchbox').fill('科技')
  await expect.poll(found).toBeLessThan(all)
  const some = found()
  // The list of all customers shows the same kind of record, but must not take over the search
  // typed in the to-do tab.
  window().location.hash = '#/views/universal/home/universal-home?entity=Account&entityName=客户'
  await shows('我负责的')
  await expect.element(screen.getByRole('searchbox')).toHaveValue('')
  window().history.back()
  await shows(`共${some}笔记录`)
  await expect.element(screen.getByRole('searchbox')).toHaveValue('科技')

  // The second user signs in within the same running client, so a filter kept in memory would show
  // up here if signing out did not drop it.
  await screen.getByRole('button', { name: '我的', exact: true }).click()
  await screen.getByText('退出登录').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await signIn(clerk)
  await screen.getByRole('button', { name: '待办', exact: true }).click()
  await shows('待我审批')
  await screen.getByRole('button', { name: '自定义待办' }).click()
  await expect.element(screen.getByRole('searchbox')).toHaveValue('')
})

test('a rule runs on three customers, and a field of three others is changed', async () => {
  const { screen, shows, text, window, isUncovered } = await openClient(todos, { user: clerk })
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  const tickThree = async () => {
    for (const index of [0, 1, 2]) await screen.getByRole('checkbox').nth(index).click()
  }
  await button('自定义待办').click()
  await button('批量操作').dblClick()
  // A third card has to be there before the third checkbox can be tapped.
  await expect.poll(() => window().document.querySelectorAll('.record-card .base-check').length).toBeGreaterThan(2)
  const count = () => Number(/当下共(\d+)个/.exec(text())![1])
  const before = count()
  await tickThree()
  await button('已回访').click()
  const rows = '/gw/entity/adv-queryZn'
  // Holds the list that is read after the rule has run. The old cards are thus uncovered and can
  // be tapped while their successors are still on the way.
  await prepareReply({ path: rows, held: true })
  await button('确定').click()
  await isAsked(rows)
  await isUncovered()
  // Set up before the reply is released, as it has to watch the very moment at which the cards
  // change. A tap meant for an old card must not open or tick the one that takes its place.
  const isLateTapTaken = isTappedAtChange(window(), '.record-card')
  await releaseReply(rows)
  expect(await isLateTapTaken).toBe(false)
  await shows(`共${before - 3}笔记录`)
  await expect.poll(count).toBe(before - 3)
  expect(text()).not.toContain('选中')

  // Without an answer, the list tells what became of it, before anybody tries again: as soon as there is a network.
  await tickThree()
  const rule = '/gw/batchupdateRule/batchUpdateRuleExecute'
  // Held and then lost, so that the network can be switched off between sending and answer. The
  // rule has run by then, but the client cannot know.
  await prepareReply({ path: rule, held: true })
  loseAnswer(window(), rule)
  await button('已回访').click()
  await button('确定').click()
  await isAsked(rule)
  // With the browser reporting no network, the client cannot check and says that the change may
  // have taken effect.
  const online = vi.spyOn(window().navigator, 'onLine', 'get').mockReturnValue(false)
  await releaseReply(rule)
  await shows('操作可能已经生效')
  await button('确认').click()
  // Once the network is back, the list is right without another tap: if 20 were due at first, the
  // two rules leave 20 - 6 = 14.
  online.mockRestore()
  await expect.poll(count).toBe(before - 6)
  await expect.poll(text).not.toContain('选中')

  await tickThree()
  // The field's description is refused, so no way of changing it has been chosen, and confirming
  // must ask for one instead of sending.
  await prepareReply({ path: '/gw/batchupdateRule/batchUpdateRuleGetFieldByName', reply: { error_code: 1, error_msg: '服务器忙' } })
  await button('批量修改字段').click()
  await button('修改跟进阶段').click()
  await shows('服务器忙')
  await button('确定').click()
  await shows('请选择修改方式')
  // Sent without content, the change would empty the field of all three.
  await prepareReply({ path: '/gw/batchupdateRule/batchUpdateRuleGetFieldByName', reply: { data: null } })
  await screen.getByText('修改方式', { exact: true }).click()
  await button('修改为').click()
  await shows('没有收到完整的数据')
  await button('确定').click()
  await shows('请选择修改方式')
  // The third attempt gets the real description. Now the way of changing is set, but its content
  // is still empty, which must stop the batch too.
  await screen.getByText('修改方式', { exact: true }).click()
  await button('修改为').click()
  await button('确定').click()
  await shows('请填写修改内容')
  const enterStage = async () => {
    await screen.getByText('请填写', { exact: true }).click()
    await screen.getByRole('dialog', { name: '修改内容' }).getByText('已流失').click()
    await button('确认').click()
  }
  // Entered once and then given up with 取消, to see that the sheet opened afterwards starts without
  // it.
  await enterStage()
  // Whoever leaves it, and may choose other records, starts anew.
  await expect.element(screen.getByRole('dialog', { name: '修改内容' })).not.toBeInTheDocument()
  await button('取消').click()
  await isUncovered()
  await button('批量修改字段').click()
  await button('修改跟进阶段').click()
  await enterStage()
  await button('确定').click()
  // The first tap confirms the sheet, the second the question that comes up over it.
  await button('确定').last().click()
  // Splitting at a word that occurs three times gives four pieces, so 4 means one 已流失 for each of
  // the three customers.
  await expect.poll(() => text().split('已流失').length).toBe(4)
})

test('a customer who was called leaves the list although only other records were changed here, and the count fits', async () => {
  const { screen, shows, text, window, goBack, changeFurtherOn } = await openClient(todos)
  await screen.getByRole('button', { name: '自定义待办' }).click()
  await expect.poll(() => window().document.querySelectorAll('.record-card').length).toBeGreaterThan(2)
  const count = Number(/共(\d+)笔记录/.exec(text())![1])
  // A record of another kind, changed later on as the only change made through the client itself.
  const { data: { data: [contact] } } = await advQuery({ entity: 'Contact', fields: 'contactName', page: 1 })
  window().document.querySelector<HTMLElement>('.record-card')!.click()
  await shows('基本信息')
  // Opening the card puts the id into the address: from “#/page?entity=Account&entityId=7”, the
  // part after the question mark yields 7.
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')!
  // Goes straight to the server, past the pages of the client. Without a date for the next call,
  // the customer no longer belongs on this list.
  await req_universalEntityUpdate('Account', id, { c__xiacigenjin: '' })
  await changeFurtherOn(contact!.id)
  await goBack()
  // Both numbers have to fall by one; a list that dropped the row but kept the old count would
  // fail here.
  await shows(`共${count - 1}笔记录`)
  await shows(`当下共${count - 1}个待办事项`)
})

test('the user chooses what the filter offers, and finds it there', async () => {
  const { screen, shows, text, settles, goBack } = await openClient(todos, { user: clerk })
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await button('自定义待办').click()
  await button('筛选').click()
  await settles(button('确定'))
  await button('初步接触').click()
  await button('确定').click()
  // Both are locators and look for their element at each use, so they still fit after the drawer
  // has been closed, opened again or rebuilt.
  const typed = screen.getByRole('textbox', { name: '客户名称' })
  const asked = screen.getByRole('list', { name: '已选筛选和排序' })
  await expect.element(asked).toHaveTextContent('初步接触')
  await button('筛选').click()
  await settles(button('确定'))
  // Typed but not confirmed. Changing which fields the filter offers must keep this text.
  await typed.fill('科技')
  await button('设置').click()
  await button('移除跟进阶段').click()
  await button('客户简称').click()
  await button('保存').click()
  await shows('重置')
  await expect.element(screen.getByRole('textbox', { name: '客户简称' })).toBeVisible()
  // Cuts off what stands before the drawer, and thereby most of the page around it.
  const drawer = () => text().slice(text().indexOf('筛选'))
  // Two stages in a row can only be the options of the removed field; one alone might come from a
  // customer in the list.
  expect(drawer()).not.toContain('初步接触\n需求确认')
  await expect.element(typed).toHaveValue('科技')
  // The condition on the stage goes with its field. Otherwise it would go on narrowing the list
  // with nothing left to change it by.
  await expect.element(asked).not.toBeInTheDocument()
  // Leaving the drawer without 确定 gives up the text, so it is empty the next time.
  await goBack()
  await button('筛选').click()
  await expect.element(typed).toHaveValue('')
})

test('rows that changed while they were chosen are left out by name; those decided elsewhere hold nothing up', async () => {
  const { button, shows, text, window } = await openVisits()
  await button('批量操作').click()
  // Kept as an array of elements with their titles read at once, because the titles are compared
  // after the list has changed.
  const cards = [...window().document.querySelectorAll<HTMLElement>('.record-card')].slice(0, 3)
  const titles = cards.map(card => card.querySelector('strong')!.textContent)
  for (const card of cards) card.click()
  await shows('选中3项')

  const visits = await findVisits()
  // The second id is skipped, as that visit is decided by its title in the next statement but one.
  const [changed, , left] = titles.map(title => visits.find(({ c__zhuti }) => c__zhuti === title)!.id)
  await req_universalEntityUpdate('e__bfjl', changed!, { c__zhuti: '改过的拜访' })
  await decideElsewhere(titles[1]!)
  await button('同意').click()
  await button('审批').last().click()
  // The changed visit is named with its new title and the reason. The one decided by a colleague
  // is merely named, and the third goes through.
  await shows('改过的拜访刚被修改，没有一起审批')
  expect(text()).toContain(`${titles[1]}没有一起审批`)
  await button('确认').click()
  // 23 less one by the colleague and one by the batch. The changed visit still waits and is among
  // the 21.
  await shows('共21笔记录')
  expect(text()).toContain('改过的拜访')
  // The last entry of a history is the current one: 0 for the visit left out, still undecided, and
  // 1 for the one approved.
  const states = await Promise.all([changed, left].map(async id => (await req_AuditFlow(id!)).data.his.at(-1)!.auditState))
  expect(states).toEqual([0, 1])
})

test('a rule leaves out by name who was changed, also where the list does not show it, called at another time, or given away, and runs on the others', async () => {
  const { screen, shows, text, window } = await openClient(todos, { user: clerk })
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  // The list needs no word about how customers are set up.
  await prepareReply({ path: '/gw/entity/entitySetting', status: 500 })
  await button('自定义待办').click()
  await button('批量操作').click()
  await expect.poll(() => window().document.querySelectorAll('.record-card .base-check').length).toBeGreaterThan(3)
  const cards = [...window().document.querySelectorAll<HTMLElement>('.record-card')].slice(0, 4)
  for (const card of cards) card.click()
  // Read with up to 999 rows before anything changes, so that the four cards can be matched by
  // name and their old dates compared at the end.
  const customers = async () => (await advQuery({ entity: 'Account', fields: 'accountName,c__xiacigenjin', page: 1, size: 999 })).data.data
  const all = await customers()
  const chosen = cards.map(card => all.find(({ accountName }) => accountName === card.querySelector('strong')!.textContent)!)
  const [noted, agreed, given, left] = chosen.map(({ id }) => id) as [string, string, string, string]
  const names = chosen.map(({ accountName }) => accountName!)

  // The list does not show the description, so the client can learn of this change only by asking
  // again before the rule runs.
  await req_universalEntityUpdate('Account', noted, { description: '只在下午打电话' })
  const nextWeek = getTime(-8)
  await req_universalEntityUpdate('Account', agreed, { c__xiacigenjin: `${nextWeek} 09:00` })
  // A colleague signs in by plain requests beside the client, whose own session stays as it is.
  // The token is then used to give the third customer to that colleague.
  const query = new URLSearchParams({ mobilePhone: manager, password, organizationId: '1001' })
  const { data: { loginToken, userId } } = await (await fetch(`/appLogin/login?${query}`)).json() as { data: UserInfo }
  await fetch(`/gw/assignAndShare/assign?${new URLSearchParams({ loginToken, ids: given, owningUser: userId })}`)

  await button('已回访').click()
  await button('确定').click()
  // Three of four are left out. The first gets a reason of its own, the other two share a
  // sentence, in the order in which they were chosen.
  await shows(`${names[0]}刚被修改，没有一起修改`)
  expect(text()).toContain(`${names[1]}、${names[2]}没有一起修改`)
  await button('确认').click()
  // Reads the customers anew at each call, and gives undefined for one who is not among them.
  const dateOf = async (id: string) => (await customers()).find(customer => customer.id === id)?.c__xiacigenjin
  // The rule empties the date of the fourth alone. The first keeps the old one and the second the
  // one agreed meanwhile, so nobody's change is overwritten.
  await expect.poll(() => dateOf(left)).toBe('')
  expect(await dateOf(noted)).toBe(chosen[0]!.c__xiacigenjin)
  expect(await dateOf(agreed)).toContain(nextWeek)
})

test('on a slow network, a second rule runs on a customer whom the list still shows as before the first', async () => {
  const { screen, shows, text, window } = await openClient(todos, { user: clerk })
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await button('自定义待办').click()
  await button('批量操作').click()
  // NaN until the line is there; the wait for two cards below comes before the first number that
  // counts.
  const count = () => Number(/当下共(\d+)个/.exec(text())?.[1])
  await expect.poll(() => window().document.querySelectorAll('.record-card .base-check').length).toBeGreaterThan(1)
  const before = count()
  // Takes the first card at each call. While the list is held, that is the same customer with the
  // old content.
  const tick = () => window().document.querySelector<HTMLElement>('.record-card')!.click()
  const rows = '/gw/entity/adv-queryZn'
  tick()
  // The look before the rule comes at once, the list after it late.
  await prepareReply({ path: rows, delay: 0 })
  await prepareReply({ path: rows, held: true })
  await button('更多').click()
  await button('设为重点客户').click()
  await button('确定').click()
  // The choice is cleared once the rule has run, although the rows that show its effect are still
  // held.
  await expect.poll(text).not.toContain('选中')
  // The row is now older than the server's record because of the user's own first rule. The second
  // rule must not mistake that for a change by somebody else and leave the customer out.
  tick()
  await shows('选中1项')
  await button('推迟一周').click()
  await button('确定').click()
  await expect.poll(text).not.toContain('选中')
  await releaseReply(rows)
  // The first rule keeps the customer on the list, the second one moves the call, so the number
  // falls by one and not by two.
  await expect.poll(count).toBe(before - 1)
  expect(text()).not.toContain('刚被修改')
})

test('the sheet of a batch can be closed while that is on its way; whoever has left reads for how many it counts, although its answer got lost', async () => {
  const { screen, shows, window, goBack } = await openVisits()
  await screen.getByRole('button', { name: '批量操作' }).click()
  const cards = [...window().document.querySelectorAll<HTMLElement>('.record-card')].slice(0, 2)
  const title = cards[0]!.querySelector('strong')!.textContent
  for (const card of cards) card.click()
  // One of the two is decided before the batch is sent, so it can count for one visit only.
  await decideElsewhere(title)
  await screen.getByRole('button', { name: '同意', exact: true }).click()
  const path = '/gw/auditFlow/BatchAudit'
  await prepareReply({ path, held: true })
  loseAnswer(window(), path)
  await screen.getByRole('dialog').getByRole('button', { name: '审批', exact: true }).click()
  await isAsked(path)
  // Who was left out is known before the batch is answered, and is said while that is still held.
  await shows(`${title}没有一起审批`)
  // Going back takes away what lies over the list although the batch is unanswered, and must not
  // call it off.
  await goBack()
  await goBack()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  window().location.hash = '#/views/my/statistics'
  await shows('重点客户')
  await releaseReply(path)
  // Two were ticked, but the message counts the one that was sent: 2 - 1 = 1. It comes up on a
  // page that has nothing to do with visits.
  await shows('“同意所选1项”已完成')
})

test('whoever has decided without a network closes the sheet and goes on in another tab; the page still looks for it when they come back', async () => {
  const { screen, shows, window, button } = await openVisits()
  await button('批量操作').click()
  // The element itself is kept, as its state is looked at again after the user has been in another
  // tab.
  const [card] = window().document.querySelectorAll<HTMLElement>('.record-card')
  card!.click()
  await button('同意').click()
  const path = '/gw/auditFlow/BatchAudit'
  await prepareReply({ path, held: true })
  loseAnswer(window(), path)
  await screen.getByRole('dialog').getByRole('button', { name: '审批', exact: true }).click()
  await isAsked(path)
  // Switched off after the batch was sent and before its answer is lost, so the client can neither
  // read the answer nor check at once.
  const online = vi.spyOn(window().navigator, 'onLine', 'get').mockReturnValue(false)
  await releaseReply(path)
  await shows('正在核对是否已经保存')
  window().document.querySelector<HTMLElement>('.van-overlay')!.click()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  const tabs = screen.getByRole('navigation', { name: '主导航' })
  await tabs.getByRole('button', { name: '我的' }).click()
  // Leaving the tab while something is undecided asks first; the user confirms and goes.
  await button('确认').click()
  await tabs.getByRole('button', { name: '待办' }).click()
  await shows('正在提交')
  // Inert content takes no taps. The list stays so while the batch is open, lest the same visit be
  // decided twice.
  expect(card!.closest('[inert]')).not.toBeNull()
  // With the network back, the check that was under way finds the approval, and 23 becomes 22
  // without another tap.
  online.mockRestore()
  await shows('审批已经生效')
  await shows('共22笔记录')
})

// Each row gives the end of the title, empty for the user who stays, and the expected message.
// Whoever has left reads the same sentence with the name of the batch in front.
test.each([
  ['', '所选记录已经审批过了'],
  [', and whoever has left reads of no success', '“同意所选1项”：所选记录已经审批过了'],
])('a batch that did not arrive says so, also when its visits are decided elsewhere meanwhile%s', async (leaves, told) => {
  const { screen, button, shows, window } = await openVisits()
  await button('批量操作').click()
  const [card] = window().document.querySelectorAll<HTMLElement>('.record-card')
  const title = card!.querySelector('strong')!.textContent
  card!.click()
  await button('同意').click()
  const path = '/gw/auditFlow/BatchAudit'
  const send = () => screen.getByRole('dialog').getByRole('button', { name: '审批', exact: true }).click()
  // The first 502 comes with the visits as they were, so the client can say for certain that
  // nothing took effect and offer another try.
  await prepareReply({ path, status: 502 })
  await send()
  await shows('审批没有生效，请再试一次')
  await prepareReply({ path, status: 502, held: true })
  await send()
  await isAsked(path)
  // The second 502 is held until a colleague has decided. The visit is then approved, but not by
  // this batch, which must not be reported as a success.
  await decideElsewhere(title)
  // Before it was submitted anew, its user had decided the same.
  const earlier = { auditState: 1, auditerId: signedInUser()!.userId, remark: '同意' }
  // The user's own approval is an earlier entry; the last one, which counts, does not carry the
  // user's id. Looking for any approval by the user would wrongly find the old one.
  await prepareReply({ path: '/gw/auditFlow/GetAuditFlowV2', reply: { data: { his: [earlier, { auditState: 1 }] } } })
  if (leaves) window().location.hash = '#/views/my/statistics'
  await releaseReply(path)
  await shows(told)
})

test('a batch goes out as its user saw it, whatever they tap until then, and a visit that is saved meanwhile takes nothing away', async () => {
  const { screen, shows, window, isUncovered } = await openClient(todos)
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  const visits = await findVisits()
  const [add, query] = ['/gw/customentity/add', '/gw/entity/adv-queryZn']
  // Starts from a copy of an existing visit, so that changing the subject is enough to make a form
  // that can be saved.
  window().location.hash = `#/views/universal/detail/universal-control?entity=e__bfjl&name=拜访记录&copyOf=${visits[0]!.id}`
  await screen.getByLabelText('拜访主题').fill('首次拜访')
  // The saving is held while the user goes over to the list, so that its success arrives in the
  // middle of the batch.
  await prepareReply({ path: add, held: true })
  await button('保存').click()
  await isAsked(add)

  window().location.hash = `#/${todos}`
  await screen.getByRole('button', { name: '拜访记录' }).click()
  await shows('共23笔记录')
  await button('批量操作').click()
  const cards = [...window().document.querySelectorAll<HTMLElement>('.record-card')].slice(0, 2)
  const titles = cards.map(card => card.querySelector('strong')!.textContent)
  for (const card of cards) card.click()
  await button('拒绝').click()
  const remark = screen.getByRole('textbox', { name: '评论内容' })
  await remark.fill('没有去过')
  // Holds the look at the records that precedes the batch. Until it is released, the batch has not
  // gone out, and the refusal prepared next is still unused.
  await prepareReply({ path: query, held: true })
  await prepareReply({ path: '/gw/auditFlow/BatchAudit', reply: { error_code: 1, error_msg: '服务器忙' } })
  await button('审批').last().click()
  await isAsked(query)
  await releaseReply(add)
  await shows('创建数据成功')
  await button('关闭').click()
  await isUncovered()
  // These taps are forced, since without that they would wait for an element that can be tapped.
  // Neither may untick the first visit or turn the refusal into an approval.
  await screen.getByText(titles[0]!).first().click({ force: true })
  await button('同意').click({ force: true })
  await releaseReply(query)
  await shows('服务器忙')
  await expect.element(remark).toHaveValue('没有去过')

  await button('审批').last().click()
  // 23 less the two refused, plus the visit saved meanwhile, which is on the list by its name.
  await shows('共22笔记录')
  await shows('首次拜访')
  const decided = titles.map(title => visits.find(({ c__zhuti }) => c__zhuti === title)!.id)
  const histories = await Promise.all(decided.map(req_AuditFlow))
  // Both histories end with -1 and the remark: the visit tapped in between was still included, and
  // 同意 had no effect.
  for (const { data } of histories) expect(data.his.at(-1)).toMatchObject({ auditState: -1, remark: '没有去过' })
})

test('a visit from the second page is decided, although the list that is being read anew has the first page only', async () => {
  const { button, shows, window } = await openVisits()
  const scroller = window().document.querySelector('.record-list .pull-list__scroller')!
  // Loads the second page, so that the last card, chosen below, is one that the first page does
  // not contain.
  scroller.scrollTop = 9000
  await shows('全部已加载')
  const path = '/gw/entity/adv-queryZn'
  // The return from another app makes the list read anew, and holding the reply keeps it in that
  // state while the visit is chosen.
  await prepareReply({ path, held: true })
  comeBack(window())
  await isAsked(path)
  await button('批量操作').click()
  ;[...window().document.querySelectorAll<HTMLElement>('.record-card')].at(-1)!.click()
  // Up there, the next page is not asked for.
  scroller.scrollTop = 0
  await button('同意').click()
  // A slower reply for the request after the held one, so that the rows are still incomplete when
  // the user submits. The visit must not be taken for one that has disappeared.
  await prepareReply({ path, delay: 1000 })
  await button('审批').last().click()
  await isAsked(path)
  await releaseReply(path)
  await shows('共22笔记录')
})

test('a whole page is decided, although new visits have moved its end to the next one', async () => {
  const { screen, button, shows, text, window } = await openVisits()
  await button('批量操作').click()
  window().document.querySelector<HTMLElement>('.record-card')!.click()
  // Selects what has been loaded, 20 of the 23, and not the whole list.
  await screen.getByText('全选').click()
  await shows('选中20项')
  const visit = { c__kehu: '001-100100001', c__baifangfangshi: '1', c__baifangshijian: '2026-01-05 09:00' }
  // Each new visit is created and then submitted, as it waits for approval only after that. Three
  // more visits push the last three of those chosen over the end of the first page.
  for (const c__zhuti of ['新一', '新二', '新三']) {
    const { data } = await req_add('e__bfjl', { ...visit, c__zhuti })
    await req_SubmitAudit({ entityId: data.record_id, flowId: 'visit' })
  }
  await button('同意').click()
  await button('审批').last().click()
  // 23 + 3 - 20 = 6: the three that were not loaded and the three new ones. Looking at the first
  // page alone would have left out some of the chosen.
  await shows('共6笔记录')
  expect(text()).not.toContain('没有一起审批')
})

test('rows stay in their place for whoever takes a choice back, and are read anew when the user comes back after that', async () => {
  const { screen, shows, text, window } = await openVisits()
  await screen.getByRole('button', { name: '批量操作' }).click()
  const [first, second] = [...window().document.querySelectorAll<HTMLElement>('.record-card')]
  const title = first!.querySelector('strong')!.textContent
  // The progress bar stands for reading. The reply below is held, so a reading that has begun
  // would still be visible when this is called.
  const isReading = () => !!window().document.querySelector('[role=progressbar]')
  second!.click()
  await shows('选中1项')
  await decideElsewhere(title)
  const path = '/gw/entity/adv-queryZn'
  await prepareReply({ path, held: true })
  // With a visit chosen, coming back must not replace the rows under the user's finger. Taking the
  // choice back does not start the reading either; the next return does.
  comeBack(window())
  second!.click()
  await expect.poll(text).not.toContain('选中')
  expect(isReading()).toBe(false)
  comeBack(window())
  await expect.poll(isReading).toBe(true)
  await releaseReply(path)
  await shows('共22笔记录')
  expect(text()).not.toContain(title)
  // Reading anew removes the visit decided elsewhere but leaves the user in batch mode.
  expect(text()).toContain('取消批量')
})

test('a list that stays open over midnight becomes that of the new day when the user comes back with a network, and nothing is chosen from it; of a page that did not come, only that is read', async () => {
  const { screen, shows, text, window } = await openClient(todos, { user: clerk })
  await screen.getByRole('button', { name: '自定义待办' }).click()
  await screen.getByRole('button', { name: '批量操作' }).click()
  const tick = screen.getByRole('checkbox').first()
  await tick.click()
  await shows('选中1项')
  const { data: { menus } } = await getToDoCenterMenus()
  const path = '/gw/toDoCenter/getToDoCenterMenus'
  // A count that the real data does not give, so that 987 on the page can come only from the menus
  // of the new day.
  const tomorrow = menus.map(menu => ({ ...menu, children: menu.children.map(entry => ({ ...entry, count: 987 })) }))
  // First a refusal, then the new menus. The order shows that one failed attempt does not settle
  // the matter for the rest of the day.
  await prepareReply({ path, reply: { error_code: 1, error_msg: '没有新的计数' } })
  await prepareReply({ path, times: 9, reply: { data: { menus: tomorrow } } })
  turnToTomorrow(window())
  // The day has changed under a chosen customer. This tap takes the choice back, and none may
  // remain from the list of the day before.
  await tick.click()
  await expect.poll(text).not.toContain('选中')
  // With nothing chosen any more, the client asks for the new day and meets the refusal. Coming
  // back afterwards makes it ask again, this time with success.
  turnToTomorrow(window())
  await shows('没有新的计数')
  comeBack(window())
  await shows('当下共987个待办事项')
  // Its rows come apart from that.
  await expect.poll(() => window().document.querySelector('[role=progressbar]')).toBeNull()

  const rows = '/gw/entity/adv-queryZn'
  // The next page fails once, and the empty reply then serves the retry. It says that the end is
  // reached, which fits a request for that page alone.
  await prepareReply({ path: rows, status: 500 })
  await prepareReply({ path: rows, reply: { data: { data: [] } } })
  window().document.querySelector('.pull-list__scroller')!.scrollTo(0, 99_999)
  await shows('加载失败')
  // Coming back retries what is missing without a tap on the failed line.
  comeBack(window())
  await shows('全部已加载')
})
