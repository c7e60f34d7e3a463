import { computed, type Ref } from 'vue'
import { noticeAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { usePage } from '@/platform/index.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { useAgencyCenterHome } from '@/store/modules/agencyCenter/agencyCenterHome/index.ts'
import { recordChanged } from '@/utils/changes.ts'

/** Looks at chosen records again: colleagues may have changed or decided them since their user saw them. */
export function useRecheck(ticks: Ref<Set<string> | undefined>, isApproval: Ref<boolean>) {
  const page = usePage()
  const todo = useAgencyCenterHome()
  const act = computed(() => isApproval.value ? '审批' : '修改')
  /** Changed here, and not read since: that is no news to their user. */
  const own = new WeakSet<ListRecord>()

  /** Decided records leave nothing to choose from; rules are often run one after the other. */
  function finish() {
    const { entity, records } = todo.list!
    records.filter(({ id }) => ticks.value?.has(id)).forEach(record => own.add(record))
    ticks.value = isApproval.value ? undefined : new Set()
    recordChanged({ entity, how: 'updated' })
  }

  /** People decide on what they see: what a colleague has changed or decided since is left out, and they read which that is. */
  async function unchanged(seen: readonly ListRecord[]): Promise<readonly string[] | null> {
    const { reread, fields } = todo.list!
    const fresh = await whileLoadingAt(page, '正在核对', () => reread(seen.map(({ id }) => id)))
    if (!fresh) return null
    const waiting = seen.filter(({ id }) => fresh.has(id))
    if (!waiting.length) {
      tellAt(page, '所选记录已经不在列表中')
      finish()
      return []
    }
    const changed = waiting.filter(record => !own.has(record) && JSON.stringify(record) !== JSON.stringify(fresh.get(record.id)))
    const gone = seen.filter(record => !waiting.includes(record))
    for (const { id } of changed) ticks.value?.delete(id)
    const names = (records: readonly ListRecord[]) =>
      records.map(record => (fresh.get(record.id) ?? record)[fields[0]!.name] || '一条记录').join('、')
    const left = gone.length ? `${names(gone)}没有一起${act.value}，已经不在列表中` : ''
    if (changed.length) await noticeAt(page, [`${names(changed)}刚被修改，没有一起${act.value}，请核对后再决定`, left].filter(Boolean).join('\n'))
    // About these, there is nothing left to decide: they hold nothing up.
    else if (left) void noticeAt(page, left)
    return waiting.filter(record => !changed.includes(record)).map(({ id }) => id)
  }

  async function stillWait(ids: readonly string[]): Promise<boolean | null> {
    const fresh = await todo.list!.reread(ids)
    const waits = fresh && ids.some(id => fresh.has(id))
    if (waits === false) finish()
    return waits
  }

  return { finish, unchanged, stillWait }
}
