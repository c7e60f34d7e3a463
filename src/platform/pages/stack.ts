import { type Component, computed, shallowReactive, shallowRef, watch } from 'vue'
import { onEvent } from '../events.ts'
import { type Query, readAddress, type Target, textQuery } from './address.ts'
import { alignHistory, isUntouched, type Place, placesOf, startHistory } from './history.ts'
import { layersOver } from './layers.ts'
import { createPage, emitPage, onceShown, type Page } from './page.ts'
import type { RouteEntry } from './route.ts'
import { glance, holdTaps } from './taps.ts'

/** Tab pages stay once they were opened. The stack holds the present tab or first page, and what was opened above it. */
const tabs = shallowReactive(new Map<string, Page>())
const stack = shallowRef<Page[]>([])

/** Pages slide in from the side and back out; tabs change at once. */
export type Motion = 'opens' | 'closes' | 'changes'
export const motion = shallowRef<Motion>('changes')

const allPages = () => [...new Set([...tabs.values(), ...stack.value])]

/** What was begun on a page ends there, also once its user has closed it. */
const works = shallowReactive(new Map<Promise<unknown>, Page>())

export const pages = computed(() => [...new Set([...allPages().filter(page => page.opened), ...works.values()])])
export const currentPage = computed(() => stack.value.at(-1))

export interface StartOptions {
  /** The page where the client begins, and where going back ends. */
  home: () => string
  /** False for pages that may not open by their address now; the client then begins at its home page. */
  allows?: (route: RouteEntry) => boolean
  /** For addresses without a page, for example in an entry of the server's menu. */
  missing?: (path: string) => void
  /** Shown until a page is there; with `failed` it tells that the page could not come, and emits `retry`. */
  waits?: Component
}

let routes = new Map<string, RouteEntry>()
let options: StartOptions

export const standIn = () => options.waits

/** After a reload, the pages that lay under the present one are there again. */
export function startPages(table: readonly RouteEntry[], start: StartOptions) {
  routes = new Map(table.map(route => [route.path, route]))
  options = start
  const addresses = startHistory({ wanted: places, moved: followHistory })?.pages ?? [location.hash]
  openAddresses(findAllowed(addresses.at(-1)!) ? addresses : [options.home()], 'changes')
  // The phone's own dialogs and other apps cover the whole client.
  onEvent('appHide', () => currentPage.value && emitPage(currentPage.value, 'hide'))
  onEvent('appShow', () => currentPage.value && emitPage(currentPage.value, 'show'))
}

export function navigateTo(target: Target) {
  const found = resolve(target)
  if (found?.route.tab) switchTab(target)
  else if (found) show([...stack.value, enter(found)], 'opens')
}

export function redirectTo(target: Target) {
  const found = resolve(target)
  if (found?.route.tab) switchTab(target)
  else if (found) show([...stack.value.slice(0, -1), enter(found)], 'changes')
}

/** Closes every page, tabs included, and opens this one. What they had begun ends, too: somebody else may be signed in by then. */
export function reLaunch(target: Target) {
  const found = resolve(target)
  if (!found) return
  works.clear()
  const closed = allPages()
  tabs.clear()
  show([enter(found)], 'changes', closed)
}

export function switchTab(target: Target) {
  const found = resolve(target)
  if (found) show([enter(found)], stack.value.length > 1 ? 'closes' : 'changes')
}

/** Keeps a page with all its parts until `work` has ended. Whoever closes it meanwhile does not see it any more. */
export async function keepPage<Result>(page: Page, work: Promise<Result>): Promise<Result> {
  works.set(work, page)
  try {
    return await work
  } finally {
    works.delete(work)
  }
}

/** Whether something is on its way that a page has begun. */
export const isAtWork = () => works.size > 0

/** Settles when a page is closed, and all that was begun there has ended. */
export async function untilGone(page: Page) {
  while (pages.value.includes(page)) await new Promise(resolve => watch(pages, resolve, { once: true }))
}

/** For taps: it closes the page that the user is at. From the lowest page it leads to the home page. */
export function navigateBack(delta = 1) {
  if (stack.value.length > 1) return show(stack.value.slice(0, Math.max(1, stack.value.length - delta)), 'closes')
  const path = options.home()
  if (path !== currentPage.value?.route.path) redirectTo({ path })
}

/** For a page that is done: it closes now, or when its user comes back to it, and never the one that lies above. */
export const closePage = (page: Page) => onceShown(page, () => navigateBack())

export const canGoBack = (page: Page) => page !== stack.value[0] || page.route.path !== options.home()

/** Returns a check whether the user is still on the present page: late replies must not move them from another one. */
export function rememberPage(): () => boolean {
  const page = currentPage.value
  return () => currentPage.value === page
}

/** Pages report to their caller by writing the `fields` of the page below. */
export function pageBelow<Fields extends object = Record<string, unknown>>(steps = 1): Page<Fields> | undefined {
  return stack.value.at(-1 - steps) as Page<Fields> | undefined
}

interface Found { route: RouteEntry; query: Query }

function resolve(target: Target): Found | null {
  const { path, query } = readAddress(target.path)
  const route = routes.get(path)
  if (route) return { route, query: { ...query, ...textQuery(target.query) } }
  options.missing?.(path)
  return null
}

function enter({ route, query }: Found): Page {
  const page = tabs.get(route.path) ?? createPage(route, query)
  if (route.tab) tabs.set(route.path, page)
  return page
}

function show(next: Page[], how: Motion, before = allPages()) {
  const left = currentPage.value
  const shown = next.at(-1)!
  const returns = shown.opened && shown !== left
  motion.value = how
  stack.value = next
  const closed = before.filter(page => !allPages().includes(page))
  if (left && left !== shown) {
    left.visible = false
    if (!closed.includes(left)) emitPage(left, 'hide')
  }
  // Also where an answer opens or closes it. Whoever goes back by the phone's own button means the next tap.
  holdTaps(isUntouched ? 0 : glance)
  for (const page of closed) {
    page.opened = false
    emitPage(page, 'unload')
  }
  shown.opened = shown.visible = true
  shown.hidden = false
  if (how !== 'opens') hideCovered()
  if (returns) emitPage(shown, 'show')
  void alignHistory()
}

export function hideCovered() {
  for (const page of allPages()) page.hidden = !page.visible
}

/** What the arrow in a title bar does; false when the page stays open. */
export function pressBack(): boolean {
  if (stays('arrow')) return false
  navigateBack()
  return true
}

function stays(by: 'arrow' | 'phone'): boolean {
  const page = currentPage.value
  const layer = layersOver(page).at(-1)
  layer?.close()
  return !!layer || !!page && emitPage(page, 'backPress', by).includes(true)
}

const places = () =>
  placesOf({ pages: stack.value.map(page => page.address), layers: layersOver(currentPage.value).length })

function followHistory(place: Place | null, event: PopStateEvent) {
  const addresses = place?.pages ?? [...stack.value.map(page => page.address), location.hash]
  const goesBack = !!place && placesOf(place).length < places().length
  const leadsNowhere = !!place?.layers || !findAllowed(addresses.at(-1)!)
  if (goesBack ? stays('phone') : leadsNowhere) return void alignHistory()
  // `hasUAVisualTransition`: the browser has already moved the page along with the user's finger.
  const asked = layersOver()
  openAddresses(addresses, event.hasUAVisualTransition ? 'changes' : goesBack ? 'closes' : 'opens')
  // Questions of the former page do not concern the new one.
  for (const question of asked) question.close()
}

/** Keeps the open pages as far as they match the addresses, and opens the others. */
function openAddresses(addresses: string[], how: Motion) {
  const found = addresses.map(findAllowed).filter(each => each !== null)
  const top = found.at(-1)!
  if (top.route.tab) return show([enter(top)], how === 'opens' ? 'changes' : how)
  const differs = addresses.findIndex((address, index) => stack.value[index]?.address !== address)
  const kept = stack.value.slice(0, differs < 0 ? addresses.length : differs)
  show([...kept, ...found.slice(kept.length).map(enter)], how)
}

function findAllowed(address: string): Found | null {
  const { path, query } = readAddress(address)
  const route = routes.get(path)
  return route && options.allows?.(route) !== false ? { route, query } : null
}
