import { expect, onTestFailed } from 'vitest'
import { type Locator, page } from 'vitest/browser'
import { resetCaches } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import type { UserInfo } from '@/core/userinfo.ts'

/** The second company of the manager. */
export const teaShop = '1002'

/** The phone numbers of the sample's users, and the password of both. */
export const manager = '13800000001'
export const clerk = '13800000002'
export const password = 'Tiv-sample-1'

/** Test files run side by side, each with its own phone and sample organisation. */
if (!document.cookie.includes('organisation=')) document.cookie = `organisation=${crypto.randomUUID().slice(0, 8)}; path=/`

/** Puts a user of the sample organisation on the phone, as if they had signed in with their password remembered. */
export async function signIn(mobilePhone: string, organizationId: string) {
  const query = new URLSearchParams({ mobilePhone, password, organizationId })
  const { data } = await (await fetch(`/appLogin/login?${query}`)).json() as { data: UserInfo }
  storage.set('userinfo', data)
  storage.set('cache_loginParams', { username: mobilePhone, userpass: password, memory: true, organization_id: organizationId })
  await storage.settled()
}

/** A phone with nothing on it but the signed-in user, if one is named, and the sample organisation as it was at its start. */
export async function startAfresh(user: string | null = null, company = '1001', edition?: string) {
  await fetch('/sample/reset', { method: 'POST', body: JSON.stringify({ edition }) })
  for (const secret of ['userinfo', 'cache_loginParams', 'user_list'] as const) storage.remove(secret)
  await storage.settled()
  localStorage.clear()
  for (const kept of ['company', 'step']) sessionStorage.removeItem(kept)
  // The sample organisation gives the same ids again.
  resetCaches()
  await storage.open()
  if (user) await signIn(user, company)
}

/** How the sample organisation answers the next calls of a path; answers that are held wait for `releaseReply`. */
export const prepareReply = (situation: { path: string; times?: number; delay?: number; held?: boolean; status?: number; reply?: object }) =>
  fetch('/sample/next', { method: 'POST', body: JSON.stringify(situation) })

/** From now on numbers and flags come as texts, texts of digits as numbers, and what is empty in many ways. */
export const loosenReplies = () => fetch('/sample/loosen', { method: 'POST' })

/** Resolves when the server was asked for what `prepareReply` made ready, however long the phone takes for that. */
export const isAsked = (path: string) => fetch('/sample/asked', { method: 'POST', body: JSON.stringify({ path }) })

export const releaseReply = (path: string) => fetch('/sample/release', { method: 'POST', body: JSON.stringify({ path }) })

/** The server hears of the next call of a path, and the phone hears nothing back. */
export function loseAnswer(phone: Window, path: string) {
  const { prototype } = (phone as Window & typeof globalThis).XMLHttpRequest
  const { open } = prototype
  prototype.open = function (method: string, url: string | URL) {
    open.call(this, method, url, true)
    if (!String(url).includes(path)) return
    prototype.open = open
    this.addEventListener('readystatechange', event => {
      if (this.readyState !== 4) return
      event.stopImmediatePropagation()
      this.onload = null
      this.onerror!(new ProgressEvent('error'))
    })
  }
}

/** From now on, it is tomorrow for the phone; it looks at once, not only within seconds. */
export function turnToTomorrow(phone: Window) {
  const { Date, Event, document } = phone as Window & typeof globalThis
  const { now } = Date
  Date.now = () => now() + 86_400_000
  document.dispatchEvent(new Event('visibilitychange'))
}

/** Lists are drawn frame by frame, however long a busy machine takes for each. */
export async function frames(phone: Window, count = 1) {
  while (count--) await new Promise(resolve => phone.requestAnimationFrame(resolve))
}

/** Whether a tap on the first element of its kind reaches it in the moment in which it becomes another one. */
export const isTappedAtChange = (phone: Window, kind: string) => new Promise<boolean>(resolve => {
  const { document, MutationObserver } = phone as Window & typeof globalThis
  const first = () => document.querySelector(kind)
  const before = first()?.textContent
  const watching = new MutationObserver(() => {
    const element = first()
    if (!element || element.textContent === before) return
    watching.disconnect()
    const { x, y, width, height } = element.getBoundingClientRect()
    resolve(element.contains(document.elementFromPoint(x + width / 2, y + height / 2)))
  })
  watching.observe(document.body, { subtree: true, childList: true, characterData: true })
})

/** The phone answers every question for files with these; a name alone will do. */
export function chooseFiles(phone: Window, ...files: (string | File)[]) {
  const { HTMLInputElement, DataTransfer, File, Event } = phone as Window & typeof globalThis
  HTMLInputElement.prototype.click = function () {
    const choice = new DataTransfer()
    for (const file of files) choice.items.add(typeof file === 'string' ? new File(['ok'], file) : file)
    this.files = choice.files
    this.dispatchEvent(new Event('change'))
  }
}

/** People are slower than a test, whose next tap could count as the second one of a double tap: each comes half a second later than the one before. */
export function tapSlowly(phone: Window) {
  const { Event, MouseEvent } = phone as Window & typeof globalThis
  const { get } = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!
  let later = 0
  phone.addEventListener('pointerdown', () => { later += 500 }, true)
  // The second tap of a double click is as quick as it is.
  Object.defineProperty(MouseEvent.prototype, 'timeStamp', { get(this: MouseEvent) { return get!.call(this) as number + later - (this.detail > 1 ? 500 : 0) } })
}

/** Phones give up after 15 seconds. An answer that a test holds is waited for, however long a busy machine takes until it lets go. */
export const keepWaiting = (phone: Window) =>
  void Object.defineProperty((phone as Window & typeof globalThis).XMLHttpRequest.prototype, 'timeout', { get: () => 0, set() {} })

/**
 * Opens the whole client at an address such as `views/my/my`, on a phone that starts afresh with a sample organisation
 * in its first state, in another browser if one likes. `screen` finds what the user taps and types into, `text` is what
 * they read.
 */
export async function openClient(address = '', { user = manager as string | null, company = '1001', edition = undefined as string | undefined, browser = '' as '' | 'older' | 'tooOld' } = {}) {
  await startAfresh(user, company, edition)
  document.body.innerHTML = '<iframe title="client" style="position: fixed; inset: 0; width: 100%; height: 100%; border: 0"></iframe>'
  const frame = document.querySelector('iframe')!
  /** What is done to a page that the frame is about to leave would be lost. */
  async function leaves(before: Document | null) {
    await expect.poll(() => frame.contentDocument !== before).toBe(true)
    tapSlowly(frame.contentWindow!)
    keepWaiting(frame.contentWindow!)
  }
  const empty = frame.contentDocument
  frame.src = `/client${browser && `/${browser}`}#/${address}`
  await leaves(empty)
  const text = () => frame.contentDocument?.body?.innerText ?? ''
  onTestFailed(() => console.error(`The phone showed at ${frame.contentWindow?.location.hash}:\n${text()}`))
  const screen = page.frameLocator(page.getByTitle('client'))
  /** Goes back as the phone's button does; browsers take their time for it. */
  function goBack() {
    const heard = new Promise(resolve => frame.contentWindow!.addEventListener('popstate', resolve, { once: true }))
    frame.contentWindow!.history.back()
    return heard
  }
  return {
    screen,
    text,
    shows: (expected: string) => expect.poll(text).toContain(expected),
    /** A panel that is still coming keeps taps away, as from those who tap twice; people are slower than a test. */
    async settles(button: Locator) {
      await expect.element(button).toBeVisible()
      await expect.poll(() => frame.contentDocument?.querySelector('.van-fade-enter-active')).toBeNull()
    },
    /** Whatever a leaving panel still covers, the test's browser would scroll in search of a free spot, also to another form. */
    isUncovered: () => expect.poll(() =>
      frame.contentDocument?.querySelector(':is(.van-popup:not(.van-toast), .van-overlay):not([style*="display: none"])')).toBeNull(),
    /** The browser leaves a closed panel only a moment later; until then going back would do no more than that. */
    hasLeftPanels: () => expect.poll(() => (frame.contentWindow!.history.state as { layers: number }).layers).toBe(0),
    /** Fills the sign-in form in and sends it; users of several companies choose one. */
    async signIn(mobilePhone: string, company?: string) {
      await screen.getByLabelText('手机号').fill(mobilePhone)
      if (company) {
        await screen.getByLabelText('全部公司').click()
        await screen.getByText(company).click()
      }
      await screen.getByRole('textbox', { name: '密码' }).fill(password)
      await screen.getByRole('checkbox', { name: '同意' }).click()
      await screen.getByRole('button', { name: '登录', exact: true }).click()
    },
    window: () => frame.contentWindow!,
    goBack,
    /** Deletes a contact from the page of another record, and comes back to that. */
    async changeFurtherOn(contact: string) {
      const { location } = frame.contentWindow!
      const { hash } = location
      location.hash = `#/views/universal/detail/_detail/entity-delets?entity=Contact&entityId=${contact}`
      await screen.getByRole('button', { name: '删除' }).click()
      await expect.poll(() => location.hash).toBe(hash)
    },
    /** Goes back while something that `send` sends is on its way; the answer comes to who has left. */
    async leaveDuring(path: string, send: () => Promise<unknown>) {
      await prepareReply({ path, held: true })
      await send()
      await isAsked(path)
      await goBack()
      await screen.getByRole('button', { name: '确认' }).click()
      await releaseReply(path)
    },
    restart() {
      const before = frame.contentDocument
      frame.contentWindow!.location.reload()
      return leaves(before)
    },
  }
}
