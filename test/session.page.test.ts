/*
 * Runs the app inside the test page and checks what becomes of a session when answers are refused,
 * held back or lost. The app is mounted once for all tests, so beforeEach has to put the session
 * and the page back. signIn ends by clearing the resource timings, and callsOf then counts the
 * requests completed since. A test usually signs in, prepares replies, starts calls and releases
 * what it held, then compares results, request counts, the current page and the stored sign-in
 * data.
 */
import { createPinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp } from 'vue'
import { isAsked, loseAnswer, manager, password, prepareReply, releaseReply, startAfresh } from './client.ts'
import { connectAccount } from '@/account.ts'
import App from '@/App.vue'
import BaseNotice from '@/components/base/BaseNotice.vue'
import { get } from '@/core/request/service.ts'
import { routes } from '@/core/routes.ts'
import { arriveAtSignIn, leaveSession, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { currentPage, modal, notice, pause, reLaunch, startPages, toast } from '@/platform/index.ts'
import { req_mobileAppLogin } from '@/services/signIn.ts'
import { finishSignIn } from '@/store/modules/login/finishSignIn.ts'
import { useMy } from '@/store/modules/my/index.ts'

const home = 'views/testindex/index'
const points = '/gw/user/GetUserGoldValue'
const signInPage = 'views/login/login'

connectAccount()
startPages(routes, { home: () => home })
createApp(App).use(createPinia()).mount(document.body.appendChild(document.createElement('div')))

/**
 * The browser enters a request here once it has finished, so one that is still held back does not
 * count yet.
 */
const callsOf = (path: string) => performance.getEntriesByType('resource').filter(({ name }) => name.includes(path)).length

async function signIn({ memory = true, mode = 'password' as 'password' | 'message', company = '1001' } = {}) {
  const account = { username: manager, userpass: password, memory, organization_id: company }
  const { data } = await req_mobileAppLogin(account.username, account.userpass, company)
  // Only a sign-in by password hands over the account for remembering; with a message there is no
  // password to keep.
  finishSignIn(data!, { mode, silent: true, remember: mode === 'password' ? account : undefined })
  // Drops the requests of the sign-in itself, so that counts in the tests start at zero.
  performance.clearResourceTimings()
}

beforeEach(async () => {
  await startAfresh()
  arriveAtSignIn()
  reLaunch({ path: home })
})

const renewal = '/appLogin/login'
/**
 * Five refusals, one for each of the five calls that the table below starts at once. Tests spread
 * this object and override the number, the status or the reply.
 */
const expired = { path: points, times: 5, reply: { error_code: '-400', error_msg: '登录已过期' } }
const stranger = { userId: '027-100102', oid: '1001', loginToken: 'x' }

/**
 * Whatever a case leaves out stands for the quiet outcome: the calls succeed, nothing is renewed,
 * and the user stays signed in on the home page.
 */
interface Case {
  user?: Parameters<typeof signIn>[0]
  /** The user's token is still good. */
  isValid?: boolean
  replies?: Parameters<typeof prepareReply>[0][]
  /** What five calls at once come to. */
  reason?: 'refused' | 'http'
  renewals?: number
  leaves?: boolean
  /**
   * The remembered sign-in data is gone afterwards.
   */
  forgets?: boolean
  /**
   * Takes precedence over the page that would follow from leaves.
   */
  opens?: string
  /** What the sign-in page tells the user. */
  says?: string
}

/**
 * Cases with isValid get their refusals from prepared replies, the others by letting the token
 * expire, except where replies add to that. Where a renewal does not help, ten refusals are
 * needed: five for the calls and five for their repetition with the new token.
 */
const cases: Record<string, Case> = {
  'an expired token is renewed once': { renewals: 1 },
  'an expired token is renewed, whatever the HTTP status': {
    isValid: true, replies: [{ ...expired, status: 500 }, { path: renewal, held: true }], renewals: 1,
  },
  'without a password the token renews itself': { user: { mode: 'message' }, renewals: 1 },
  'a renewal that does not help is not tried again': { replies: [{ ...expired, times: 10 }], renewals: 1, reason: 'refused' },
  'nobody can renew without a remembered password': { user: { memory: false }, reason: 'refused', leaves: true, says: '登录已过期' },
  'a refused password is forgotten': {
    replies: [{ path: renewal, held: true, reply: { error_code: 1, error_msg: '账号或密码错误' } }],
    renewals: 1, reason: 'refused', leaves: true, forgets: true, says: '账号或密码错误',
  },
  'a renewal that gets no answer changes nothing': {
    replies: [{ path: renewal, status: 502, held: true }],
    renewals: 1, reason: 'http',
  },
  'a renewal never turns into another user': {
    replies: [{ path: renewal, held: true, reply: { data: stranger } }],
    renewals: 1, reason: 'refused', leaves: true,
  },
  'a call refused for its signature ends the session': {
    isValid: true,
    replies: [{ ...expired, reply: { error_code: 401, error_msg: 'invalid appid' } }],
    reason: 'refused', leaves: true,
  },
  'any other refusal leaves the session alone': {
    isValid: true,
    replies: [{ ...expired, reply: { error_code: 401, error_msg: '没有权限' } }],
    reason: 'refused',
  },
  'a missing right has a page of its own': {
    isValid: true,
    replies: [{ ...expired, reply: { error_code: '-403', error_msg: '没有权限' } }],
    reason: 'refused', opens: 'views/error/permission',
  },
}

test.each(Object.entries(cases))('%s', async (
  _name, { user, isValid, replies = [], reason, renewals = 0, leaves = false, forgets = false, opens, says },
) => {
  await signIn(user)
  // Prepared after signing in, so that the replies meet the calls of the case.
  for (const reply of replies) await prepareReply(reply)
  // From now on, the home page may ask for a new token, too.
  if (!isValid) await fetch('/sample/expire', { method: 'POST' })
  const calls = Promise.all(Array.from({ length: 5 }, () => get(points)))
  // It does not stand there for long.
  const told = says && vi.waitUntil(() => document.body.innerText.includes(says), { timeout: 30_000 })
  // Those that are to be renewed wait for it together.
  await expect.poll(() => callsOf(points)).toBeGreaterThanOrEqual(5)
  // Called for every case, also for those that hold no renewal.
  await releaseReply(renewal)
  const results = await calls
  // A call that succeeds has no reason, so a case without one expects five times undefined.
  expect(results.map(result => result.reason)).toEqual(Array(5).fill(reason))
  // One renewal has to serve all five calls; five would mean that each call renewed for itself.
  expect(callsOf(renewal)).toBe(renewals)
  expect(currentPage.value?.route.path).toBe(opens ?? (leaves ? signInPage : home))
  expect(!!signedInUser()).toBe(!leaves)
  // Compared with false itself, because a user whose password was never remembered must not count
  // as one whose password was forgotten.
  expect(storage.get('cache_loginParams') === false).toBe(forgets)
  await told
})

test('a call that was under way during a renewal is repeated with the new token', async () => {
  await signIn()
  // One refusal comes at once and starts the renewal. The second is held and arrives when the
  // token has already been replaced.
  await prepareReply({ ...expired, times: 1 })
  await prepareReply({ ...expired, times: 1, held: true })
  const calls = [get(points), get(points)]
  // Whichever call settles first must have succeeded, which means that the renewal is over before
  // the other refusal is released.
  expect(await Promise.race(calls)).toMatchObject({ success: true })
  await releaseReply(points)
  for (const call of calls) expect(await call).toMatchObject({ success: true })
  // The late refusal concerned the old token, so it leads to a repetition and not to a second
  // renewal.
  expect(callsOf(renewal)).toBe(1)
})

test('a new token that is refused at once is not renewed again, however often pages ask', async () => {
  await signIn()
  // The first call uses up two refusals, its own and that of the repetition. The later calls are
  // refused as well but must not renew again.
  await prepareReply({ ...expired, times: 10 })
  for (let call = 0; call < 3; call++) expect(await get(points)).toMatchObject({ reason: 'refused' })
  expect(callsOf(renewal)).toBe(1)
  expect(signedInUser()).toBeDefined()
})

test.each([
  ['keeps the user signed in', undefined],
  ['keeps the new password', { error_code: 1, error_msg: '账号或密码错误' }],
])('a company switch during a renewal %s, and nothing of the old company is sent to the new one', async (_name, reply) => {
  await signIn()
  await prepareReply({ ...expired, times: 1 })
  // An undefined reply leaves the renewal its normal answer; the second row of the table has it
  // refused.
  await prepareReply({ path: renewal, held: true, reply })
  const call = get(points)
  // The switch must happen while the renewal is under way, so the test waits until it has been
  // asked for.
  await isAsked(renewal)
  await signIn({ company: '1002' })
  await releaseReply(renewal)
  expect(await call).toMatchObject({ reason: 'refused' })
  // Signing in cleared the count, so zero means that the old call was not repeated under the new
  // company.
  expect(callsOf(points)).toBe(0)
  expect(signedInUser()).toMatchObject({ oid: '1002' })
  // A refusal that belongs to the old session must not erase the password stored by the new
  // sign-in.
  expect(storage.get('cache_loginParams')).toMatchObject({ userpass: password })
  expect(await get(points)).toMatchObject({ success: true })
})

test.each([['the last user tells the next one', '1002'], ['whoever has signed out tells them', '1001']])('an answer to %s nothing', async (_whom, company) => {
  await signIn()
  await prepareReply({ path: points, held: true })
  const call = get(points)
  // With company 1001 the same user signs out and in again; with 1002 the session is replaced
  // without signing out. In both cases the held answer belongs to a session that is over.
  if (company === '1001') await leaveSession({ signOut: true })
  arriveAtSignIn()
  await signIn({ company })
  await releaseReply(points)
  // The message is empty, so the page that made the call has nothing to show to the next user.
  expect(await call).toEqual({ success: false, reason: 'refused', msg: '' })
})

test('a session that ended elsewhere: one notice, then the sign-in page; meanwhile nothing is sent or said', async () => {
  await signIn()
  // Left open on purpose: the end of the session has to answer the question with false, or its
  // caller would wait on.
  const asked = modal({ content: '确定删除吗？' })
  await prepareReply({ ...expired, times: 3, reply: { error_code: '-100', error_msg: '您的账号在别处登录' } })
  await Promise.all([get(points), get(points), get(points)])
  expect(await asked).toBe(false)
  toast('请求错误')
  expect(await get(points)).toMatchObject({ success: false, reason: 'refused' })
  // Three calls were sent before the end was known. The fourth was refused without a request, so
  // the count stays at three.
  expect(callsOf(points)).toBe(3)
  await expect.element(page.getByText('请求错误')).not.toBeInTheDocument()

  // The page changes only when the user has confirmed the notice.
  expect(currentPage.value?.route.path).toBe(home)
  await expect.element(page.getByText('您的账号在别处登录')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  await expect.poll(() => currentPage.value?.route.path).toBe(signInPage)
})

test('a new password ends the session; whatever hears of it first, the user reads that it is changed', async () => {
  await signIn()
  const my = useMy()
  my.PASSOWORD_INPUT('password', password)
  for (const field of ['new_password', 'q_password'] as const) my.PASSOWORD_INPUT(field, 'Haifeng2')
  // The answer to the change is lost, so the client cannot tell from it whether the new password
  // holds.
  loseAnswer(window, '/gw/user/ResetPassWord')
  await prepareReply({ path: renewal, held: true })
  // Not awaited yet, because the change goes on to a renewal that is held back. A call made in the
  // meantime is refused but must not end the session.
  const change = my.SUBMIT('0')
  await isAsked(renewal)
  expect(await get(points)).toMatchObject({ reason: 'refused' })
  expect(signedInUser()).toBeDefined()
  await releaseReply(renewal)
  await change
  await expect.element(page.getByText('密码修改成功')).toBeVisible()
  // The notice of success must be the only one; a request to sign in again beside it would hide
  // what happened.
  expect(page.getByText('重新登录').query()).toBeNull()
})

test('a server that wants the user out: signed out once, and a slow answer spares the next user', async () => {
  await signIn()
  // Held so that the answer to signing out arrives only after the next sign-in.
  await prepareReply({ path: '/gw/user/UserExit', held: true })
  await prepareReply({ ...expired, reply: { error_code: '-402', error_msg: '请重新登录' } })
  await Promise.all([get(points), get(points)])
  expect(currentPage.value?.route.path).toBe(signInPage)

  arriveAtSignIn()
  await signIn()
  await releaseReply('/gw/user/UserExit')
  // Two refused calls may sign out only once. The request is counted here although signIn cleared
  // the timings, because it finishes after that.
  await expect.poll(() => callsOf('UserExit')).toBe(1)
  expect(signedInUser()).toBeDefined()
})

test('a lost answer is told once: by whoever asked, else by the road to the server', async () => {
  await signIn()
  // A toast that gives way fades.
  const told = () => page.getByText('网络连接失败').elements()
    .filter(each => each.checkVisibility() && !each.closest('.van-fade-leave-active')).length
  loseAnswer(window, points)
  const { msg } = await get(points)
  toast(msg)
  const place = document.body.appendChild(document.createElement('div'))
  // Within this test the name hides the imported notice function.
  const notice = createApp(BaseNotice, { kind: 'failed', hint: msg })
  notice.mount(place)
  toast(msg)
  // Gives replaced toasts time to fade and a surplus one time to appear. The same message went to
  // two toasts and a notice, yet may be visible once.
  await pause(700)
  expect(told()).toBe(1)
  notice.unmount()
  place.remove()

  loseAnswer(window, points)
  // A toast about something else is showing and no caller passes the failure on, so the request
  // itself has to tell it.
  toast('更新数据成功')
  await get(points)
  await expect.poll(told).toBe(1)
})

test('without a network every call settles, with one notice for all; who types goes on typing', async () => {
  await signIn()
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // With the focus in a field, the notice has to come without a button to confirm, so that typing
  // is not interrupted.
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  await get(points)
  await expect.element(page.getByText('没有连接到网络')).toBeVisible()
  expect(page.getByRole('button', { name: '确认' }).elements()).toEqual([])
  field.remove()

  const results = await Promise.all([get(points), get(points)])
  // Each of the two results is told twice, as a toast and as a notice, and all of it has to end in
  // one notice.
  results.forEach(({ msg }) => { toast(msg); void notice(msg) })
  // Restored before the checks, so that a failing one does not leave later tests without a
  // network.
  online.mockRestore()
  expect(results.map(({ reason }) => reason)).toEqual(['offline', 'offline'])
  await expect.element(page.getByText('没有连接到网络').last()).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
})
