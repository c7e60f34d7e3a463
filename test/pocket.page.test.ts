/*
 * Simulates a phone that loses its network while its screen is off, and checks what its user reads
 * on looking again. weakenNetwork replaces the send of the client's requests, so that each waits
 * in a list until loseInPocket lets it fail. A prepare step brings a page to the point before the
 * last tap and returns that tap, so the network is weakened in between. Losses of something the
 * user sent have to be told; those of mere reading have to stay silent.
 */
import { expect, test } from 'vitest'
import { chooseFiles, clerk, isAsked, manager, openClient, prepareReply, releaseReply } from './client.ts'
import { pause } from '@/platform/index.ts'
import { readItems } from '@/posts/feedQuery.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'

type Client = Awaited<ReturnType<typeof openClient>>

/** From now on, calls are on their way until they get lost in a pocket, together with those that follow from that. */
function weakenNetwork(phone: Window) {
  // The client has its own window with its own XMLHttpRequest; changing that one leaves the
  // requests of the test itself alone.
  const { prototype } = (phone as Window & typeof globalThis).XMLHttpRequest
  const { send } = prototype
  const running: (() => void)[] = []
  // Nothing goes out any more. The request is kept as a function that reports a network error to
  // it later, which needs this and hence no arrow function.
  prototype.send = function () { running.push(() => this.onerror!(new ProgressEvent('error'))) }
  const look = (isSeen: boolean) => {
    // Configurable, because look defines the same property again on the next change.
    Object.defineProperty(phone.document, 'hidden', { value: !isSeen, configurable: true })
    phone.document.dispatchEvent(new Event('visibilitychange'))
  }
  const reconnect = () => { prototype.send = send }
  return {
    look,
    reconnect,
    isUsed: () => expect.poll(() => running.length).toBeGreaterThan(0),
    async loseInPocket() {
      look(false)
      // splice empties the list before the requests fail, so whatever they cause belongs to the
      // next round. If a lost save leads to a question about it 700 ms later, that question is
      // lost too; the loop ends after a pause in which nothing new was sent. The network returns
      // before the screen does, so what is read on looking again arrives.
      for (; running.length; await pause(700)) for (const fail of running.splice(0)) fail()
      reconnect()
      look(true)
    },
  }
}

/**
 * Takes the first row of the first page, or the first one there whose field has the value. Without
 * such a row it throws, so the sample data must hold one.
 */
const newest = async (entity: string, field: string, value?: string) =>
  (await req_advReferenceList(entity, field, 1, [])).data.data.find(row => !value || row[field] === value)!.id

const button = ({ screen }: Client, name: string) => screen.getByRole('button', { name, exact: true })

/**
 * The saving is returned and not done, so that the caller decides what happens to the network
 * before it.
 */
async function editProduct(client: Client) {
  client.window().location.hash = `#/views/universal/detail/universal-control?entity=Product&name=产品&entityId=${await newest('Product', 'productName')}`
  await client.screen.getByLabelText('规格型号').fill('A')
  return () => button(client, '保存').click()
}

test.each<[string, string, (client: Client) => Promise<() => Promise<unknown>>]>([
  ['an edit', manager, editProduct],
  ['an approval', manager, async client => {
    const id = await newest('SalesOrder', 'auditState', '审核提交')
    client.window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&name=销售订单&entityId=${id}`
    await button(client, '同意').click()
    return () => client.screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  }],
  ['a field punch', clerk, async client => {
    // The position fails at once, so the punch does not depend on the place or the permission of
    // the browser that runs the test.
    client.window().navigator.geolocation.getCurrentPosition = (_, fail) => fail!({} as GeolocationPositionError)
    chooseFiles(client.window(), '现场.png')
    client.window().location.hash = '#/views/attendance/attendance'
    await client.screen.getByRole('button', { name: '上班打卡' }).click()
    await client.screen.getByLabelText('备注').fill('拜访客户')
    return () => button(client, '提交').click()
  }],
  ['a finished to-do', manager, async client => {
    const [item] = (await readItems('Task', { condition: "systemTypeCode='4' and finished='0'" }))!
    client.window().location.hash = `#/views/communal/communal-content?entity=Task&id=${item!.id}`
    await client.screen.getByRole('button', { name: '待办于' }).click()
    return () => button(client, '确认').click()
  }],
  ['a step of one tap', manager, async client => {
    const id = await newest('SalesOrder', 'c__dingdanzhuangtai', '已发货')
    client.window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&name=销售订单&entityId=${id}`
    const step = client.screen.getByRole('button', { name: /签收$/ })
    // The button must be there before the network is weakened, since the page could not finish
    // loading afterwards.
    await expect.element(step).toBeVisible()
    return () => step.click()
  }],
  ['a new folder', manager, async client => {
    client.window().location.hash = '#/views/file/file'
    await button(client, '新建文件夹').click()
    await client.screen.getByPlaceholder('请输入文件夹名称').fill('合同')
    return () => client.screen.getByRole('dialog').getByRole('button', { name: '创建' }).click()
  }],
  ['a like', clerk, async client => {
    client.window().location.hash = '#/views/communal/index?pageMarkup=Fresh&pageMarkupName=动态'
    const like = client.screen.getByRole('button', { name: '点赞' }).first()
    await expect.element(like).toBeVisible()
    return () => like.click()
  }],
])('%s that gets lost while the phone is in a pocket is told when its user looks again', async (_what, user, prepare) => {
  const client = await openClient('views/home/index', { user })
  await client.shows('应用')
  // The order matters: prepare needs a working network, the tap a weakened one, and isUsed makes
  // sure that the request is under way before the phone goes into the pocket.
  const send = await prepare(client)
  const network = weakenNetwork(client.window())
  await send()
  await network.isUsed()
  await network.loseInPocket()
  await client.shows('网络连接失败')
})

test('whoever looks again reads that a decision did not arrive, although the phone could not ask for it in the pocket', async () => {
  const client = await openClient('views/home/index')
  await client.shows('应用')
  const id = await newest('SalesOrder', 'auditState', '审核提交')
  client.window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&name=销售订单&entityId=${id}`
  await button(client, '同意').click()
  const path = '/gw/auditFlow/doAudit'
  await prepareReply({ path, held: true, status: 502 })
  await client.screen.getByRole('dialog').getByRole('button', { name: '审批' }).click()
  await isAsked(path)
  // The decision has left by now and keeps its real request, so its 502 still arrives. Caught is
  // what the app asks next to learn what became of it; losing that as well must not hide the
  // outcome.
  const network = weakenNetwork(client.window())
  network.look(false)
  await releaseReply(path)
  await network.isUsed()
  await network.loseInPocket()
  await client.shows('同意没有生效')
})

test('what was only read when the network failed in a pocket is not told, also while something is being saved', async () => {
  const client = await openClient('views/home/index')
  await client.shows('应用')
  const network = weakenNetwork(client.window())
  // Home reads anew.
  network.look(true)
  await network.isUsed()
  // New requests go out again, while the reads that were caught before stay in the list and fail
  // later, in the middle of the saving.
  network.reconnect()
  const save = await editProduct(client)
  const path = '/gw/customentity/update'
  await prepareReply({ path, held: true })
  await save()
  await isAsked(path)
  await network.loseInPocket()
  const toasts = () => [...client.window().document.querySelectorAll<HTMLElement>('.van-toast')].map(({ innerText }) => innerText).join()
  // Time for a message to appear; without the pause, its absence would prove nothing.
  await pause(700)
  expect(toasts()).not.toContain('网络连接失败')
  await releaseReply(path)
  await expect.poll(toasts).toContain('更新数据成功')
})
