import { reactive, ref, shallowRef } from 'vue'
import type { ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import { toast } from '@/platform/index.ts'
import { req_GetProgress, req_GetStep } from '@/services/universal/approval.ts'

/**
 * A list above the record, such as its steps, that has an answer of its own. When it comes late, it must not move what the user
 * reads already.
 */
export interface ListAbove<T> {
  readonly entries?: readonly T[]
  readonly failed: boolean
  /** There is room for it above the record. Without that, it stands at the end of the page. */
  readonly hasRoom: boolean
  read(): Promise<void>
  /** Settles once `place` can decide whether the list needs room. */
  known(): Promise<unknown>
  /** Decides that for the record that shows now. */
  place(): void
}

function listsAbove<T>(ask: (entity: string, id: string) => Promise<ResponseData<T[]>>) {
  /** By entity, whether the last record had entries: most likely, the next one has some, too. */
  const had = new Map<string, boolean>()
  onSessionReset(() => had.clear())

  return (entity: string, id: string): ListAbove<T> => {
    const entries = shallowRef<readonly T[]>()
    const failed = ref(false)
    const hasRoom = ref(false)
    let reading: Promise<void> | undefined

    /** A refused list counts as empty: this user has none. */
    async function readNow() {
      const { success, data, reason, msg } = await ask(entity, id)
      failed.value = !success && reason !== 'refused'
      if (failed.value) return toast(msg)
      entries.value = success ? data : []
      had.set(entity, !!entries.value.length)
    }

    return reactive({
      entries, failed, hasRoom,
      read: () => reading = readNow(),
      known: async () => had.has(entity) || reading,
      place: () => { hasRoom.value = entries.value ? !!entries.value.length : !!had.get(entity) },
    })
  }
}

export const createSteps = listsAbove(req_GetStep)

export const createProgress = listsAbove(req_GetProgress)
