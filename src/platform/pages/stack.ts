import { computed, shallowReactive, shallowRef } from 'vue'
import { plainPath, readAddress, type Target, textQuery, writeAddress } from './address.ts'
import { createPage, emitPage, type Page, type Query } from './page.ts'
import type { RouteEntry } from './route.ts'

/** Tab pages stay once they were opened; the stack holds the present tab or first page, and what was opened above it. */
const tabs = shallowReactive(new Map<string, Page>())
const stack = shallowRef<Page[]>([])
/** Where each page stands in the browser's history. */
const positions = new WeakMap<Page, number>()
let routes = new Map<string, RouteEntry>()
let home = ''

export const pages = computed(() => [...new Set([...tabs.values(), ...stack.value])])
export const currentPage = computed(() => stack.value.at(-1))

/** Opens the page that the address names, else the first page. */
export function startPages(table: readonly RouteEntry[], first: string) {
  routes = new Map(table.map(route => [route.path, route]))
  home = first
  const address = readAddress(location.hash)
  const start = address && routes.has(address.path) ? address : { path: first, query: {} }
  const position = (history.state as HistoryState)?.position ?? 0
  replaceStack(start.path, start.query, position)
  history.replaceState({ position }, '', writeAddress(start.path, start.query))
  addEventListener('popstate', followHistory)
}

export function navigateTo(target: Target) {
  const { path, query } = resolve(target)
  if (routes.get(path)?.tab) return switchTab(target)
  const position = topPosition() + 1
  push(path, query, position)
  mirror(() => history.pushState({ position }, '', writeAddress(path, query)))
}

/** Puts a page in the place of the present one. */
export function redirectTo(target: Target) {
  const { path, query } = resolve(target)
  if (routes.get(path)?.tab) return switchTab(target)
  const position = topPosition()
  const [closed] = stack.value.slice(-1)
  const page = enter(path, query, position)
  show([...stack.value.slice(0, -1), page], closed ? [closed] : [])
  mirror(() => history.replaceState({ position }, '', writeAddress(path, query)))
}

/** Closes every page, tabs included, and opens this one. */
export function reLaunch(target: Target) {
  const { path, query } = resolve(target)
  const position = basePosition()
  rewind(position)
  replaceStack(path, query, position)
  mirror(() => history.replaceState({ position }, '', writeAddress(path, query)))
}

/** Shows a tab page and closes what lies above the tabs. */
export function switchTab(target: Target) {
  const { path, query } = resolve(target)
  const position = basePosition()
  rewind(position)
  const closed = stack.value.filter(page => !page.route.tab)
  const page = tabs.get(path) ?? enter(path, query, position)
  positions.set(page, position)
  show([page], closed)
  mirror(() => history.replaceState({ position }, '', writeAddress(path, query)))
}

export function navigateBack(delta = 1) {
  if (stack.value.length <= 1) return switchTab({ path: home })
  const kept = Math.max(1, stack.value.length - delta)
  const page = stack.value[kept - 1]!
  rewind(positions.get(page)!)
  show(stack.value.slice(0, kept), stack.value.slice(kept))
}

/** The page under the present one: a page reports to its caller by writing its `fields`. */
export function pageBelow(steps = 1): Page | undefined {
  return stack.value.at(-1 - steps)
}

/** What the phone's back button does; false when the page keeps itself open. */
export function pressBack(): boolean {
  const top = currentPage.value
  if (top && emitPage(top, 'backPress').includes(true)) return false
  navigateBack()
  return true
}

function resolve(target: Target): { path: string; query: Query } {
  const [path = '', pairs] = plainPath(target.path).split(/\?(.*)/s)
  const query = { ...Object.fromEntries(new URLSearchParams(pairs ?? '')), ...textQuery(target.query) }
  if (!routes.has(path)) throw new Error(`No page at ${path}`)
  return { path, query }
}

function enter(path: string, query: Query, position: number): Page {
  const page = createPage(routes.get(path)!, query)
  positions.set(page, position)
  if (page.route.tab) tabs.set(path, page)
  return page
}

const push = (path: string, query: Query, position: number) => show([...stack.value, enter(path, query, position)], [])

function replaceStack(path: string, query: Query, position: number) {
  const closed = pages.value
  tabs.clear()
  show([enter(path, query, position)], closed)
}

/** The one place where pages appear, disappear and end. */
function show(next: Page[], closed: Page[]) {
  const before = currentPage.value
  const after = next.at(-1)!
  if (before && before !== after) {
    before.visible = false
    emitPage(before, 'hide')
  }
  for (const page of closed) emitPage(page, 'unload')
  const returns = !after.visible
  after.visible = true
  stack.value = next
  if (returns) emitPage(after, 'show')
}

// The browser's history mirrors the stack. Going back in it takes a moment, so its steps wait for one another.

interface HistoryState { position: number }

let steps = Promise.resolve()
let rewinding: (() => void) | null = null

const topPosition = () => positions.get(currentPage.value!) ?? 0
const basePosition = () => positions.get(stack.value[0]!) ?? 0

function mirror(step: () => void | Promise<void>) {
  steps = steps.then(step)
}

function rewind(position: number) {
  mirror(() => {
    const distance = ((history.state as HistoryState)?.position ?? 0) - position
    if (distance <= 0) return
    return new Promise<void>(done => {
      rewinding = done
      history.go(-distance)
    })
  })
}

/** The user went through the browser's history: back, forward, or to an address typed by hand. */
function followHistory(event: PopStateEvent) {
  if (rewinding) {
    rewinding()
    rewinding = null
    return
  }
  const position = (event.state as HistoryState | null)?.position
  const kept = stack.value.findIndex(page => positions.get(page) === position)
  const top = topPosition()
  if (kept >= 0 && kept < stack.value.length - 1) {
    const prevented = emitPage(currentPage.value!, 'backPress').includes(true)
    if (prevented) return history.go(top - position!)
    return show(stack.value.slice(0, kept + 1), stack.value.slice(kept + 1))
  }
  if (kept >= 0) return
  const address = readAddress(location.hash)
  const { path, query } = address && routes.has(address.path) ? address : { path: home, query: {} }
  if (position !== undefined && position > top) return push(path, query, position)
  replaceStack(path, query, position ?? top + 1)
  history.replaceState({ position: position ?? top + 1 }, '', writeAddress(path, query))
}
