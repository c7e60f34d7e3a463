import { reactive, ref, shallowRef } from 'vue'
import type { ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import { toast } from '@/platform/index.ts'
import { req_GetProgress, req_GetStep } from '@/services/universal/approval.ts'

/** What stands above a record and comes in an answer of its own. It never moves what is read already. */
export interface ListAbove<T> {
  /** Absent until they have come. */
  readonly entries?: readonly T[]
  /** They did not come. */
  readonly failed: boolean
  /** Its room above the record is kept; what comes without that stands at the end of the page. */
  readonly hasRoom: boolean
  read(): Promise<void>
  /** Settles once it can be said whether it needs room. */
  known(): Promise<unknown>
  /** For the record that shows now. */
  place(): void
}

function listsAbove<T>(ask: (entity: string, id: string) => Promise<ResponseData<T[]>>) {
  /** Whether the last record of a kind had such a list; the next one most likely has, too. */
  const had = new Map<string, boolean>()
  onSessionReset(() => had.clear())

  return (entity: string, id: string): ListAbove<T> => {
    const entries = shallowRef<readonly T[]>()
    const failed = ref(false)
    const hasRoom = ref(false)
    let reading: Promise<void> | undefined

    /** What the server refuses is not there for this user; what got lost is told. */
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

/** The way of a record through the company. */
export const createSteps = listsAbove(req_GetStep)

/** What happened around it, the newest first. */
export const createProgress = listsAbove(req_GetProgress)
