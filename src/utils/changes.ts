import { onScopeDispose } from 'vue'
import { currentPage, emitEvent, isAtWork, onEvent, onShow, type Page, usePage } from '@/platform/index.ts'

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    recordChanged: readonly RecordChange[]
  }
}

export interface RecordChange {
  entity: string
  /** Absent when several records changed, or when nobody knows which. */
  id?: string
  /** Of a visited record, nobody knows whether it changed; what was changed from its page on may show in it, or be added up there. */
  how: 'created' | 'updated' | 'deleted' | 'visited'
}

/** Whoever changed records calls this once for all of them: lists ask anew for each call. */
export const recordChanged = (...changes: readonly RecordChange[]) => emitEvent('recordChanged', changes)

const visits = new WeakMap<Page, readonly RecordChange[]>()

/** Called when a record opens above the present page. */
export function noteVisit(entity: string, id: string) {
  const page = currentPage.value!
  // What was begun at the last one may still be on its way.
  const earlier = isAtWork(page) && visits.get(page) || []
  visits.set(page, [...earlier, { entity, id, how: 'visited' }])
}

/**
 * A page hears of changes at once while it is shown, else when it is shown next. With them, it hears of the record that was opened
 * last from it: once, or for as long as something is on its way that was begun further on. Where `react` answers null, it could not
 * read them, and hears of them again.
 */
export function onRecordChanged(react: (changes: readonly RecordChange[]) => unknown) {
  const page = usePage()
  let waiting: RecordChange[] = []
  let counted: readonly RecordChange[] | undefined

  async function tell() {
    const changes = waiting
    const visited = visits.get(page)
    const news = visited === counted ? [] : visited!.filter(visit => !changes.some(({ id }) => id === visit.id))
    waiting = []
    if (!isAtWork(page)) counted = visited
    if (changes.length && await react([...changes, ...news]) === null) waiting.push(...changes, ...news)
  }

  onScopeDispose(onEvent('recordChanged', changes => {
    waiting.push(...changes)
    if (page.visible) void tell()
  }))
  onShow(tell)
}
