/*
 * Drives the page stack in a real browser, against its real history. The host is mounted once;
 * before a test, the client starts again at the home page with an empty log. Calls such as
 * navigateTo change the stack at once, while the browser's address follows later, so tests read
 * the stack right after a call and poll for the address. The browser's own steps come the other
 * way, by a popstate event, and are polled for in the stack. Tests share one history, one log and
 * one switch that keeps sample pages open.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, defineComponent, h, nextTick, ref } from 'vue'
import {
  closePage, currentPage, keepPage, navigateBack, navigateTo, onBackPress, onHide, onLoad, onShow, onTitleButton, onUnload, pageBelow, PageHost, redirectTo,
  reLaunch, startPages, switchTab, untilGone, usePage, useSubWindow,
} from './index.ts'
import { modal } from '../questions/index.ts'

const heard: string[] = []
const keepsOpen = ref(false)

/** A page that remembers what is typed, is longer than the screen, and tells what it hears. */
const Sample = defineComponent(() => {
  const { route, query, fields } = usePage()
  const name = `${route.path}${query.id ?? ''}`
  onLoad(({ id }) => heard.push(`${name} load ${id ?? ''}`.trim()))
  onShow(() => heard.push(`${name} show`))
  onHide(() => heard.push(`${name} hide`))
  onUnload(() => heard.push(`${name} unload`))
  onBackPress(() => {
    heard.push(`${name} back`)
    return keepsOpen.value
  })
  return () => h('main', { style: 'height: 3000px' }, [h('input', { 'aria-label': name }), h('p', `news of ${name}: ${fields.news}`)])
})

/** A page with a small one over it, which knows whose page it lies on. */
const Punch = defineComponent(() => {
  const panel = useSubWindow('panel')
  return () => h('button', { onClick: () => { panel.visible = true } }, '打卡')
})
const Panel = defineComponent(() => {
  // Only the punch page is opened with a place, so this reads the query of the page that it lies
  // on.
  const { query } = usePage()
  return () => h('p', `在${query.place}打卡`)
})

/** A page that takes its time to come. */
let arrive = () => {}
/**
 * The executor runs at once, so arrive is the real resolver before a test can call it.
 */
const arrival = new Promise<void>(resolve => { arrive = resolve })
const Late = defineComponent(() => {
  onTitleButton(index => heard.push(`button ${index}`))
  return () => h('p', '资料')
})

const open = () => currentPage.value!.address
const settled = (address: string) => expect.poll(() => location.hash).toBe(address)

/**
 * Three ways to come: late waits for arrive, lost fails, and a path without an entry, such as home
 * or record, gets the sample page.
 */
async function load(path: string) {
  if (path === 'late') await arrival
  if (path === 'lost') throw new TypeError('No such file')
  return { punch: Punch, panel: Panel, late: Late }[path] ?? Sample
}

beforeAll(() => {
  startPages([
    { path: 'home', title: '首页', tab: true },
    { path: 'my', title: '我的', tab: true },
    { path: 'record', title: '客户' },
    { path: 'punch', title: '外勤', subWindows: [{ id: 'panel', path: 'panel', height: 240, bottom: 24, radius: 30 }] },
    { path: 'late', title: '资料', buttons: [{ text: '编辑' }] },
    { path: 'lost', title: '' },
  ], { home: () => 'home' })
  document.body.innerHTML = '<div id="app" style="position: fixed; inset: 0"></div>'
  createApp(PageHost, { name: 'TIV', load }).mount('#app')
})

// reLaunch also drops the tab pages and kept work, so home is a new page even if the last test
// ended there. The log is emptied only after the address has settled, since closing the old pages
// and opening home write to it, too.
beforeEach(async () => {
  keepsOpen.value = false
  reLaunch({ path: 'home' })
  await settled('#/home')
  heard.length = 0
})

test('pages of one route keep their own state, and hear where they stand', async () => {
  navigateTo({ path: '/record', query: { id: 'a&b' } })
  const first = page.getByLabelText('recorda&b')
  await first.fill('半个表单')
  const body = document.querySelector('.page:not(.page--hidden) .page__body')!
  body.scrollTop = 700
  navigateTo({ path: 'record?id=2' })
  await expect.element(page.getByLabelText('record2')).toBeVisible()
  // Written while record2 still lies on top; the covered page shows the text once it is back.
  pageBelow()!.fields.news = '已保存'
  navigateBack()

  await expect.element(first).toBeVisible()
  await expect.element(first).toHaveValue('半个表单')
  expect(body.scrollTop).toBe(700)
  await expect.element(page.getByText('news of recorda&b: 已保存')).toBeVisible()
  // A page that is closed hears unload but no hide, and hears it before the page below hears show.
  // A page that was only covered hears hide, and no second load on its return.
  expect(heard).toEqual([
    'home hide', 'recorda&b load a&b', 'recorda&b show', 'recorda&b hide', 'record2 load 2', 'record2 show', 'record2 unload',
    'recorda&b show',
  ])
})

const seen = () => [...document.querySelectorAll('.page')].filter(frame => frame.checkVisibility({ visibilityProperty: true }))

test('while pages slide over one another, both are seen, and only one is within reach', async () => {
  // With media queries answering false, pages slide. The getter sits on the prototype, so it must
  // be restored for the tests that follow.
  const moves = vi.spyOn(MediaQueryList.prototype, 'matches', 'get').mockReturnValue(false)
  onTestFinished(() => moves.mockRestore())
  for (const go of [() => navigateTo({ path: 'record?id=1' }), navigateBack]) {
    const left = document.querySelector('.page:not([aria-hidden]) input') as HTMLElement
    left.focus()
    go()
    await nextTick()
    await nextTick()
    expect(seen().map(frame => frame.ariaHidden)).toEqual(expect.arrayContaining([null, 'true']))
    expect(document.activeElement).toBe(document.body)
    left.focus()
    expect(document.activeElement).toBe(document.body)
    const { x, y } = left.getBoundingClientRect()
    expect(document.elementFromPoint(x + 1, y + 1)).not.toBe(left)
    await expect.poll(() => seen().length).toBe(1)
    expect(seen()[0]!.contains(document.activeElement)).toBe(true)
  }
})

test('the second tap of a double tap chooses nothing on the page that the first one opened, also where pages do not slide', async () => {
  navigateTo({ path: 'record?id=1' })
  await nextTick()
  await nextTick()
  const field = page.getByLabelText('record1').element()
  // Asks what lies at the field's place, measured anew with each call; a click dispatched to the
  // field would skip this hit test.
  const tapped = () => document.elementFromPoint(field.getBoundingClientRect().x + 1, field.getBoundingClientRect().y + 1)
  expect(tapped()).not.toBe(field)
  await expect.poll(tapped).toBe(field)
})

test('the second tap of a double tap ends with the page that the first one closed, also where an answer closes it; the arrow leads on', async () => {
  // However long a busy machine takes from one tap to the next.
  let time = performance.now()
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => time)
  onTestFinished(() => clock.mockRestore())
  /** Whether somebody hears it, or the browser does something by itself. */
  function tap(place: MouseEventInit = {}, control = 'input', type = 'click') {
    const target = document.querySelector(`.page:not([aria-hidden]) ${control}`)!
    const listener = vi.fn()
    target.addEventListener(type, listener, { once: true })
    const event = new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1, clientX: 300, clientY: 700, ...place })
    // The time stamp has no setter, hence the own property. It grows by 1 ms with each tap,
    // because an equal stamp passes for the click that a label hands on to its field.
    Object.defineProperty(event, 'timeStamp', { value: ++time })
    // A held tap is cancelled and stopped at the window, before it gets to the target:
    // dispatchEvent gives false and the listener stays silent.
    return target.dispatchEvent(event) || listener.mock.calls.length > 0
  }
  for (const id of [1, 2, 3, 4]) navigateTo({ path: 'record', query: { id } })
  await expect.element(page.getByLabelText('record4')).toBeVisible()
  expect(tap()).toBe(true)
  // Lets the 400 ms of the tap itself run out, so that what holds the next ones is the closing of
  // the page.
  time += 500
  navigateBack()
  await nextTick()
  // It would bring up the keyboard.
  expect(tap({}, 'input', 'mousedown')).toBe(false)
  const elsewhere = { clientY: 600 }
  // The last tap was at (300, 700). Taps 10 px away and at the same place are held; a key press
  // has detail 0 and passes; 100 px away exceeds the 40 px of a thumb. That tap is then the last
  // one, and its repeat passes because the same control still lies there unchanged.
  expect([{ clientY: 710 }, {}, { detail: 0 }, elsewhere, elsewhere].map(place => tap(place))).toEqual([false, false, true, true, true])

  // Both taps hit the arrow, so the second one counts despite its place and time.
  for (const below of ['#/record?id=2', '#/record?id=1']) {
    tap({}, '.title-bar__back')
    expect(open()).toBe(below)
    await nextTick()
  }
  expect(tap()).toBe(false)
  // The held tap at time T moved the limit to T + 400; the next one is stamped T + 401 and passes.
  time += 400
  expect(tap()).toBe(true)

  // Whoever goes back by the phone's own button means the next tap.
  await settled('#/record?id=1')
  history.back()
  await expect.poll(open).toBe('#/home')
  await nextTick()
  expect(tap()).toBe(true)
})

test('a tab that is chosen by its address hides the one before', async () => {
  switchTab({ path: 'my' })
  location.hash = '#/home'
  await expect.poll(open).toBe('#/home')
  await nextTick()
  expect(seen()).toHaveLength(1)
})

test('a title button that is tapped before its page is there is heard when it comes', async () => {
  navigateTo({ path: 'late' })
  const button = page.getByRole('button', { name: '编辑' })
  await button.click()
  arrive()
  await expect.poll(() => heard).toContain('button 0')
  await button.click()
  expect(heard.filter(event => event === 'button 0')).toHaveLength(2)
})

test('the start screen gives way to what a page that cannot come offers', async () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="splash"></div>')
  navigateTo({ path: 'lost' })
  await expect.poll(() => document.getElementById('splash')).toBeNull()
})

test('the browser follows any number of navigations in a row, and leads back through them', async () => {
  navigateTo({ path: 'record?id=1' })
  navigateTo({ path: 'record?id=2' })
  navigateBack(2)
  navigateTo({ path: 'record?id=3' })
  redirectTo({ path: 'record?id=4' })
  navigateTo({ path: 'record?id=5' })
  await settled('#/record?id=5')
  history.back()
  await expect.poll(open).toBe('#/record?id=4')
  history.back()
  await expect.poll(open).toBe('#/home')
  history.go(2)
  await expect.poll(open).toBe('#/record?id=5')
  expect(pageBelow()!.address).toBe('#/record?id=4')
  switchTab({ path: 'my' })
  await settled('#/my')
})

test('what was opened meanwhile stays when the browser takes long to go back', async () => {
  navigateTo({ path: 'record?id=1' })
  navigateTo({ path: 'record?id=2' })
  await settled('#/record?id=2')
  const traverse = navigation.traverseTo.bind(navigation)
  const slowly = vi.spyOn(navigation, 'traverseTo').mockImplementation(key => {
    const finished = new Promise(resolve => setTimeout(resolve, 1500)).then(() => traverse(key).finished!)
    return { committed: finished, finished }
  })
  onTestFinished(() => slowly.mockRestore())
  // Listens before the step back begins. The late arrival at record 1 must not pass for a step of
  // the user, which would close record 3.
  const arrived = new Promise(resolve => addEventListener('popstate', resolve, { once: true }))
  navigateBack()
  navigateTo({ path: 'record?id=3' })
  await arrived
  await settled('#/record?id=3')
  expect(open()).toBe('#/record?id=3')
  expect(pageBelow()!.address).toBe('#/record?id=1')
})

test('a page that closes itself while the user leaves it takes no other along', async () => {
  for (const id of [1, 2, 3]) navigateTo({ path: `record?id=${id}` })
  await settled('#/record?id=3')
  // The browser steps back later, while navigateBack closes page 3 at once. The popstate then
  // names the pages that are already open, so page 2 stays.
  history.back()
  navigateBack()
  await settled('#/record?id=2')
  history.forward()
  await expect.poll(open).toBe('#/record?id=3')
})

test('an address that is set while the browser still goes back opens its page', async () => {
  for (const id of [1, 2]) navigateTo({ path: `record?id=${id}` })
  await settled('#/record?id=2')
  // A hash that is set by hand brings a popstate without state; the finished step back carries
  // one.
  const wentBack = new Promise(resolve => addEventListener('popstate', ({ state }) => state && resolve(state)))
  navigateBack()
  location.hash = '#/record?id=3'
  await wentBack
  await settled('#/record?id=3')
  expect(open()).toBe('#/record?id=3')
  history.back()
  await expect.poll(open).toBe('#/record?id=1')
})

test('a history that lost its oldest entries follows at once', async () => {
  // Home and 59 pages want 60 entries, ten more than the browser keeps, so the entry of home is
  // gone when reLaunch has to go back.
  for (let id = 1; id < 60; id++) navigateTo({ path: 'record', query: { id: String(id) } })
  await expect.poll(() => navigation.entries().length).toBe(50)
  reLaunch({ path: 'my' })
  await settled('#/my')
  expect(open()).toBe('#/my')
})

test('what was begun on a page ends there, also after it was closed; a page that is done closes itself, not the one above', async () => {
  const moves = vi.spyOn(MediaQueryList.prototype, 'matches', 'get').mockReturnValue(false)
  onTestFinished(() => moves.mockRestore())
  const field = page.getByLabelText('record1')
  navigateTo({ path: 'record?id=1' })
  await expect.element(field).toBeVisible()
  let finish = () => {}
  const work = keepPage(currentPage.value!, new Promise<void>(resolve => { finish = resolve }))
  // Spied on only now, so that the one slide counted below is that of the closing; the removal at
  // the end of the work must not slide again.
  const slides = vi.spyOn(Element.prototype, 'animate')
  onTestFinished(() => slides.mockRestore())
  navigateBack()
  // The present page is home by now, so this settles only when reLaunch closes it at the end.
  const gone = untilGone(currentPage.value!)
  await expect.poll(() => seen().length).toBe(1)
  expect(document.querySelector('[aria-label=record1]')).toBeTruthy()
  finish()
  await work
  await expect.element(field).not.toBeInTheDocument()
  expect(slides).toHaveBeenCalledOnce()

  for (const id of [1, 2, 3]) navigateTo({ path: `record?id=${id}` })
  const done = pageBelow()!
  // Page 2 is covered, so its closing waits until it is shown. navigateBack closes 3 and shows 2,
  // which then closes itself and leaves 1; although asked twice, it does not take 1 along.
  for (let times = 0; times < 2; times++) closePage(done)
  expect(open()).toBe('#/record?id=3')
  navigateBack()
  expect(open()).toBe('#/record?id=1')
  reLaunch({ path: 'my' })
  await gone
})

test('a page that wants to stay keeps its address too', async () => {
  navigateTo({ path: 'record?id=1' })
  await expect.element(page.getByLabelText('record1')).toBeVisible()
  await settled('#/record?id=1')
  keepsOpen.value = true
  history.back()
  // Waits until the page was asked: before the browser has moved at all, the address reads the
  // same as after its return.
  await expect.poll(() => heard).toContain('record1 back')
  await settled('#/record?id=1')
  expect(open()).toBe('#/record?id=1')
  await page.getByRole('button', { name: '返回' }).click()
  expect(open()).toBe('#/record?id=1')
  keepsOpen.value = false
  await page.getByRole('button', { name: '返回' }).click()
  expect(open()).toBe('#/home')
})

test('after a step back, a question gets its entry with the next tap; until then, another step back closes it', async () => {
  navigateTo({ path: 'record?id=1' })
  await settled('#/record?id=1')
  const layers = () => (history.state as { layers: number }).layers
  keepsOpen.value = true
  history.back()
  await expect.poll(() => heard).toContain('record1 back')
  await settled('#/record?id=1')
  const adds = vi.spyOn(history, 'pushState')
  onTestFinished(() => adds.mockRestore())
  const closed = modal({ title: '返回吗？' })
  // The question has no entry yet, so the browser leaves that of the page. The top layer closes
  // before the page would be asked, and the address is restored.
  history.back()
  expect(await closed).toBe(false)
  await settled('#/record?id=1')
  expect(open()).toBe('#/record?id=1')

  const confirmed = modal({ title: '返回吗？' })
  await expect.element(page.getByText('返回吗？')).toBeVisible()
  // For browsers, this key alone is no touch.
  await userEvent.keyboard('{Shift}')
  // Neither the way back to record 1 nor the two questions have added an entry so far; browsers
  // may skip entries that were added without a touch when the user goes back.
  expect(adds).not.toHaveBeenCalled()
  await page.getByText('返回吗？').click()
  await expect.poll(layers).toBe(1)
  history.back()
  expect(await confirmed).toBe(false)
  await expect.poll(layers).toBe(0)
})

test('Escape closes the top layer, wherever the focus is', async () => {
  const [below, above] = ['下面', '上面'].map(title => modal({ title }))
  await userEvent.keyboard('{Escape}')
  expect(await above).toBe(false)
  await expect.element(page.getByText('下面')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  expect(await below).toBe(false)
})

test('a page shows the small page that lies over it', async () => {
  navigateTo({ path: 'punch', query: { place: '杭州' } })
  await expect.element(page.getByText('在杭州打卡')).not.toBeVisible()
  await page.getByRole('button', { name: '打卡' }).click()
  await expect.element(page.getByText('在杭州打卡')).toBeVisible()
})
