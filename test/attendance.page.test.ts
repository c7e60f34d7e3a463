/*
 * Plays a clerk who punches in and out, with slow, failing and lost answers from the server and
 * positions that the tests make up. Before each test a new client is opened on the punch page and
 * left in the shared variable client, which the helpers read when they are called. Most tests hold
 * a reply back, change something meanwhile, release the reply and then read which punch the page
 * made of it. The recurring proof is that 下班打卡时间, the time of the punch that ends work, is absent:
 * a repeated or late tap must not end work that has just begun. The last tests turn to the
 * calendar and to requests for a forgotten punch.
 */
import { beforeEach, expect, test } from 'vitest'
import { chooseFiles, clerk, isAsked, openClient, prepareReply, releaseReply } from './client.ts'
import { getAttendanceScheduleList, req_advApprovalAppeal, req_attendance, req_cs_attendance } from '@/services/attendance.ts'
import { getTime } from '@/utils/dates.ts'

/**
 * Several kinds of request share this address: tests prepare checks of a place under it as well as
 * the list of a day. What a prepared reply stands for therefore depends on when it is prepared.
 */
const path = '/gw/attendance/attendance'

let client: Awaited<ReturnType<typeof openClient>>
beforeEach(async () => {
  client = await openClient('views/attendance/attendance', { user: clerk })
  // Once the page says that it is within range, its first check of the place is over, so that
  // check cannot use up a reply which a test prepares on the same address.
  await client.shows('已进入打卡范围')
})

/** As satellites measure; an empty place is one that the phone does not know. */
function moveTo(place?: { latitude: number; longitude: number }) {
  // It answers at once, within the call. The replacement sits on the navigator of the window that
  // is open now, so a client that loads a new window needs it again.
  client.window().navigator.geolocation.getCurrentPosition = (found, fail) =>
    place ? found({ coords: place } as GeolocationPosition) : fail!({} as GeolocationPositionError)
}

test('a punch needs a checked position, and stands in the list; the next one cannot follow at once', async () => {
  const { screen, shows, text } = client
  // Three taps, three outcomes: a broken check reads 获取定位失败, a refusal by the server shows its own
  // reason together with 打卡失败, and the third tap meets no prepared reply and goes through.
  await prepareReply({ path, status: 500 })
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await shows('获取定位失败')
  await prepareReply({ path, reply: { data: { error_code: 1, error: '今天休息' } } })
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await shows('今天休息')
  await shows('打卡失败')
  expect(text()).toContain('暂无打卡数据')

  await screen.getByRole('button', { name: '上班打卡' }).click()
  await shows('上班打卡时间')
  await screen.getByRole('button', { name: '下班打卡' }).click()
  // The button offers the end of work right after the first punch, so a double tap would end the
  // day at once. The pause of 15 seconds stops that.
  await shows('15秒内不能再次打卡哦')
})

/** The middle of the fence, as satellites measure. */
const atWork = { latitude: 30.276404, longitude: 120.150362 }

/** For the next check of a place. */
const workUntil = (endWork: string) =>
  prepareReply({ path, reply: { data: { attendanceSchedule: '1', error_code: 0, startWork: '00:00', endWork } } })

test('a tap counts as soon as the kind of punch is known, and waits for the place that is being looked for', async () => {
  const { screen, shows, text, window } = client
  window().location.hash = '#/views/my/my'
  await shows('退出登录')
  const searches: PositionCallback[] = []
  // The callbacks are collected and none is called, so the search for the place stays open until
  // the test ends it.
  window().navigator.geolocation.getCurrentPosition = found => { searches.push(found) }
  await prepareReply({ path, times: 2, held: true })
  window().location.hash = '#/views/attendance/attendance'
  await expect.element(screen.getByRole('button', { name: '请稍候' })).toBeDisabled()
  await releaseReply(path)
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await expect.element(screen.getByRole('button', { name: '请稍候' })).toBeDisabled()
  // The tap joined the search that was already running. A second entry here would mean that it had
  // started one of its own.
  expect(searches).toHaveLength(1)
  // Until then, the page keeps nobody: they may also be unsure, come back and tap again.
  await screen.getByRole('button', { name: '补卡申请' }).click()
  await shows('补卡时间')
  window().location.hash = '#/views/attendance/attendance'
  await screen.getByRole('button', { name: '上班打卡' }).click()
  // Each collected search is answered, also one that a page started before it was left. Both taps
  // on 上班打卡 could now become punches, and the second would end the work; the last lines prove that
  // one punch came of them.
  for (const found of searches) found({ coords: atWork } as GeolocationPosition)
  await shows('上班打卡时间')
  await expect.element(screen.getByRole('button', { name: '下班打卡' })).toBeEnabled()
  expect(text()).not.toContain('下班打卡时间')
})

/** On another phone. */
async function beginWork() {
  // These calls go from the test straight to the server, past the client's page. The page learns
  // of the punch when it next reads the status.
  const { data: { attendanceSchedule, attendancelat, attendancelng } } = await req_cs_attendance('', '', 0)
  await req_attendance(attendanceSchedule, 0, '公司', `${attendancelat},${attendancelng}`, '', '', '', '')
}

test('a tap that waits for its place does not end the work that was begun on another phone meanwhile', async () => {
  const { screen, shows, text, window } = client
  // While the address of the place is held back, the tap below is accepted but cannot become a
  // punch yet.
  await prepareReply({ path: '/place/address', held: true })
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await beginWork()
  // The page takes this event as a return to the foreground and reads the status again, which
  // brings up the punch from the other phone.
  window().document.dispatchEvent(new Event('visibilitychange'))
  await shows('上班打卡时间')
  // With the end of work at 00:00, the punch now due would not count as leaving early. So nothing
  // but the changed kind of punch is left to stop the waiting tap, and that is what the test is
  // after.
  await workUntil('00:00')
  await releaseReply('/place/address')
  await shows('没有打卡')
  await expect.element(screen.getByRole('button', { name: '下班打卡' })).toBeEnabled()
  expect(text()).not.toContain('下班打卡时间')
})

test.each([
  ['goes through', async () => {}, '打卡成功'],
  ['does not end the work that was begun on another phone', beginWork, '打卡状态有变化，没有打卡'],
])('a punch that does not hear meanwhile whether it is still the next one asks again, and %s', async (_outcome, change, words) => {
  const { screen, shows, text, window } = client
  await prepareReply({ path: '/place/address', held: true })
  await screen.getByRole('button', { name: '上班打卡' }).click()
  // The status request reaches the server but its answer is lost, so the page is left not knowing
  // which punch comes next. The tap is still waiting for its address.
  const reconnect = loseAnswers('getStatus')
  window().document.dispatchEvent(new Event('visibilitychange'))
  await shows('网络连接失败')
  reconnect()
  // The change comes after the connection is back, and no event tells the page about it. It has to
  // ask by itself before it sends the punch: with no change the punch goes through, with beginWork
  // it is dropped.
  await change()
  await releaseReply('/place/address')
  await shows(words)
  await expect.element(screen.getByRole('button', { name: '下班打卡' })).toBeEnabled()
  expect(text()).not.toContain('下班打卡时间')
})

test('nobody leaves early who could not read that', async () => {
  const { screen, shows, text, restart } = client
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await shows('上班打卡时间')
  await prepareReply({ path: '/place/address', held: true })
  await restart()
  await shows('上班打卡时间')
  await expect.element(screen.getByRole('button', { name: '请稍候' })).toBeDisabled()
  // The order of the two replies matters. The check that was held up learns that work ends at
  // 00:00, so the button reads 下班打卡 and the user taps that. The check made for the tap learns
  // 24:00, which turns the same punch into an early leave, 早退. The page must not send it under the
  // old words, but shows the new ones first.
  await workUntil('00:00')
  await releaseReply('/place/address')
  await workUntil('24:00')
  await screen.getByRole('button', { name: '下班打卡' }).click()
  await shows('没有打卡')
  await expect.element(screen.getByRole('button', { name: '早退' })).toBeEnabled()
  expect(text()).not.toContain('下班打卡时间')
})

test('whoever is unsure whether a punch counted, and punches again from a new page, does not end the work that has just begun', async () => {
  const { screen, shows, text, window } = client
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '上班打卡' }).click()
  // The punch has to be on its way before the page is left; otherwise there would be nothing
  // unsaved for the logout to warn about.
  await isAsked(path)
  window().location.hash = '#/views/my/my'
  await screen.getByText('退出登录').click()
  await shows('内容正在提交，现在注销可能来不及保存')
  await screen.getByRole('button', { name: '取消' }).click()
  await prepareReply({ path: '/place/address', held: true })
  window().location.hash = '#/views/attendance/attendance'
  await shows('正在定位')
  // The new page finishes looking for its place while the punch of the old one is still
  // unanswered.
  await releaseReply('/place/address')
  await expect.poll(text).not.toContain('正在定位')
  await new Promise(resolve => setTimeout(resolve, 200))
  // A button that is disabled takes no notice.
  window().document.querySelector<HTMLElement>('.punch-tab__button')!.click()
  // The waits leave time for a wrongly accepted tap to go out as a second punch before the first
  // is answered. Without them the test could pass merely by being quick.
  await new Promise(resolve => setTimeout(resolve, 800))
  await releaseReply(path)
  await shows('上班打卡时间')
  await screen.getByRole('button', { name: '下班打卡' }).click()
  await shows('15秒内不能再次打卡哦')
  expect(text()).not.toContain('下班打卡时间')
})

/** What is sent arrives, its answer does not. */
function loseAnswers(...actions: string[]) {
  // The prototype is taken from the client's window, since a window has its own XMLHttpRequest and
  // the test's own would change nothing there.
  const { prototype } = (client.window() as Window & typeof globalThis).XMLHttpRequest
  const { open } = prototype
  prototype.open = function (method: string, url: string | URL) {
    open.call(this, method, url, true)
    // The real request is made with fetch, as a plain GET without headers or body, so this suits
    // actions whose URL carries everything. The error is reported once the server has answered,
    // which means that it has already acted by then. Matching is by the start of the name:
    // "attendance" would also catch an action with a longer name that begins like that.
    if (actions.some(action => String(url).includes(`action=${action}`))) this.send = () => void fetch(url).then(() => this.onerror!(new ProgressEvent('error')))
  }
  // Putting open back affects later requests. One that was opened before keeps its replaced send,
  // because that was set on the request itself.
  return () => { prototype.open = open }
}

test('a punch whose answer got lost counts when the server has it', async () => {
  const { screen, shows } = client
  // Just the punch is affected; status requests still get through, so the page can find out from
  // the server that it was taken.
  loseAnswers('attendance')
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await shows('打卡成功')
  await expect.element(screen.getByRole('button', { name: '下班打卡' })).toBeVisible()
  await shows('上班打卡时间')
})

test('a punch that proves only later to be taken is not followed by the next one at once', async () => {
  const { screen, shows } = client
  // Now the status is lost as well, so the page has no way to confirm the punch and must call it
  // failed, although the server has it.
  const reconnect = loseAnswers('attendance', 'getStatus')
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await shows('打卡失败')
  reconnect()
  await screen.getByRole('button', { name: '重新加载' }).click()
  // After the reload the page knows of the punch and offers the next one. The 15 seconds must hold
  // here too, although the page had reported a failure: the user is likely to tap again at once.
  await screen.getByRole('button', { name: '下班打卡' }).click()
  await shows('15秒内不能再次打卡哦')
})

test('from an unknown place, a punch takes a remark and a photo', async () => {
  const { screen, shows, text } = client
  moveTo()
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('请输入备注')
  // No file is given, as when somebody leaves the camera without a picture.
  chooseFiles(client.window())
  await screen.getByLabelText('备注').fill('拜访客户')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('外勤打卡必须上传图片')
  expect(text()).toContain('暂无打卡数据')

  chooseFiles(client.window(), '现场.png')
  await screen.getByRole('button', { name: '上班打卡' }).click()
  // The remark is not typed again: it outlives the failed attempt, and the form can be sent with
  // the photo alone added.
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('上班打卡时间')
  await expect.element(screen.getByRole('button', { name: '上班打卡的照片' })).toBeVisible()
})

/** Punches out of range, and opens another page before the server has said so. */
async function punchAndLeave(page: string, words: string) {
  await client.shows('暂无打卡数据')
  moveTo()
  // The check is held so that the page is gone by the time the server says that the place is out
  // of range. Normally that answer would open the form for remark and photo.
  await prepareReply({ path, held: true })
  await client.screen.getByRole('button', { name: '上班打卡' }).click()
  await isAsked(path)
  client.window().location.hash = page
  await client.shows(words)
  await releaseReply(path)
}

test.each([
  ['covered', '#/views/my/about', '隐私', () => client.goBack()],
  ['closed', '#/views/my/my', '退出登录', () => { client.window().location.hash = '#/views/attendance/attendance' }],
])(
  'whoever has %s the page reads that they did not punch, and no form opens later', async (_what, page, words, comeBack) => {
    await punchAndLeave(page, words)
    await client.shows('不在打卡范围内，没有打卡')
    await client.screen.getByRole('button', { name: '确认' }).click()
    await client.hasLeftPanels()
    await comeBack()
    await client.shows('今日打卡')
    // The absence of a form cannot be waited for, so it gets 300 milliseconds to appear. If it
    // did, it would take the place of 今日打卡, which is looked for afterwards.
    await new Promise(resolve => setTimeout(resolve, 300))
    expect(client.text()).toContain('今日打卡')
  },
)

test('a camera that was closed without a word holds up no other punch, and its photo counts for none', async () => {
  const { screen, shows, text, window } = client
  const { HTMLInputElement } = window() as Window & typeof globalThis
  // A file input whose click does nothing, neither change nor cancel, stands for a camera that
  // closes without reporting back. The first submission is left waiting for good.
  HTMLInputElement.prototype.click = () => {}
  moveTo()
  await screen.getByRole('button', { name: '上班打卡' }).click()
  await screen.getByLabelText('备注').fill('拜访客户')
  await screen.getByRole('button', { name: '提交' }).click()
  await expect.poll(() => window().document.querySelector('input[type=file]')).not.toBeNull()
  // This input belongs to the first attempt and is kept, so that it can deliver its photo after a
  // second attempt has begun.
  const slow = window().document.querySelector<HTMLInputElement>('input[type=file]')!

  await screen.getByRole('button', { name: '上班打卡' }).click()
  await expect.element(screen.getByLabelText('备注')).toHaveValue('拜访客户')
  chooseFiles(window(), '旧.png')
  // The old input now gets 旧.png while the new form is open. That must not complete the first
  // punch: together with the second it would make two, and the later one would end the work.
  slow.click()
  chooseFiles(window(), '现场.png')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('上班打卡时间')
  await screen.getByRole('button', { name: '下班打卡' }).click()
  await shows('15秒内不能再次打卡哦')
  expect(text()).not.toContain('下班打卡时间')
})

test('a punch that was granted stands in its day when that is chosen again', async () => {
  const { screen, shows, text, window } = client
  const day = getTime(1)
  window().location.hash = `#/views/attendance/calendar?day=${day}`
  await shows('未打卡')
  await shows('缺卡')
  const [startWorkTime, endWorkTime] = [`${day} 08:55`, `${day} 18:05`]
  const granted = { startWorkTime, endWorkTime, workOnPosition: '科技园', workOffPosition: '科技园', workOnPhotoPath: '', workOffPhotoPath: '' }
  // Two answers are needed, one for the other day and one for the return. 18:05 appearing on the
  // other day shows that the first was used; the second is what must replace the 未打卡 remembered
  // for the chosen day.
  await prepareReply({ path, times: 2, reply: { data: { attendanceList: [granted] } } })
  const choose = (date: number) => screen.getByRole('button', { name: `月${date}日 ` }).click()
  // The characters from position 8 on are the day of the month, so "07" becomes 7. The detour goes
  // to the 1st, or to the 2nd if the 1st is the chosen day, as both exist in any month.
  const chosen = Number(day.slice(8))
  await choose(chosen === 1 ? 2 : 1)
  await shows('18:05')
  await choose(chosen)
  await expect.poll(text).not.toContain('未打卡')
})

test('a request for a punch counts as soon as the server says yes, also where nobody can read it', async () => {
  const { screen, shows, window } = client
  window().location.hash = '#/views/attendance/cardReplacementApproval'
  await screen.getByText('补卡时间').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByPlaceholder('请输入').fill('忘记打卡了')
  // Reading the list of requests fails throughout. The form must go by the answer to its own
  // submission and not by finding the request in that list.
  await prepareReply({ path: '/gw/event/GetQueryListView', times: 99, status: 502 })
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('申述成功')
})

test('a request for a punch that did not arrive is sent again, also where an older one reads the same', async () => {
  const { screen, shows, window } = client
  const asked = async () => (await req_advApprovalAppeal([], 'mendCardTime,reason', 1)).data!.data
  // The list of pairs is flattened and its first two values are taken: time and reason of the
  // first request that exists. Typing both into the form again gives a request that cannot be told
  // from it by its content.
  const [mendCardTime, reason] = (await asked()).flatMap(appeal => [String(appeal.mendCardTime), String(appeal.reason)]) as [string, string]
  const [day = '', endWork] = mendCardTime.split(' ')
  // The real schedule of that day is kept and just its end replaced, so the time that the form
  // proposes equals the one in the older request.
  const [schedule] = (await getAttendanceScheduleList(day)).data!
  // The form proposes the end of work.
  await prepareReply({ path: '/gw/attendance/getAttendanceScheduleList', times: 2, reply: { data: [{ ...schedule, endWork }] } })
  window().location.hash = `#/views/attendance/cardReplacementApproval?day=${day}`
  await shows(schedule!.name)
  await screen.getByText('补卡时间').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await shows(mendCardTime)
  await screen.getByPlaceholder('请输入').fill(reason)
  await prepareReply({ path: '/gw/attendance/saveAttendanceAppeal', status: 500 })
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('没有保存，请再次提交')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('申述成功')
  // One from before and one from now. If the older one were taken for proof that the failed
  // attempt had arrived, there would still be one; if both attempts were stored, three.
  expect(await asked()).toHaveLength(2)
})
