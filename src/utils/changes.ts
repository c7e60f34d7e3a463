import { onScopeDispose } from 'vue'
import { currentPage, emitEvent, onEvent, onShow, type Page, usePage } from '@/platform/index.ts'

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    recordChanged: readonly RecordChange[]
  }
}

export interface RecordChange {
  entity: string
  /** Absent when several records changed, or when nobody knows which. */
  id?: string
  how: 'created' | 'updated' | 'deleted'
}

/** Whoever changed records calls this once for all of them: lists ask anew for each call. */
export const recordChanged = (...changes: readonly RecordChange[]) => emitEvent('recordChanged', changes)

const visits = new WeakMap<Page, RecordChange>()

/** Called when a record opens above the present page. */
export const noteVisit = (entity: string, id: string) => void visits.set(currentPage.value!, { entity, id, how: 'updated' })

/**
 * A page hears of changes at once while it is shown, else when it is shown next. The record that was opened last from it counts as
 * changed, too, once: it may show by name, or add up, what was changed further on.
 */
export function onRecordChanged(react: (changes: readonly RecordChange[]) => void) {
  const page = usePage()
  let waiting: RecordChange[] = []
  let counted: RecordChange | undefined

  function tell() {
    const changes = waiting
    waiting = []
    if (!changes.length) return
    const visit = visits.get(page)
    const isNews = visit && visit !== counted && !changes.some(({ id }) => id === visit.id)
    counted = visit
    react(isNews ? [...changes, visit] : changes)
  }

  onScopeDispose(onEvent('recordChanged', changes => {
    waiting.push(...changes)
    if (page.visible) tell()
  }))
  onShow(tell)
}
