import { storage } from '@/core/storage.ts'

export type RefreshPage = 'home' | 'news'

/**
 * Raises (1) or lowers (0) the flag that makes a page load again when it is shown next. A shown page passes its reload
 * in place of the flag: it runs when the flag is up, and lowers it.
 */
export function home_news(page: RefreshPage | 'all', flag: 0 | 1): void
export function home_news(page: RefreshPage, reload: () => void): void
export function home_news(page: RefreshPage | 'all', action: 0 | 1 | (() => void)) {
  const flags = storage.get('isRefresh') ?? { home: 0, news: 0 }
  const isReload = typeof action === 'function'
  if (isReload && (page === 'all' || !flags[page])) return
  const flag = isReload ? 0 : action
  storage.set('isRefresh', page === 'all' ? { home: flag, news: flag } : { ...flags, [page]: flag })
  if (isReload) action()
}
