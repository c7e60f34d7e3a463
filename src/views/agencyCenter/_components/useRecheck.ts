import type { Ref } from 'vue'
import { noticeAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { usePage } from '@/platform/index.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { useAgencyCenterHome } from '@/store/modules/agencyCenter/agencyCenterHome/index.ts'

interface RecheckOptions {
  ticks: Ref<Set<string> | undefined>
  /** Nothing is left to decide. */
  finish(): void
  /** The list lacks what it is asked for. */
  outdate(): void
}

/** Looks at chosen records again: colleagues may have changed or decided them since their user saw them. */
export function useRecheck({ ticks, finish, outdate }: RecheckOptions) {
  const page = usePage()
  const todo = useAgencyCenterHome()

  /** Reads these rows anew, and answers those that are still there; null when some did not come. */
  async function readAgain(ids: readonly string[]): Promise<readonly ListRecord[] | null> {
    const { entity, follow } = todo.list!
    // A refresh that was on its way may shorten the list meanwhile: it does not tell which of them are still there.
    const read = await follow(ids.map(id => ({ entity, id, how: 'updated' })))
    return read && ids.flatMap(id => read.get(id) ?? [])
  }

  /** People decide on what they see: what a colleague has changed or decided since is left out, and they read which that is. */
  async function unchanged(ids: readonly string[]): Promise<readonly string[] | null> {
    const list = todo.list!
    const seen = new Map(list.records.map(record => [record.id, record]))
    const waiting = await whileLoadingAt(page, '正在核对', () => readAgain(ids))
    if (!waiting) return null
    if (!waiting.length) {
      tellAt(page, '所选记录已经审批过了')
      finish()
      return []
    }
    const changed = waiting.filter(record => JSON.stringify(seen.get(record.id)) !== JSON.stringify(record))
    const gone = ids.filter(id => !waiting.some(record => record.id === id)).flatMap(id => seen.get(id) ?? [])
    for (const { id } of changed) ticks.value?.delete(id)
    const names = (records: readonly ListRecord[]) => records.map(record => record[list.fields[0]!.name] || '一条记录').join('、')
    const left = gone.length ? `${names(gone)}没有一起审批，可能已经处理过了` : ''
    if (changed.length) await noticeAt(page, [`${names(changed)}刚被修改，没有一起审批，请核对后再决定`, left].filter(Boolean).join('\n'))
    // About these, there is nothing left to decide: they hold nothing up.
    else if (left) void noticeAt(page, left)
    return waiting.filter(record => !changed.includes(record)).map(({ id }) => id)
  }

  async function stillWait(ids: readonly string[]): Promise<boolean | null> {
    // A list that became shorter may lack them all. Otherwise, any of them tells: they are decided together.
    if (!todo.list!.records.some(({ id }) => ids.includes(id))) {
      outdate()
      return null
    }
    const waiting = await readAgain(ids)
    if (waiting && !waiting.length) finish()
    return waiting && waiting.length > 0
  }

  return { readAgain, unchanged, stillWait }
}
