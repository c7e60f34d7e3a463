import { onScopeDispose } from 'vue'
import { emitEvent, onEvent, onShow, usePage } from '@/platform/index.ts'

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

/** A page hears of changes at once while it is shown, else when it is shown next. */
export function onRecordChanged(react: (changes: readonly RecordChange[]) => void) {
  const page = usePage()
  let waiting: RecordChange[] = []

  function tell() {
    const changes = waiting
    waiting = []
    if (changes.length) react(changes)
  }

  onScopeDispose(onEvent('recordChanged', changes => {
    waiting.push(...changes)
    if (page.visible) tell()
  }))
  onShow(tell)
}
