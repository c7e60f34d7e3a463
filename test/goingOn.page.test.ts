/*
 * Checks what users meet when they type, go back, open other pages or sign out before a save has
 * ended. The tests mostly hold a reply with `prepareReply`, start the save, wait with `isAsked`
 * until the request is there, act as the user would and then call `releaseReply`. Waiting for the
 * request matters, since acting earlier would test a page that is not saving yet. What counts at
 * the end is the message read on whatever page is open then, and in some tests the stored record
 * or the history.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { chooseFiles, isAsked, loseAnswer, openClient, prepareReply, releaseReply } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

/* On a slow network, people go on while something is being saved. */

const formOf = (entity: string, more = '') => `#/views/universal/detail/universal-control?entity=${entity}&name=${entity}${more}`

/**
 * Takes the first entry of the first page, so the order of the list decides what is newest. An
 * empty list gives undefined in spite of the `!`.
 */
const newest = async (entity: string, fields: string) => (await req_advReferenceList(entity, fields, 1, [])).data.data[0]!

test('an order whose customer was chosen last is stored with all that this brings, and with its photo, also when its author has gone back', async () => {
  const { screen, shows, window, leaveDuring } = await openClient('views/home/index')
  await shows('应用')
  // The customer's name comes from a contact, so this customer has one that the form can fill in;
  // `contactId` is expected not to be empty below.
  const [{ accountId }, { productName }] = await Promise.all([newest('Contact', 'accountId'), newest('Product', 'productName')])
  window().location.hash = formOf('SalesOrder')
  const choose = async (field: string, name: unknown) => {
    await screen.getByRole('textbox', { name: field, exact: true }).fill(String(name))
    await screen.getByRole('button', { name: String(name) }).last().click()
  }
  await choose('产品', productName)
  await screen.getByRole('textbox', { name: '数量' }).fill('3')
  const upload = '/gw/file/upload-direct'
  // The photo has to be still on its way when the order is saved, or the notice about submitting
  // after the upload would not be due.
  await prepareReply({ path: upload, held: true })
  chooseFiles(window(), '现场.png')
  await screen.getByRole('button', { name: '添加图片' }).click()
  await screen.getByText('从手机相册选择').click()
  await isAsked(upload)
  const path = '/gw/entity/GetEntityFieldMappingManager'
  // Choosing the customer and saving both happen inside the callback, so the page is left while
  // the values that the customer brings are still being asked for.
  await leaveDuring(path, async () => {
    // The question is asked again, and nobody has to know that.
    loseAnswer(window(), path)
    await choose('客户', accountId)
    await screen.getByRole('button', { name: '保存' }).click()
  })
  await shows('图片上传完后会自动提交')
  await releaseReply(upload)
  await shows('5,301.00')
  await shows('已经保存。有多个审批流程，如需审批，请打开它提交')
  const { data } = await req_genericEntityGetEntityData('SalesOrder', (await newest('SalesOrder', 'c__NOM')).id)
  // Labels are collected instead of values, because the customer was chosen by name and is
  // compared by that name.
  const stored = Object.fromEntries(data.entityMessage.map(({ fieldName, label }) => [fieldName, label]))
  expect(stored).toMatchObject({ accountId, contactId: expect.stringMatching(/./), c__jiagebiao: '协议价', c__youhui: '5', total: '5301.00', c__tupian: expect.stringMatching(/现场\.png$/) })
})

test('while a record is being saved, keys change nothing; its page closes itself, and not the one that was opened meanwhile', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  const { id } = await newest('Product', 'productName')
  window().location.hash = formOf('Product', `&entityId=${id}`)
  const model = screen.getByLabelText('规格型号')
  const path = '/gw/customentity/update'
  const save = async (typed: string) => {
    await model.fill(typed)
    // For 'B' the condition is false, and spreading false adds nothing, so this save gets no
    // prepared refusal. It is held like the first.
    await prepareReply({ path, held: true, ...typed === 'A' && { reply: { error_code: '-403', error_msg: '没有权限' } } })
    await screen.getByRole('button', { name: '保存' }).click()
    await isAsked(path)
    // The key is pressed while the reply is held; a form that still took input would show 'A9' or
    // 'B9'.
    await userEvent.keyboard('9')
    await expect.element(model).toHaveValue(typed)
  }
  await save('A')
  await releaseReply(path)
  await shows('没有权限')
  await screen.getByRole('button', { name: '确认' }).click()
  await save('B')
  window().location.hash = '#/views/my/statistics'
  await releaseReply(path)
  await expect.poll(text).toMatch(/，\d{4}-\d\d-\d\d”更新数据成功/)
  expect(window().location.hash).toContain('statistics')
  // Going back from the statistics leads straight to the home page, which shows that the saved
  // form has left the history although another page lay on top of it.
  await goBack()
  await expect.poll(() => window().location.hash).toBe('#/views/home/index')
})

// Each row gives the action that is saved, its request, the actions that must wait, the prepared
// reply, the message at the end and the remark that the form shows afterwards. A successful edit
// keeps the remark; the refused confirmation leaves it empty.
test.each([
  ['编辑', '/gw/entity/updateWithDetail', ['复制', '确认订单'], undefined, '更新数据成功', '请走后门'],
  ['确认订单', '/gw/workFlow/dealWorkFlow', ['编辑'], { error_code: 1, error_msg: '服务器忙' }, '服务器忙', ''],
])('an order that is being saved (%s) opens for no other change until that has ended', async (first, path, others, reply, outcome, remark) => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  // Both rows need an order that still waits for confirmation, as one of the actions is to confirm
  // it.
  const { id } = data.data.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')!
  window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&entityId=${id}&name=销售订单`
  const button = (name: string) => screen.getByRole('button', { name })
  async function open(name: string) {
    if (name !== '确认订单') await button('更多操作').click()
    await button(name).click()
  }
  await open(first)
  await screen.getByRole('textbox', { name: '备注' }).fill('请走后门')
  await prepareReply({ path, held: true, reply })
  await button('保存').click()
  await isAsked(path)
  await goBack()
  await button('确认').click()
  for (const name of others) {
    await open(name)
    await shows('之前的修改还在提交，请稍后再试')
    // The notice has to be gone before the next round, or that round would find the old one and
    // pass without a new refusal.
    await expect.poll(text).not.toContain('之前的修改还在提交')
  }
  await releaseReply(path)
  await shows(outcome)
  // The refusal stands in a dialog, which is closed before the form can be opened again.
  if (reply) await screen.getByRole('dialog').getByRole('button').click()
  await open('编辑')
  await expect.element(screen.getByRole('textbox', { name: '备注' })).toHaveValue(remark)
})

test('a save that goes on behind the question about leaving keeps nobody from answering; who has left reads only how it ended', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  window().location.hash = formOf('Product')
  await screen.getByLabelText('产品名称').fill('激光雷达 LD-9')
  await screen.getByLabelText('标准单价').fill('1299.5')
  const [check, add] = ['/gw/checking/checkRepeat', '/gw/customentity/add']
  // Holding both requests splits the save in two: the first is released while the question about
  // leaving is open, the second after it has been answered.
  for (const path of [check, add]) await prepareReply({ path, held: true })
  await prepareReply({ path: '/gw/auditFlow/GetAudits', status: 502, times: 2 })
  loseAnswer(window(), add)
  await screen.getByRole('button', { name: '保存' }).click()
  await isAsked(check)
  await goBack()
  await shows('内容正在提交')
  await releaseReply(check)
  await isAsked(add)
  await screen.getByRole('button', { name: '确认' }).click()
  await releaseReply(add)
  const read: string[] = []
  // `push` returns the new length, so the index points at the text just added. Keeping every
  // reading lets the next check find a connection error that showed up in just one of them.
  await expect.poll(() => read[read.push(text()) - 1]).toContain('”已经保存。没有提交审批。如需审批，请打开它提交')
  expect(read.join()).not.toContain('网络连接失败')
})

test('nobody is asked whether to leave what has just arrived', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  window().location.hash = '#/views/communal/add-communal?entity=Activity&type=1&name=电话沟通'
  await screen.getByRole('textbox', { name: '事由' }).fill('约好周一送样')
  const path = '/gw/event/addActivityAndShare'
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '提交' }).click()
  await isAsked(path)
  await goBack()
  await shows('内容正在提交')
  await releaseReply(path)
  // All three conditions are read in one poll, because they must hold at the same moment: the form
  // is still there, success is shown and the question has gone unanswered.
  await expect.poll(() => window().location.hash.includes('add-communal') && text().includes('创建数据成功') && !text().includes('内容正在提交')).toBe(true)
  await expect.poll(() => window().location.hash).toBe('#/views/home/index')
})

test('who has left several pages can read how each of them ended, also when all answers come at once', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  const path = '/gw/event/addActivityAndShare'
  const written = ['约好周一送样', '样机已经寄出']
  for (const words of written) {
    await prepareReply({ path, held: true })
    window().location.hash = '#/views/communal/add-communal?entity=Activity&type=1&name=电话沟通'
    await screen.getByRole('textbox', { name: '事由' }).fill(words)
    await screen.getByRole('button', { name: '提交' }).click()
    await isAsked(path)
    await goBack()
    await screen.getByRole('button', { name: '确认' }).click()
    await expect.poll(() => window().location.hash).toBe('#/views/home/index')
  }
  // Both notes were sent to this path and are still held, so this one call lets their answers
  // arrive together.
  await releaseReply(path)
  const reads = written.map(() => 0)
  const read = () => written.map((words, i) => text().includes(`“${words}”创建数据成功`) ? ++reads[i]! : reads[i]!)
  // A count rises by at most one per poll, so the smaller one cannot jump past 8. Both messages
  // must be in sight in eight readings, about 100 ms apart, which a message replaced at once by
  // the next would not reach.
  await expect.poll(() => Math.min(...read()), { interval: 100 }).toBe(8)
})

test('a question that comes when its page is gone is not asked: nothing is stored, and who has left reads that', async () => {
  const { screen, shows, text, window, leaveDuring } = await openClient('views/home/index')
  await shows('应用')
  const { productName } = await newest('Product', 'productName')
  window().location.hash = formOf('Product')
  await screen.getByLabelText('产品名称').fill(String(productName))
  await screen.getByLabelText('标准单价').fill('1299.5')
  await leaveDuring('/gw/checking/checkRepeat', () => screen.getByRole('button', { name: '保存' }).click())
  await shows('”提交时遇到问题：发现重复数据，没有保存')
  expect(text()).not.toContain('继续保存')
  // One match is the product whose name was borrowed; a second would mean that the duplicate was
  // stored after all.
  expect((await req_advReferenceList('Product', '', 1, [{ fieldName: 'productName', operator: '=', value: String(productName) }])).data.data).toHaveLength(1)
})

test('whoever signs out or loads the client anew before a record went out is warned, and then reads that it was not saved', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/my/my')
  await shows('退出登录')
  window().location.hash = formOf('Product')
  await screen.getByLabelText('产品名称').fill('激光雷达 LD-9')
  await screen.getByLabelText('标准单价').fill('1299.5')
  const path = '/gw/checking/checkRepeat'
  // This reply is not released in the test, so the save is still at its check for duplicates when
  // the client is loaded anew.
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '保存' }).click()
  await isAsked(path)
  await goBack()
  await screen.getByRole('button', { name: '确认' }).click()

  await screen.getByText('退出登录').click()
  await shows('内容正在提交，现在注销可能来不及保存')
  await screen.getByRole('button', { name: '取消' }).click()
  await screen.getByText('切换公司').click()
  await shows('内容正在提交，现在切换可能来不及保存')
  await goBack()
  // A reload brings a new document object, so comparing it with this one shows that the client
  // really started again.
  const before = window().document
  await screen.getByText('黑夜模式').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('dialog', { name: '温馨提示' }).getByRole('button', { name: '确认' }).click()
  await expect.poll(() => window().document !== before).toBe(true)
  await expect.poll(text).toMatch(/“激光雷达 LD-9，.*”没有保存，请重新填写/)
})

test('whoever types when a record that they have left is refused reads why in passing, and again once they are done', async () => {
  const { screen, shows, window, leaveDuring } = await openClient('views/home/index')
  await shows('应用')
  window().location.hash = formOf('Product')
  await screen.getByLabelText('产品名称').fill('激光雷达 LD-9')
  await screen.getByLabelText('标准单价').fill('1299.5')
  const path = '/gw/customentity/add'
  await prepareReply({ path, held: true, status: 500, reply: { error_code: '-403', error_msg: '仓库盘点中' } })
  await leaveDuring('/gw/checking/checkRepeat', () => screen.getByRole('button', { name: '保存' }).click())
  window().location.hash = formOf('Product')
  await screen.getByLabelText('产品名称').first().fill('相机')
  await isAsked(path)
  await releaseReply(path)
  // Both locators look for the same words and differ by role, which tells the passing message from
  // the dialog that wants an answer.
  const [toast, dialog] = [screen.getByRole('status'), screen.getByRole('dialog')].map(place => place.filter({ hasText: '提交时遇到问题：创建数据失败，仓库盘点中' }))
  await expect.element(toast!).toBeVisible()
  expect(dialog!.elements()).toEqual([])
  // Leaving the field counts as being done with typing. Until then the dialog must stay away, as
  // it would interrupt the input.
  window().document.querySelector<HTMLElement>(':focus')!.blur()
  await expect.element(dialog!).toBeVisible()
})
