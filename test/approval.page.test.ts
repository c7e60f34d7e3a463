/*
 * Plays through approvals: submitting a record, deciding on it, and what the user reads when
 * answers are late, lost or refused. openOrders starts the client and fetches the newest orders,
 * from which a test picks one by its approval state and opens it. The pages are operated through
 * the screen, while service calls act as another phone or read the stored history back. Replies
 * are prepared before the tap that needs them, and held ones are released once the situation to be
 * tested has come about.
 */
import { expect, test } from 'vitest'
import { chooseFiles, clerk, isAsked, loseAnswer, openClient, prepareReply, releaseReply } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_AuditFlow, req_doAudit, req_RepealAudit } from '@/services/universal/approval.ts'
import { req_universalEntityUpdate } from '@/services/universal/records.ts'

/** The client, and the newest orders with how far their approval is. */
async function openOrders(user?: string, address = 'views/home/index') {
  const client = await openClient(address, { user })
  await client.shows('应用')
  // Fetched once, when the client opens. ordersIn sorts this snapshot and does not follow later
  // decisions, so ids are best taken before anything is changed.
  const { data } = await req_advReferenceList('SalesOrder', 'auditState', 1, [])
  return {
    ...client,
    // The state '' finds orders that were not submitted. The ids keep the order of the answer, and
    // nothing found gives an empty list.
    ordersIn: (state: string) => data.data.filter(({ auditState }) => auditState === state).map(({ id }) => id),
    // Only changes the address and waits for nothing; the caller has to wait for something on the
    // new page.
    goTo: (id: string) =>
      void (client.window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&entityId=${id}&name=销售订单`),
    button: (name: string) => client.screen.getByRole('button', { name, exact: true }),
  }
}

/**
 * The newest entry is the last of the history. For an empty history this is undefined, in spite of
 * the exclamation mark.
 */
const lastEntry = async (id: string) => (await req_AuditFlow(id)).data.his.at(-1)!

test('a decision arrives with everything that was written, and only once all of it can', async () => {
  const { screen, shows, window, ordersIn, goTo, button } = await openOrders()
  const [id = ''] = ordersIn('审核提交')
  goTo(id)
  // Two quick taps: if they opened the list twice, the names below would match two checkboxes and
  // the click would fail.
  await screen.getByRole('button', { name: '下一步审批人' }).dblClick()
  // Namesakes are known by their numbers.
  await screen.getByRole('checkbox', { name: '周建明 手机：13800000003' }).click()
  await screen.getByRole('checkbox', { name: '施雅琴' }).click()
  // The count is 1 although two people were ticked: the second choice replaces the first, and the
  // stored entry names only 施雅琴.
  await button('确定（1）').click()

  const send = () => screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  const opinion = screen.getByRole('textbox', { name: '审批意见' })
  const close = () => screen.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  // An opinion nobody touched follows the decision, from 拒绝 to 同意. Once it has been written by
  // hand, closing and reopening the sheet keeps it.
  await button('拒绝').click()
  await expect.element(opinion).toHaveValue('拒绝')
  await close()
  await button('同意').click()
  await expect.element(opinion).toHaveFocus()
  await expect.element(opinion).toHaveValue('同意')
  await opinion.fill('价格没有问题')
  await close()
  await button('同意').click()
  await expect.element(opinion).toHaveValue('价格没有问题')
  // The colleagues are appended to the opinion in the order they were chosen, which gives
  // 价格没有问题@周建明@吴佳怡.
  for (const name of ['周建明', '吴佳怡']) {
    await button('提醒同事').click()
    await screen.getByRole('checkbox', { name }).click()
    await screen.getByRole('button', { name: '完成' }).click()
  }

  chooseFiles(window(), 'photo.png')
  await prepareReply({ path: '/gw/file/upload-direct', status: 500 })
  await button('添加图片').click()
  await button('从手机相册选择').click()
  await shows('失败，点击重试')
  // As long as a picture has failed, the decision may not leave. Tapping the picture uploads it
  // again, and the mark on it disappears.
  await send()
  await shows('图片上传异常')
  await button('图片1').click()
  await expect.poll(() => window().document.querySelector('.upload-list small')).toBeNull()

  // After a refusal the sheet must still hold opinion, picture and next person, since the second
  // attempt sends them without any new input.
  await prepareReply({ path: '/gw/auditFlow/doAudit', reply: { error_code: 1, error_msg: '服务器忙' } })
  await send()
  await shows('服务器忙')
  await send()
  await shows('审批意见:价格没有问题@周建明@吴佳怡')
  expect(await lastEntry(id)).toMatchObject({
    auditState: 1, remark: '价格没有问题@周建明@吴佳怡', photos: [{ url: expect.stringContaining('photo') }], nextAuditers: [{ userName: '施雅琴' }],
  })
  await expect.element(button('同意')).not.toBeInTheDocument()
})

test.each([
  ['gets no answer', undefined, Infinity],
  ['gets an answer without data', { error_code: 0, data: null }, Infinity],
  ['gets an answer without data once', { error_code: 0, data: null }, 1],
])('whoever has to decide can do so as soon as the setting of such records comes, also if the phone %s', async (_, reply, times) => {
  const { shows, window, ordersIn, goTo, button } = await openOrders()
  // Lost requests are sent to this path. Without a prepared reply it stands for no answer at all.
  if (reply) await prepareReply({ path: '/gw/none', times: 99, reply })
  let lost = 0
  // The client runs in a window of its own, so its request class has to be changed there and not
  // in the window of the test.
  const { prototype } = (window() as Window & typeof globalThis).XMLHttpRequest
  const { open } = prototype
  // Must be a function with its own this, which is the request being opened.
  prototype.open = function (method: string, url: string | URL) {
    // The counter rises only for addresses that match. With times at 1 the first such request is
    // diverted and the second goes through; with Infinity none does.
    const isLost = /entitySetting.*SalesOrder/.test(String(url)) && ++lost <= times
    open.call(this, method, isLost ? '/gw/none' : url, true)
  }
  goTo(ordersIn('审核提交')[0]!)
  // If every request is lost, the page says so, and the user loads again after the original method
  // is back. A single loss has to be made up for by the client itself.
  if (times > 1) {
    await shows('评论和审核没有加载成功')
    prototype.open = open
    await button('重新加载').click()
  }
  await expect.element(button('同意')).toBeVisible()
})

test('the sheet of a refusal says so until it has closed', async () => {
  const { screen, shows, window, ordersIn, goTo, button } = await openOrders()
  goTo(ordersIn('审核提交')[0]!)
  await button('拒绝').click()
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await shows('审核拒绝')
  // Read straight after the message, while the sheet is still closing: it has to be in the
  // document and must not have switched to another decision.
  expect(window().document.querySelector('.approval-opinion')!.ariaLabel).toBe('拒绝')
})

test('what is submitted is the record on the page, whatever was opened before it; what happens to it elsewhere shows', async () => {
  const { shows, window, ordersIn, goTo, button } = await openOrders(clerk)
  const [running = ''] = ordersIn('审核提交')
  // An order whose state is empty was never submitted, so the page offers 提交审批 for it.
  const [older = ''] = ordersIn('')
  // Kept for comparison: submitting the second order must leave the history of the first
  // untouched.
  const before = await lastEntry(running)
  goTo(running)
  await shows('待审批')
  goTo(older)
  await button('提交审批').click()
  await button('特价审批').click()
  await shows('周建明')
  expect(await lastEntry(older)).toMatchObject({ auditState: 0, nextAuditers: [{ userName: '周建明' }] })
  expect(await lastEntry(running)).toEqual(before)

  // Elsewhere, while the client lies in the background.
  await req_RepealAudit(older)
  // The event alone has to make the page ask again; nothing is tapped or reloaded.
  window().document.dispatchEvent(new Event('visibilitychange'))
  await shows('审核取消')
})

test('whoever goes on while a record is being submitted reads why that failed, and of which; meanwhile they see the approval of the one below', async () => {
  const { shows, window, goBack, ordersIn, goTo, button } = await openOrders(clerk)
  const path = '/gw/auditFlow/auditFlowSubmit'
  // Two orders are stacked: the lower one is already in approval, the upper one is submitted.
  // Going back during the submission uncovers the lower one.
  goTo(ordersIn('审核提交')[0]!)
  await shows('待审批')
  goTo(ordersIn('')[0]!)
  await button('提交审批').click()
  await prepareReply({ path, held: true, reply: { error_code: 1, error_msg: '审批服务忙' } })
  await button('特价审批').click()
  await isAsked(path)
  await goBack()
  // The address carries no id, so the page has to know by itself that it belongs to the lower
  // order.
  window().location.hash = '#/views/universal/detail/_detail/universal-audit-detail'
  await shows('审批详情')
  await shows('待审批')
  await releaseReply(path)
  await shows('”提交时遇到问题：审批服务忙')
})

/** Whoever saves a copy of the newest visit has a new record. */
async function saveVisit({ window, screen, button }: Awaited<ReturnType<typeof openOrders>>) {
  // Needs at least one visit in the data; with none, reading its id throws.
  const { data } = await req_advReferenceList('e__bfjl', 'c__zhuti', 1, [])
  window().location.hash = `#/views/universal/detail/universal-control?entity=e__bfjl&name=拜访记录&copyOf=${data.data[0]!.id}`
  await screen.getByLabelText('拜访主题').fill('首次拜访')
  await button('保存').click()
}

test.each(['GetAudits', 'auditFlowSubmit'])('a new record goes into approval although the answer of %s got lost, and nobody reads of a failure', async path => {
  const client = await openOrders(clerk)
  // The lost answer must be arranged before saving, because the submission follows the saving
  // without another tap.
  loseAnswer(client.window(), `/gw/auditFlow/${path}`)
  await saveVisit(client)
  await client.shows('创建数据成功')
  await expect.element(client.screen.getByRole('listitem').last()).toHaveTextContent('陈思远待审批')
})

// GetAudits has to fail twice in the last row, because one lost answer is made up for, as the test
// before shows. A refusal is told in the server's own words, the other two with a hint to submit
// by hand.
test.each([
  ['the server refused', { path: '/gw/auditFlow/auditFlowSubmit', reply: { error_code: 1, error_msg: '审批服务忙' } }, '审批服务忙'],
  ['it did not arrive', { path: '/gw/auditFlow/auditFlowSubmit', status: 502 }, '没有提交审批。如需审批，请打开它提交'],
  ['nobody knows the approvals', { path: '/gw/auditFlow/GetAudits', status: 502, times: 2 }, '没有提交审批。如需审批，请打开它提交'],
])('a new record goes into approval by itself; that this failed, as %s, is read before anything else is said', async (_name, situation, told) => {
  const client = await openOrders(clerk)
  const { screen, shows, button } = client
  await prepareReply(situation)
  await saveVisit(client)
  await shows(told)
  // The failure has to be confirmed first; the message about the new record appears after that.
  await button('确认').click()
  await shows('创建数据成功')
  await button('提交审批').click()
  await button('拜访审批').click()
  await expect.element(screen.getByRole('listitem').last()).toHaveTextContent('陈思远待审批')
})

test('nobody agrees to an amount that they did not see, and what they wrote stays', async () => {
  const { screen, shows, ordersIn, goTo, button } = await openOrders()
  const [id = ''] = ordersIn('审核提交')
  goTo(id)
  await button('同意').click()
  await screen.getByRole('textbox', { name: '审批意见' }).fill('价格没有问题')
  // Changes the order behind the back of the page, whose sheet was opened with the old content.
  await req_universalEntityUpdate('SalesOrder', id, { description: '加急，客户改了数量' })
  const before = await lastEntry(id)
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await shows('这条记录刚被修改，请核对后再决定')
  await button('确认').click()
  await shows('加急，客户改了数量')
  // The decision must have been stopped before it was stored, not merely reported as doubtful.
  expect(await lastEntry(id)).toEqual(before)
  await button('同意').click()
  await expect.element(screen.getByRole('textbox', { name: '审批意见' })).toHaveValue('价格没有问题')
  // So it does while the server refuses the record.
  const reply = { error_code: 1, error_msg: '系统繁忙' }
  // Both the record and its approval are refused. The decision has to wait in the open sheet, and
  // the next tap gets it through.
  for (const path of ['/gw/genericEntity/GetEntityDataV2', '/gw/auditFlow/GetAuditFlowV2']) await prepareReply({ path, reply })
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await shows('系统繁忙')
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await shows('审批意见:价格没有问题')
})

test('what an approval asks waits for its page, and what became of it is read elsewhere with its name', async () => {
  const { shows, text, window, goBack, ordersIn, goTo, button } = await openOrders(clerk)
  goTo(ordersIn('')[0]!)
  // The order matters: the request must be under way, then the page left and its button gone, and
  // only then may the answer arrive. Released earlier, it would still meet its own page.
  const leaveDuring = async (path: string) => {
    await isAsked(path)
    window().location.hash = '#/views/my/statistics'
    await expect.element(button('提交审批')).not.toBeInTheDocument()
    await releaseReply(path)
  }
  await prepareReply({ path: '/gw/auditFlow/GetAudits', held: true })
  await button('提交审批').click()
  await leaveDuring('/gw/auditFlow/GetAudits')
  // The choice of approvals that was held back now appears on its page, where 特价审批 can be tapped.
  await goBack()
  await prepareReply({ path: '/gw/auditFlow/auditFlowSubmit', held: true, reply: { error_code: 1, error_msg: '审批服务忙' } })
  await button('特价审批').click()
  await leaveDuring('/gw/auditFlow/auditFlowSubmit')
  await shows('的审批”提交时遇到问题：审批服务忙')
  expect(text()).not.toContain('选择审批流程')
})

/** On another phone. */
const decideElsewhere = (entityId: string) => req_doAudit({
  entityId, state: 1, remark: '已当面沟通', nextStepId: '', nextAuditers: '', transferAuditors: '', attachments: '', photos: '', end_audit: false, backId: '',
})

// Each row gives what happens during the wait, how the check afterwards is answered, and the
// message expected. An unchanged history means try again; an entry made elsewhere means the
// approval has moved on. If the check fails three times or brings no data, the outcome stays open
// and the user is told to look.
test.each([
  ['did not arrive', () => {}, {}, '同意没有生效，请再试一次'],
  ['came too late', decideElsewhere, {}, '审批已有新的进展，请查看后再决定'],
  ['nobody can say', () => {}, { status: 502, times: 3 }, '操作可能已经生效，请核对后再试'],
  ['the server says nothing', () => {}, { reply: { data: null } }, '操作可能已经生效，请核对后再试'],
])('whoever gets no answer to a decision reads what became of it, and can put it away meanwhile: %s', async (_name, meanwhile, answer, told) => {
  const { screen, shows, text, ordersIn, goTo, button } = await openOrders()
  const [id = ''] = ordersIn('审核提交')
  goTo(id)
  await button('同意').click()
  const sheet = screen.getByRole('dialog')
  const [decide, look] = ['/gw/auditFlow/doAudit', '/gw/auditFlow/GetAuditFlowV2']
  await prepareReply({ path: decide, held: true, status: 502 })
  await sheet.getByRole('button', { name: '审批' }).click()
  await isAsked(decide)
  // Falls between the arrival of the request and its answer, so the other decision is stored while
  // this one is still pending.
  await meanwhile(id)
  // Prepared before the first answer is released, since that answer is what sets off the check.
  await prepareReply({ path: look, held: true, ...answer })
  await releaseReply(decide)
  await shows('正在核对是否已经保存')
  // The sheet can be closed during the check, and the outcome must still be told afterwards.
  await sheet.getByRole('button', { name: '关闭' }).click()
  await expect.element(sheet).not.toBeInTheDocument()
  await releaseReply(look)
  await shows(told)
  expect(text()).not.toContain('审批意见:同意')
})

test('keys change no opinion that is on its way', async () => {
  const { screen, ordersIn, goTo, button, shows } = await openOrders()
  goTo(ordersIn('审核提交')[0]!)
  await button('同意').click()
  const opinion = screen.getByRole('textbox', { name: '审批意见' })
  const path = '/gw/auditFlow/doAudit'
  await prepareReply({ path, held: true })
  await screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await isAsked(path)
  // The element is focused directly. A field that refuses focus receives no keys, so the text that
  // was sent cannot change on the screen.
  const field = opinion.element() as HTMLTextAreaElement
  field.focus()
  expect(field.matches(':focus')).toBe(false)
  await releaseReply(path)
  await shows('审批意见:同意')
})

test('approval that the company switches on reaches phones that stay open', async () => {
  const { shows, text, window, goBack, ordersIn, goTo, button } = await openOrders(undefined, 'views/my/my')
  const [id = ''] = ordersIn('审核提交')
  const path = '/gw/entity/entitySetting'
  // The company does not use approval yet, so the page shows the order without any trace of it.
  await prepareReply({ path, reply: { data: { isUseAuditFlow: false } } })
  goTo(id)
  await shows('下单日期')
  expect(text()).not.toContain('审核')
  await goBack()
  const phone = window() as Window & typeof globalThis
  const sixMinutes = 6 * 60_000
  // Moves only the client's clock. The Date inside the function belongs to the test's window, so
  // the call does not run into itself. Six minutes later the setting fetched before has to be
  // asked for again.
  phone.Date.now = () => Date.now() + sixMinutes
  // Nobody waits for a slow answer, and it counts all the same.
  await prepareReply({ path, held: true })
  goTo(id)
  // The order appears while the setting is still held back. After its release the button has to
  // turn up on the open page, without a reload.
  await shows('下单日期')
  await releaseReply(path)
  await expect.element(button('同意')).toBeVisible()
})
