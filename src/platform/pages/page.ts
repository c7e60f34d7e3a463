import { type Component, hasInjectionContext, inject, type InjectionKey, onBeforeMount, onScopeDispose, reactive, shallowReactive, watch } from 'vue'
import { type Query, writeAddress } from './address.ts'
import type { RouteEntry, SubWindow, TitleButton } from './route.ts'

export interface PageEvents {
  load: (query: Query) => void
  show: () => void
  ready: () => void
  hide: () => void
  unload: () => void
  /** By the arrow on the page, or by the phone's own button or gesture. An answer of true keeps the page open. */
  backPress: (by: 'arrow' | 'phone') => boolean | void
  /** The indicator stays until the returned promise settles. */
  pullDownRefresh: () => void | Promise<unknown>
  reachBottom: () => void
  titleButton: (index: number) => void
  tabTap: () => void
}

export type PageEvent = keyof PageEvents

/** A component that is there already is drawn at once. */
export type PageLoader = (path: string) => Component | Promise<Component>

/** The same route may be open several times, each with a state of its own. */
export interface Page<Fields extends object = Record<string, unknown>> {
  readonly key: number
  readonly route: RouteEntry
  readonly query: Query
  readonly address: string
  /** What other pages may write, for example to report that a record was deleted. */
  readonly fields: Partial<Fields>
  readonly bar: TitleBarState
  readonly subWindows: SubWindowState[]
  /** False once it was closed, and for pages that lay under a reloaded one: they are drawn when the user comes back to them. */
  opened: boolean
  visible: boolean
  /** Set once the page above has stopped sliding over this one. */
  hidden: boolean
}

export interface TitleBarState {
  title: string
  color?: string
  textColor?: string
  buttons: readonly TitleButton[]
}

export interface SubWindowState extends SubWindow {
  visible: boolean
}

/** Where another page opens before the user has answered, the question is withdrawn. It comes back with its own page. */
export async function askOn<Answer>(page: Page, question: () => Promise<Answer>): Promise<Answer> {
  while (true) {
    if (!page.visible) await new Promise(resolve => watch(() => page.visible, resolve, { once: true }))
    const answer = await question()
    if (page.visible) return answer
  }
}

/** For what a page does once an answer is there: at once if its user is there, otherwise when they come back. */
export function onceShown(page: Page, act: () => void) {
  if (page.visible) return act()
  const all = listeners.get(page)!.show ??= new Set()
  const listener = () => {
    // Another listener may just have left the page.
    if (page.visible && all.delete(listener)) act()
  }
  all.add(listener)
}

type Listeners = { [E in PageEvent]?: Set<PageEvents[E]> }

const listeners = new WeakMap<Page, Listeners>()
const started = new WeakSet<Page>()
let lastKey = 0

export function createPage(route: RouteEntry, query: Query): Page {
  // Shallow ones stay what they are, also within reactive objects: pages are compared, and their changes awaited.
  const page = shallowReactive({
    key: ++lastKey,
    route,
    query,
    address: writeAddress(route.path, query),
    fields: reactive({}),
    bar: reactive({ title: route.title, color: route.barColor, textColor: route.textColor, buttons: route.buttons ?? [] }),
    subWindows: reactive((route.subWindows ?? []).map(window => ({ ...window, visible: false }))),
    opened: false,
    visible: false,
    hidden: false,
  }) as Page
  listeners.set(page, {})
  return page
}

export function emitPage<E extends PageEvent>(page: Page, event: E, ...values: Parameters<PageEvents[E]>) {
  const heard = [...(listeners.get(page)?.[event] ?? [])] as ((...values: unknown[]) => unknown)[]
  return heard.map(listener => listener(...values))
}

/** The page may have been left before its component arrived. */
export function startPage(page: Page) {
  emitPage(page, 'load', page.query)
  if (page.visible) emitPage(page, 'show')
  started.add(page)
}

export const pageKey: InjectionKey<Page> = Symbol('page')

export function usePage<Fields extends object = Record<string, unknown>>(): Page<Fields> {
  const page = inject(pageKey)
  if (!page) throw new Error('There is no page around this part')
  return page as unknown as Page<Fields>
}

/** For what may also be made without a page around it. */
export const findPage = (): Page | undefined => hasInjectionContext() ? inject(pageKey, undefined) : undefined

export function useSubWindow(id: string): SubWindowState {
  return usePage().subWindows.find(window => window.id === id)!
}

function listen<E extends PageEvent>(event: E, listener: PageEvents[E]) {
  const page = usePage() as Page
  const all = listeners.get(page) as Record<E, Set<PageEvents[E]> | undefined>
  const set = all[event] ??= new Set()
  set.add(listener)
  onScopeDispose(() => set.delete(listener))
  return page
}

// A part that arrives after its page has started still gets its start.

/** Runs once, before the page is drawn for the first time, with the values of its address. */
export function onLoad(listener: PageEvents['load']) {
  const page = listen('load', listener)
  if (started.has(page)) onBeforeMount(() => listener(page.query))
}

/** Runs at the start and whenever the page comes back: from a page above it, or with the app from the background. */
export function onShow(listener: PageEvents['show']) {
  const page = listen('show', listener)
  if (started.has(page) && page.visible) onBeforeMount(listener)
}

export const onReady = (listener: PageEvents['ready']) => void listen('ready', listener)
export const onHide = (listener: PageEvents['hide']) => void listen('hide', listener)
export const onUnload = (listener: PageEvents['unload']) => void listen('unload', listener)
export const onBackPress = (listener: PageEvents['backPress']) => void listen('backPress', listener)
export const onPullDownRefresh = (listener: PageEvents['pullDownRefresh']) => void listen('pullDownRefresh', listener)
export const onReachBottom = (listener: PageEvents['reachBottom']) => void listen('reachBottom', listener)
export const onTitleButton = (listener: PageEvents['titleButton']) => void listen('titleButton', listener)
export const onTabTap = (listener: PageEvents['tabTap']) => void listen('tabTap', listener)
