/*
 * Plays through what happens to a phone call and the note about it, from the tap on a customer to
 * the record on the server. The earlier tests drive the whole client in a frame through
 * `openClient`; the last four call `keepCall`, `Add_CALL_RECORD` and `fileCalls` directly in the
 * test's own page. Both kinds share the phone's storage and the sample organisation, which
 * `openClient` and `startAfresh` put back to their first state, so whatever a test sets up has to
 * come after these. A reply has to be prepared before the step that asks for it, and a held one
 * blocks that request until `releaseReply`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { clerk, isAsked, isTappedAtChange, loseAnswer, manager, openClient, prepareReply, releaseReply, startAfresh, teaShop } from './client.ts'
import { resetCaches } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { advQuery } from '@/services/advQuery.ts'
import { req_retweet } from '@/services/customerGrid.ts'
import { readItems } from '@/posts/feedQuery.ts'
import { Add_CALL_RECORD, fileCalls, keepCall } from '@/store/modules/universal/detail/detail/callRecords.ts'
import { req_universalEntityUpdate } from '@/services/universal/records.ts'
import { newCall } from '@/utils/calls/call.ts'

/**
 * Stands without `#/`, because `openClient` puts that in front itself; tests that set the hash on
 * their own add it.
 */
const addressBook = 'views/callLog/callLog-home?entity=Account'

test('customers are called one after the other; each call is filed once, and a refused note stays', async () => {
  const { screen, shows, text } = await openClient(addressBook, { user: clerk })
  await screen.getByRole('button', { name: '批量选择' }).click()
  // A locator is looked up anew at each use, so `nth(0)` and `nth(1)` go by the list as it is
  // drawn at the moment of the tap.
  const numbers = screen.getByText(/· 139/)
  await numbers.nth(0).click()
  await numbers.nth(1).click()
  await screen.getByRole('button', { name: '添加到待拨打（2）' }).click()

  await screen.getByRole('button', { name: /^呼叫/ }).first().click()
  await screen.getByLabelText('添加记录').fill('下周下单')
  // Has to be ready before hanging up, as that is what sends the call record. The note goes to
  // another path, so its refusal further down is prepared separately.
  await prepareReply({ path: '/gw/customentity/add', times: 2, reply: { error_code: 1, error_msg: '系统繁忙' } })
  await screen.getByRole('button', { name: '挂断' }).click()
  await shows('添加通话记录错误')
  await prepareReply({ path: '/gw/event/addActivityAndShare', reply: { error_code: 1, error_msg: '系统繁忙' } })
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('系统繁忙')
  // The refused note must still be in the field, because the second tap on submit sends it without
  // typing it again.
  await expect.element(screen.getByLabelText('添加记录')).toHaveValue('下周下单')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('秒后将自动拨打下一个电话')
  await screen.getByRole('button', { name: '立即拨打' }).click()
  await screen.getByRole('button', { name: '挂断' }).click()
  // `exact` is needed because names match by part otherwise, and the button that skips to the next
  // customer begins with the same word.
  await screen.getByRole('button', { name: '跳过', exact: true }).click()
  await shows('没有待拨打的客户')

  await screen.getByRole('button', { name: '通讯记录' }).click()
  // Two calls were made and the first was refused at the start, so two successes mean that it was
  // filed later on. Without a match the count is undefined, and the poll goes on.
  await expect.poll(() => text().match(/11\.通讯记录上传成功/g)?.length).toBe(2)
})

test('the address book shows how far a customer has come with the call', async () => {
  const { screen, shows } = await openClient(addressBook, { user: clerk })
  const customer = screen.getByRole('button', { name: /· 139/ }).nth(1)
  // Makes sure that the progress is not there beforehand; otherwise the last check would pass
  // without the call having changed anything.
  await expect.element(customer).not.toHaveTextContent('售后服务')
  await customer.click()
  await screen.getByLabelText('添加记录').fill('已经装好')
  await screen.getByRole('button', { name: '跟进进度' }).click()
  await screen.getByRole('button', { name: '售后服务' }).click()
  await screen.getByRole('button', { name: '挂断' }).click()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('创建数据成功')
  await expect.element(customer).toHaveTextContent('售后服务')
})

test('of two numbers, whoever taps chooses one; a run that goes on by itself calls the first', async () => {
  const { screen, shows, window } = await openClient('', { user: clerk })
  // Both settings have to follow `openClient`, which clears the storage, and come before the
  // address book is opened, where the run starts.
  storage.set('auto_save', true)
  storage.set('intervalTime', 1)
  const { data: { data: customers } } = await advQuery({ entity: 'Account', fields: 'accountName', page: 1 })
  // Gives two customers the same pair of numbers, split by a slash. The first call goes to the
  // second number by choice, so seeing 13900000001 afterwards shows that the run took the first
  // number, not the one chosen last.
  for (const { id } of customers.slice(0, 2)) await req_universalEntityUpdate('Account', id, { c__shouji: '13900000001/0571-88880000' })
  window().location.hash = `#/${addressBook}`
  await screen.getByRole('button', { name: '批量选择' }).click()
  for (const position of [0, 1]) await screen.getByText('· 13900000001/').nth(position).click()
  await screen.getByRole('button', { name: '添加到待拨打（2）' }).click()
  await screen.getByRole('button', { name: /^呼叫/ }).first().click()
  await screen.getByRole('button', { name: '0571-88880000' }).click()
  await shows('0571-88880000\n通话中')
  await screen.getByRole('button', { name: '挂断' }).click()
  await shows('13900000001\n通话中')
})

test('all customers are chosen at once, those who are loaded later too; skipping the last one ends the run', async () => {
  const { screen, shows, text, window, goBack } = await openClient(addressBook)
  await screen.getByRole('button', { name: '批量选择' }).click()
  await screen.getByText(/· 139/).nth(1).click()
  await shows('添加到待拨打（1）')
  await screen.getByRole('button', { name: '批量选择' }).click()
  // The browser cuts the value down to the end of the list, which makes the list load further
  // customers.
  window().document.querySelector('.entity-list .pull-list__scroller')!.scrollTop = 1e5
  // While the count is not on the screen, `Number(undefined)` gives NaN, which is not greater than
  // 40, so the poll waits on.
  await expect.poll(() => Number(text().match(/待拨打（(\d+)）/)?.[1])).toBeGreaterThan(40)
  // Reduces the rows to the distinct values of their pressed state: one unticked customer among
  // many gives both 'true' and 'false'. A list without rows gives an empty set, which equals
  // neither expectation, so the polls also wait for rows.
  const ticked = () => new Set([...window().document.querySelectorAll('.phone-list__customer')].map(row => row.ariaPressed))
  await screen.getByText('上海远科包装有限公司').click()
  await expect.poll(ticked).toEqual(new Set(['true', 'false']))
  await screen.getByRole('button', { name: '重点客户', exact: true }).click()
  await expect.poll(ticked).toEqual(new Set(['true']))
  await screen.getByRole('button', { name: '取消客户' }).click()
  await shows('添加到待拨打（0）')

  await screen.getByRole('button', { name: /详情$/ }).last().click()
  // Waits until the address book has gone; going back earlier could find the old text and prove
  // nothing about the return.
  await expect.poll(text).not.toContain('添加到待拨打')
  await goBack()
  await shows('添加到待拨打（0）')
  for (const position of [0, 1]) await screen.getByText(/· 139/).nth(position).click()
  await screen.getByRole('button', { name: '添加到待拨打（2）' }).click()
  await screen.getByRole('button', { name: /^呼叫/ }).first().click()
  await screen.getByRole('button', { name: '挂断' }).click()
  await screen.getByRole('button', { name: '跳过', exact: true }).click()
  await screen.getByRole('button', { name: '跳过，拨打下一个' }).click()
  await shows('没有待拨打的客户')
  await expect.poll(text).not.toContain('自动拨打任务')
})

test('whoever skips a note that is still being saved goes on writing about the next call', async () => {
  const { screen, shows, window, goBack, isUncovered } = await openClient(addressBook, { user: clerk })
  const note = screen.getByLabelText('添加记录')
  const path = '/gw/event/addActivityAndShare'
  await screen.getByText(/· 139/).nth(0).click()
  await note.fill('下周下单')
  await screen.getByRole('button', { name: '挂断' }).click()
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '提交' }).click()
  // The request must have reached the server before the user leaves; only then does its answer
  // arrive while they write about the next call.
  await isAsked(path)
  window().location.hash = '#/views/my/statistics'
  await shows('统计')
  await goBack()
  await screen.getByRole('button', { name: '跳过', exact: true }).click()
  // The tap on the next customer has to wait for the leaving panel, which would still cover the
  // list.
  await isUncovered()
  await screen.getByText(/· 139/).nth(1).click()
  await note.fill('要看样机')
  // The answer about the first note comes while the second is in the field. If it cleared or
  // closed the form, no activity with the second text would be found at the end.
  await releaseReply(path)
  await shows('创建数据成功')
  await screen.getByRole('button', { name: '提交' }).click()
  await expect.poll(() => readItems('Activity', { condition: "content='要看样机'" })).toHaveLength(1)
})

test('nobody else is called because a customer leaves the address book just before the tap', async () => {
  const { screen, shows, window, goBack, changeFurtherOn } = await openClient(addressBook)
  const rows = '/gw/entity/adv-queryZn'
  const { data: { data: [contact] } } = await advQuery({ entity: 'Contact', fields: 'contactName', page: 1 })
  await screen.getByRole('button', { name: /详情$/ }).first().click()
  await shows('基本信息')
  // The address reads like `#/path?entity=Account&entityId=7`; what follows the question mark is
  // parsed as a query, which gives the customer's id.
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')!
  const { data: { data: [pool] } } = await advQuery({ entity: 'HighSea', fields: 'name', page: 1 })
  await req_retweet(pool!.id, id)
  await changeFurtherOn(contact!.id)
  // Comes after the changes, whose own requests for rows could otherwise be held, and before going
  // back, so that the list's new request is the one that waits.
  await prepareReply({ path: rows, held: true })
  await goBack()
  await isAsked(rows)
  // Starts watching while the old rows are still shown, since it remembers the first row's text
  // for comparison. Awaiting it here would never end: the change comes only with the released
  // reply.
  const isLateTapTaken = isTappedAtChange(window(), '.phone-list__customer')
  await releaseReply(rows)
  expect(await isLateTapTaken).toBe(false)
})

test('whoever may not file calls goes on writing about them, and opens the address book again', async () => {
  const { screen, shows, window } = await openClient(addressBook, { user: clerk })
  const path = '/gw/customentity/add'
  await screen.getByText(/· 139/).first().click()
  await screen.getByLabelText('添加记录').fill('下周下单')
  await prepareReply({ path, times: 3, reply: { error_code: '-403', error_msg: '没有权限' } })
  await screen.getByRole('button', { name: '挂断' }).click()
  await shows('通话记录上传失败')
  await expect.element(screen.getByLabelText('添加记录')).toHaveValue('下周下单')
  await screen.getByRole('button', { name: '跳过', exact: true }).click()
  window().location.hash = '#/views/my/my'
  await shows('退出登录')
  window().location.hash = `#/${addressBook}`
  await isAsked(path)
  await screen.getByText(/· 139/).first().click()
  await shows('通话中')
})

test('in a company with a call centre, that connects the calls', async () => {
  const { screen, shows, window } = await openClient(addressBook, { company: teaShop })
  await screen.getByRole('button', { name: '拨号盘' }).click()
  // The shown number, 13812345678, proves that spaces and the name behind the number are dropped
  // before dialling.
  await screen.getByPlaceholder('请输入需要拨打的电话').fill('138 1234 5678 张经理')
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('13812345678\n通话中')
  await screen.getByRole('button', { name: '挂断' }).click()
  await screen.getByText(/· 139/).first().click()
  await shows('通话中')
  await screen.getByRole('button', { name: '挂断' }).click()
  await screen.getByRole('button', { name: '需求确认', exact: true }).click()
  await screen.getByRole('button', { name: '跳过', exact: true }).click()
  window().location.hash = '#/views/callLog/CallRecordList'
  await shows('11.通讯记录上传成功')
})

test('a call that outlives the client is filed all the same, also when the server refuses it first', async () => {
  const { screen, shows, window, restart } = await openClient(addressBook, { user: clerk })
  await screen.getByText(/· 139/).first().click()
  await shows('通话中')
  // The restart below may only come once the call is in the storage; what was merely in memory
  // would be lost with the page.
  await expect.poll(() => window().localStorage.getItem('sealed:waitingCalls')).toBeTruthy()
  // Whom the user calls is nobody's business.
  expect(Object.entries({ ...window().localStorage }).filter(([, value]) => /139\d{8}/.test(value))).toEqual([])
  // Is prepared before the restart, because the client files the waiting call on its own once it
  // is running again.
  await prepareReply({ path: '/gw/customentity/add', reply: { error_code: 1, error_msg: '系统繁忙' } })
  await restart()
  await shows('客户通讯录')
  window().location.hash = '#/views/callLog/CallRecordList'
  await shows('11.通讯记录上传失败：系统繁忙')
  await shows('11.通讯记录上传成功')
})

test('a call whose answer got lost is filed once, also by a client that starts anew', async () => {
  const { screen, shows, window, restart } = await openClient(addressBook, { user: clerk })
  await screen.getByText(/· 139/).first().click()
  const path = '/gw/customentity/add'
  // The answer itself does not matter here, but `isAsked` resolves only for a path that was made
  // ready.
  await prepareReply({ path, delay: 1 })
  loseAnswer(window(), path)
  await screen.getByRole('button', { name: '挂断' }).click()
  await isAsked(path)
  await restart()
  await shows('客户通讯录')
  window().location.hash = '#/views/callLog/CallRecordList'
  await shows('11.通讯记录上传成功')
  // Asks the server instead of the screen: a second filing of the same call would show up as a
  // second record.
  expect((await advQuery({ entity: 'CallRecord', fields: 'startTime', page: 1 })).data.data).toHaveLength(1)
})

/**
 * Sorted, since calls may be filed in another order than they were made. Duplicates stay in the
 * list, so comparing it also shows that no call was filed twice.
 */
const filed = async () => (await advQuery({ entity: 'CallRecord', fields: 'cdpn', page: 1 })).data.data.map(({ cdpn }) => cdpn).sort()

test('a call of which nobody can say whether it was filed holds up no other, and is filed once', async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="phone"></div>'
  const numbers = ['13900000001', '13900000002', '13900000003']
  const [lost, ...later] = numbers.map((number, index) => ({ ...newCall(number), id: index }))
  keepCall(lost!)
  // The client's functions run in the test's own page here, so it is this window whose next
  // request loses its answer.
  loseAnswer(window, '/gw/customentity/add')
  await Add_CALL_RECORD(lost!)
  // The user may not see the list of calls; then, that comes without data.
  for (const situation of [{ times: 2, reply: { error_code: 1, error_msg: '没有权限' } }, { reply: { data: null } }]) {
    await prepareReply({ path: '/gw/entity/adv-queryZn', ...situation })
    const call = later.shift()!
    keepCall(call)
    await Add_CALL_RECORD(call)
    expect(await filed()).toContain(call.number)
  }
  // The lost call is on the server already while the phone knows only of an error; filing again
  // must settle it without a second record.
  await fileCalls()
  expect(await filed()).toEqual(numbers)
  expect(storage.get('waitingCalls')).toEqual([])
})

test('a call is filed once, also if its user signs out and in again meanwhile', async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="phone"></div>'
  const [path, call] = ['/gw/customentity/add', newCall('13900000001')]
  await prepareReply({ path, held: true })
  keepCall(call)
  // Not awaited yet, because it cannot finish before the held reply is released.
  const filing = Add_CALL_RECORD(call)
  await isAsked(path)
  // Drops what the session remembers while the request is under way. The filing that follows must
  // still not send the same call again.
  resetCaches()
  await releaseReply(path)
  await filing
  await fileCalls()
  expect(await filed()).toEqual(['13900000001'])
})

test('a call that was made without a network is filed later, also by a user who may not see the list of calls', async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="phone"></div>'
  const call = newCall('13900000001')
  // The phone counts as offline just for the first attempt, so this call, unlike one with a lost
  // answer, need not be looked up in the list before it is sent. That is why refusing the list
  // does not keep it waiting.
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  keepCall(call)
  await Add_CALL_RECORD(call)
  online.mockRestore()
  await prepareReply({ path: '/gw/entity/adv-queryZn', times: 9, reply: { error_code: 1, error_msg: '没有权限' } })
  await fileCalls()
  expect(storage.get('waitingCalls')).toEqual([])
})

test('of calls that the server refuses, one is tried again at a time; none holds up others, and each goes after a week', async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="phone"></div>'
  const path = '/gw/customentity/add'
  const refuse = (times: number) => prepareReply({ path, times, reply: { error_code: 1, error_msg: '没有权限' } })
  const calls = ['13900000001', '13900000002', '13900000003'].map((number, id) => ({ ...newCall(number), id }))
  for (const call of calls) keepCall(call)
  // As earlier versions left them behind.
  storage.set('waitingCalls', storage.get('waitingCalls')!.map(waiting => ({ ...waiting, refusals: 40 })))
  resetCaches()

  // The new one is refused, then the first of the old ones.
  await refuse(2)
  const call = { ...newCall('13900000004'), id: 4 }
  keepCall(call)
  await Add_CALL_RECORD(call)
  expect(await filed()).toEqual([])
  // Prepared replies are used in their order: two ordinary ones let 13900000002 and 13900000003
  // through, and the refusal meets the third attempt.
  await prepareReply({ path, times: 2 })
  await refuse(1)
  await fileCalls()
  expect(await filed()).toEqual(['13900000002', '13900000003'])

  // Eight days are 691,200,000 ms, one day past the week. Only `Date` is faked, so real timers go
  // on running and requests can finish.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 86_400_000 })
  onTestFinished(() => { vi.useRealTimers() })
  // The refusal meets 13900000001, which is then given up. Age alone does not remove a call:
  // 13900000004 is just as old, but is accepted and filed.
  await refuse(1)
  await fileCalls()
  await fileCalls()
  expect(await filed()).toEqual(['13900000002', '13900000003', '13900000004'])
  expect(storage.get('waitingCalls')).toEqual([])
})
