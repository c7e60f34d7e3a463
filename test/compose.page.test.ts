/*
 * Writes applications, follow-ups, shares and visits as a user would, disturbs the saving, and
 * checks that each post is stored once and with all its parts. An application is saved in several
 * requests: first the post, then its cost lines, then an entry in its history; the tests break
 * this chain at different links by refusing a request, holding its reply or losing its answer.
 * Such disturbances have to be set up before the submit that is to meet them. Other tests leave
 * the page or restart the client halfway, and type the same post again. Results are read from the
 * server with readItems, loadCosts and loadEntries as well as from the screen.
 */
import { expect, test } from 'vitest'
import { clerk, isAsked, loseAnswer, manager, openClient, password, prepareReply, releaseReply, turnToTomorrow } from './client.ts'
import { pause } from '@/platform/index.ts'
import { loadCosts } from '@/posts/costs.ts'
import { loadEntries } from '@/posts/entries.ts'
import { readItems, rereadItem } from '@/posts/feedQuery.ts'
import type { Item } from '@/posts/item.ts'
import { comment_modifyTheModule } from '@/services/event/items.ts'
import { getTime } from '@/utils/dates.ts'

/**
 * Tests that open the same form twice append a parameter such as &again or &turn=second, because
 * setting a hash that is already there navigates nowhere.
 */
const compose = (entity: string, type: string, name: string) =>
  `views/communal/add-communal?${new URLSearchParams({ entity, type, name })}`

type Client = Pick<Awaited<ReturnType<typeof openClient>>, 'screen'>

/**
 * Each click on the button adds a line at the end, and the fields of all lines share their
 * placeholders, so last() picks the new line.
 */
async function addCost({ screen }: Client, name: string, amount: string) {
  await screen.getByRole('button', { name: '添加费用明细' }).click()
  await screen.getByPlaceholder('费用项目').last().fill(name)
  await screen.getByPlaceholder('金额', { exact: true }).last().fill(amount)
  await screen.getByPlaceholder('说明').last().fill('出差')
}

test('a cost line that is refused stops an application; the next tries go on from there', async () => {
  const { screen, shows, text, window } = await openClient(compose('Approval', '5', '费用申请'), { user: clerk })
  await screen.getByRole('textbox', { name: '事由' }).fill('展会差旅报销')
  // Chinese keyboards write amounts in their own way.
  for (const [name, amount] of [['住宿', '300'], ['车票', '80'], ['餐费', '８０。0']] as const) await addCost({ screen }, name, amount)
  // One cost goes, not two.
  await screen.getByRole('button', { name: '删除' }).first().dblClick()
  await shows('费用明细 2')
  const submit = screen.getByRole('button', { name: '提交', exact: true })
  // The server says no more than that the application is stored.
  await prepareReply({ path: '/gw/event/addActivityAndShare', reply: { data: null } })
  // The post itself is stored by then; this refuses the first cost line, so the next submit must
  // add what is missing and not a second post.
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd', reply: { error_code: 1, error_msg: '明细暂时不能保存' } })
  await submit.click()
  await shows('明细暂时不能保存')
  await screen.getByRole('main').last().getByRole('button', { name: '返回' }).click()
  await shows('留在此页再次提交即可完成')
  await screen.getByRole('button', { name: '取消' }).click()
  // The cost lines go through this time, and the entry in the history is stored too, but its
  // answer is dropped, so the client has to find out by itself.
  loseAnswer(window(), 'entityName=ApprovalHistory')
  await submit.click()
  await shows('创建数据成功')
  await expect.poll(() => window().location.hash).not.toContain('add-communal')

  window().location.hash = '#/views/communal/index?pageMarkup=Approval&pageMarkupName=审批'
  await shows('展会差旅报销')
  // Splitting at a text that occurs once gives two parts: one application in the list, despite two
  // submits.
  expect(text().split('展会差旅报销')).toHaveLength(2)
  await screen.getByRole('article').filter({ hasText: '展会差旅报销' }).getByText('费用申请').click()
  await shows('餐费')
  // The line of 300 was deleted; 80 and ８０。0, with its full-width signs, both come out as 80.00.
  expect(text().match(/80\.00/g)).toHaveLength(2)
  await shows('已提交')
  expect(text().match(/已提交/g)).toHaveLength(1)
})

test('an application that its author left unfinished, and typed again, has its costs once', async () => {
  const { screen, shows, window } = await openClient(compose('Approval', '5', '费用申请'), { user: clerk })
  const write = async () => {
    await screen.getByRole('textbox', { name: '事由' }).fill('展会差旅报销')
    await addCost({ screen }, '车票', '80')
    await screen.getByRole('button', { name: '提交', exact: true }).click()
  }
  // Requests take prepared replies in turn: the first, left without content, lets the cost line be
  // stored; the second refuses the history entry. The author thus leaves behind an application
  // with its costs and no history.
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd' })
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd', reply: { error_code: 1, error_msg: '系统繁忙' } })
  await write()
  await shows('系统繁忙')
  await screen.getByRole('main').last().getByRole('button', { name: '返回' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('button', { name: '知道了' }).click()
  window().location.hash = `#/${compose('Approval', '5', '费用申请')}&again`
  await write()
  await screen.getByRole('button', { name: '就用刚才那条' }).click()
  await shows('创建数据成功')
  const [item] = (await readItems('Approval', { condition: "content='展会差旅报销'" }))!
  // Taking up the earlier application must add the missing entry but not send the cost again.
  expect(await loadCosts(item!)).toHaveLength(1)
})

test('an application whose author goes back while it is saved has its costs and its history; they read what is left to do', async () => {
  const { screen, shows, text, window, leaveDuring } = await openClient('views/my/statistics', { user: clerk })
  await shows('统计')
  const path = '/gw/event/addActivityAndShare'
  const write = async (content: string) => {
    window().location.hash = `#/${compose('Approval', '5', '费用申请')}&text=${content}`
    await screen.getByRole('textbox', { name: '事由' }).fill(content)
    await addCost({ screen }, '车票', '80')
    await leaveDuring(path, () => screen.getByRole('button', { name: '提交', exact: true }).click())
  }
  const read: string[] = []
  // A message may come and go between two checks, so the text is recorded at each change of the
  // page and searched at the end.
  new MutationObserver(() => read.push(text())).observe(window().document.body, { childList: true, subtree: true, characterData: true })
  for (const [content, isLost] of [['展会差旅', false], ['展台搭建', true]] as const) {
    if (isLost) loseAnswer(window(), 'entityName=ExpenseItem')
    await write(content)
    await shows(`“${content}”创建数据成功`)
    const [item] = (await readItems('Approval', { condition: `content='${content}'` }))!
    // toMatchObject compares the lengths of arrays too, so this means exactly one cost line and
    // one history entry.
    expect([await loadCosts(item!), await loadEntries('history', item!.id)]).toMatchObject([[{ name: '车票' }], [{ content: '提交' }]])
  }
  expect(read.join()).not.toContain('网络连接失败')
  // The cost line is the first request on this path after the post, so it meets this refusal.
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd', reply: { error_code: 1, error_msg: '系统繁忙' } })
  await write('客户拜访')
  await shows('“客户拜访”已经保存。费用明细没有保存：系统繁忙')
})

test('an application that its author typed again while the first one was still being saved is submitted once', async () => {
  const { screen, shows, window, goBack } = await openClient('views/my/statistics', { user: clerk })
  await shows('统计')
  const write = async (turn: string) => {
    window().location.hash = `#/${compose('Approval', '1', '普通申请')}&turn=${turn}`
    await screen.getByRole('textbox', { name: '事由' }).fill('采购一台投影仪')
    await screen.getByRole('button', { name: '提交', exact: true }).click()
  }
  const history = '/gw/approval/ApprovalEntityAdd'
  // An application of type 1 gets no cost lines here, so the first request on this path is the
  // history entry. While its reply is held, the post is already stored but its saving is still
  // under way.
  await prepareReply({ path: history, held: true })
  loseAnswer(window(), '/gw/event/addActivityAndShare')
  await write('first')
  await isAsked(history)
  await goBack()
  await screen.getByRole('button', { name: '确认' }).click()
  await write('second')
  // Released after the second submit, so both are under way together.
  await releaseReply(history)
  await screen.getByRole('button', { name: '就用刚才那条' }).click()
  await shows('创建数据成功')
  const items = (await readItems('Approval', { condition: "content='采购一台投影仪'" }))!
  expect(items).toHaveLength(1)
  expect(await loadEntries('history', items[0]!.id)).toMatchObject([{ content: '提交' }])
})

test('an application that was refused before its author learnt that it had arrived waits again only if they say so', async () => {
  const { screen, shows, window } = await openClient(compose('Approval', '1', '普通申请'), { user: clerk })
  await screen.getByRole('textbox', { name: '事由' }).fill('采购一台打印机')
  const path = '/gw/event/addActivityAndShare'
  await prepareReply({ path, held: true })
  loseAnswer(window(), path)
  await screen.getByRole('button', { name: '提交', exact: true }).click()
  await isAsked(path)
  const stored = async () => (await readItems('Approval', { condition: "content='采购一台打印机'" })) as [Item]
  // Holding a reply delays the answer, not the work: the application is already stored and can be
  // found.
  const [{ id }] = await stored()
  const query = new URLSearchParams({ mobilePhone: manager, password, organizationId: '1001' })
  const { data: { loginToken } } = await (await fetch(`/appLogin/login?${query}`)).json() as { data: { loginToken: string } }
  // The manager refuses it with a login of their own while the author still waits; -1 stands for
  // refused and 0, further down, for waiting.
  await fetch(`/gw/event/updateActivityAndShare?${new URLSearchParams({ entityName: 'Approval', loginToken })}`, {
    method: 'POST', body: JSON.stringify({ approvalId: id, finished: '-1' }),
  })
  await releaseReply(path)
  await shows('审批人已拒绝此申请')
  expect(await stored()).toMatchObject([{ finished: '-1' }])
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('创建数据成功')
  expect(await stored()).toMatchObject([{ finished: '0' }])
})

test('an application whose cost lines do not come is not edited without them', async () => {
  const { screen, shows, window } = await openClient('views/communal/index?pageMarkup=Approval&pageMarkupName=审批', { user: clerk })
  await shows('上海出差费用报销')
  // The client has a window of its own, so the prototype to change is the one in that window, not
  // the one of the test.
  const { prototype } = (window() as Window & typeof globalThis).XMLHttpRequest
  const { open } = prototype
  prototype.open = function (method: string, url: string | URL) {
    // Requests for cost lines are sent to /gw/none, the path that the message then names; all
    // others keep their address.
    open.call(this, method, String(url).includes('entityName=ExpenseItem') ? '/gw/none' : url, true)
  }
  await screen.getByRole('article').filter({ hasText: '上海出差费用报销' }).getByText('费用申请').click()
  const edit = screen.getByRole('button', { name: '编辑', exact: true })
  await edit.click()
  await shows('/gw/none')
  prototype.open = open
  await edit.click()
  await shows('费用明细 2')
})

test('a follow-up stays to be done when its labels are chosen; one whose answer got lost is there once, as a colleague corrected it', async () => {
  const { screen, shows, text, window } = await openClient('views/communal/index?pageMarkup=Activity&pageMarkupName=跟进', { user: clerk })
  await screen.getByRole('button', { name: '待办', exact: true }).click()
  window().location.hash = `#/${compose('Activity', '1', '电话沟通')}`
  await prepareReply({ path: '/gw/entity/adv-queryZn', reply: { data: { data: [] } } })
  await screen.getByRole('button', { name: '关联客户' }).click()
  await shows('暂无相关数据')
  expect(text()).not.toContain('清除')
  await screen.getByRole('button', { name: '跟进进度' }).click()
  await screen.getByRole('button', { name: '方案报价' }).click()
  await screen.getByRole('main', { name: '电话沟通' }).getByRole('button', { name: '返回' }).click()
  await shows('返回后信息不保存')
  await screen.getByRole('button', { name: '取消' }).click()
  await screen.getByRole('textbox', { name: '事由' }).fill('下周回访设备运行情况')
  await screen.getByRole('switch', { name: '完成' }).click()
  turnToTomorrow(window())
  // The form reads when it would be sent.
  await shows(getTime(-1))
  await screen.getByRole('button', { name: '标签' }).click()
  await screen.getByRole('button', { name: '重要' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await expect.element(screen.getByRole('switch', { name: '完成' })).not.toBeChecked()

  const path = '/gw/event/addActivityAndShare'
  await prepareReply({ path, held: true })
  loseAnswer(window(), path)
  const submit = screen.getByRole('button', { name: '提交', exact: true })
  await submit.click()
  await isAsked(path)
  const [stored] = (await readItems('Activity', { condition: "content='下周回访设备运行情况'" }))!
  await pause(1000)
  // A colleague changes the stored post before its author's client hears of it, so the client then
  // finds one with another text and has to ask whether it is the same.
  await comment_modifyTheModule('Activity', [], [], [], '', { activityId: stored!.id, systemTypeCode: '1', content: '周五回访设备运行情况' })
  await releaseReply(path)
  await shows('周五回访')
  await screen.getByRole('button', { name: '是同一条' }).click()
  await shows('创建数据成功')
  await expect.poll(() => window().location.hash).not.toContain('add-communal')
  await shows('周五回访设备运行情况')
  // Both wordings share these characters, so a single occurrence rules out a second post with
  // either text.
  expect(text().split('回访设备运行情况')).toHaveLength(2)

  await screen.getByRole('article').filter({ hasText: '周五回访设备运行情况' }).getByText('电话沟通').click()
  await screen.getByRole('button', { name: '评论', exact: true }).click()
  await screen.getByRole('textbox', { name: '评论内容' }).fill('写错了地方')
  // The locator is looked up anew at each use, so here it finds the button of the comment.
  await submit.click()
  await shows('评论 1')
  await expect.poll(() => window().document.querySelector('.entry-row header')).toBeTruthy()
  window().document.querySelector<HTMLElement>('.entry-row header')!.click()
  // The entry is deleted although the answer is lost; the count of 0 must not depend on that
  // answer.
  loseAnswer(window(), '/gw/event/delActivityRelated')
  await screen.getByRole('button', { name: '删除', exact: true }).last().click()
  await shows('评论 0')
})

test('a post that was on its way when the client closed is there once; so is one that its author left and typed again', async () => {
  const { screen, shows, window, restart, goBack } = await openClient(compose('Fresh', '0', '分享'))
  const path = '/gw/fresh/CreateFreshEntity'
  const stored = (content: string) => readItems('Fresh', { condition: `content='${content}'` })
  const write = async (content: string) => {
    await screen.getByRole('textbox', { name: '内容描述' }).fill(content)
    await screen.getByRole('button', { name: '提交', exact: true }).click()
  }
  await prepareReply({ path, held: true })
  await write('周五下午盘点')
  await isAsked(path)
  // The client closes with its answer outstanding. After the restart it has to find out that the
  // post arrived, and report it instead of sending it again.
  await restart()
  await shows('“周五下午盘点”已经保存')
  await screen.getByRole('button', { name: '知道了' }).click()
  expect(await stored('周五下午盘点')).toHaveLength(1)

  const open = (times: number) => { window().location.hash = `#/${compose('Fresh', '0', '分享')}&times=${times}` }
  open(1)
  await prepareReply({ path, held: true })
  await write('仓库周六上班')
  await isAsked(path)
  await goBack()
  await shows('返回后会继续')
  await screen.getByRole('button', { name: '确认' }).click()
  open(2)
  await write('仓库周六上班')
  await releaseReply(path)
  await screen.getByRole('button', { name: '就用刚才那条' }).click()
  await shows('创建数据成功')
  expect(await stored('仓库周六上班')).toHaveLength(1)
})

test('a visit is written while the phone looks for its place, and saved with it; that there is none is said once', async () => {
  const { screen, shows, text, window, restart } = await openClient('views/my/statistics', { user: clerk })
  await shows('统计')
  let answer: ((isFound: boolean) => void) | undefined
  window().navigator.geolocation.getCurrentPosition = (found, fail) => {
    answer = isFound => isFound ? found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition) : fail!({} as GeolocationPositionError)
  }
  async function begin(content: string) {
    // Forget the function of the previous form, or the poll below would be content with it before
    // this form has asked.
    answer = undefined
    window().location.hash = `#/${compose('Activity', '2', '拜访')}&text=${content}`
    await screen.getByRole('textbox', { name: '事由' }).fill(content)
    await shows('定位中')
    await expect.poll(() => answer).toBeDefined()
  }
  const noPlace = '没有获取到当前位置'
  const submit = () => screen.getByRole('button', { name: '提交', exact: true }).click()
  // The loading toast marks a submit that waits for the place; the 定位中 on the form itself would
  // not prove that.
  const isAwaited = () => expect.poll(() => window().document.querySelector('.van-toast--loading')?.textContent).toBe('定位中')
  const isLeft = () => expect.poll(() => window().location.hash).not.toContain('add-communal')

  await begin('')
  // An untouched form, once located, can be left without a question: a place alone is nothing to
  // lose.
  answer!(true)
  await expect.poll(text).not.toContain('定位中')
  await screen.getByRole('main', { name: '拜访' }).getByRole('button', { name: '返回' }).click()
  await isLeft()

  for (const [content, isFound] of [['看样机', true], ['谈合同', false]] as const) {
    await begin(content)
    await submit()
    await isAwaited()
    answer!(isFound)
    await shows('创建数据成功')
    // The failure is told exactly when no place was found, and the visit is stored either way.
    expect(text().includes(noPlace)).toBe(!isFound)
    const [item] = (await readItems('Activity', { condition: `content='${content}'` }))!
    expect(!!item!.place).toBe(isFound)
    await isLeft()
  }

  await begin('送资料')
  answer!(false)
  await shows(noPlace)
  await submit()
  await shows('创建数据成功')
  // It was already told before the submit, so saving must not repeat it.
  expect(text()).not.toContain(noPlace)
  await isLeft()

  // Whoever ticks it off is there.
  const [planned] = (await readItems('Activity', { condition: "content='送资料'" }))!
  answer = undefined
  window().location.hash = `#/views/communal/communal-content?entity=Activity&id=${planned!.id}`
  await screen.getByRole('button', { name: '更多' }).click()
  await screen.getByRole('button', { name: '编辑' }).click()
  // A visit stored without a place is located again when it is edited; submitting waits for that
  // answer as it does for a new visit.
  await expect.poll(() => answer).toBeDefined()
  await submit()
  await isAwaited()
  answer!(true)
  await shows('更新数据成功')
  expect((await rereadItem('Activity', planned!.id))![0]!.place).toBeTruthy()
  await isLeft()

  await begin('装样机')
  await submit()
  await isAwaited()
  await restart()
  // The submit was still waiting for the place, so nothing had been sent; unlike the post above,
  // this one is reported as not saved.
  await shows('“装样机”没有保存')
})
