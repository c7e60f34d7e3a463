import { onScopeDispose } from 'vue'
import { emitEvent, isAtWork, onEvent, onShow, usePage } from '@/platform/index.ts'

declare module '@/platform/events.ts' {
  interface GlobalEvents {
    recordChanged: readonly RecordChange[]
    recordVisited: RecordChange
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

/** Called when a record opens above the present page. */
export const recordVisited = (entity: string, id: string) => emitEvent('recordVisited', { entity, id, how: 'visited' })

/**
 * A page hears of changes at once while it is shown, else when it is shown next, and with them of the record that was opened last from
 * it. Where `react` answers null, it could not read them, and hears of them again.
 */
export function onRecordChanged(react: (changes: readonly RecordChange[]) => unknown) {
  const page = usePage()
  let changes: RecordChange[] = []
  let visits: RecordChange[] = []

  async function tell() {
    const news = changes.length ? [...changes, ...visits] : []
    changes = []
    // What was begun on a visited record's page may still be on its way.
    if (!isAtWork()) visits = []
    if (news.length && await react(news) === null) changes.push(...news)
  }

  onScopeDispose(onEvent('recordVisited', visit => { if (page.visible) visits.push(visit) }))
  onScopeDispose(onEvent('recordChanged', news => {
    changes.push(...news)
    if (page.visible) void tell()
  }))
  onShow(tell)
}
