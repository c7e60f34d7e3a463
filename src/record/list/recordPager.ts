import type { FilterGroup } from '@/core/condition.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { idFieldOf } from '@/form/storedLines.ts'
import { equals, type ListRecord, type RecordPage } from '@/services/advQuery.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { createPager, type PagerOptions, pageSize } from '@/utils/pager.ts'

interface RecordPagerOptions {
  entity: string
  load: PagerOptions<ListRecord>['load']
  /** The first page of the same question, about these records only. */
  ask(only: FilterGroup): Promise<ResponseData<RecordPage>>
}

/** The rows of a list of records. They follow what becomes of these, while each stays in its place. */
export function createRecordPager({ entity, load, ask }: RecordPagerOptions) {
  const pager = createPager<ListRecord>({ load, key: ({ id }) => id })
  const { rows, state } = pager
  /** Counts the questions: no row of an earlier one may come in. */
  let question = 0

  const isShown = (id: string) => rows.value.some(record => record.id === id)
  const pageOf = (id: string) => Math.floor(rows.value.findIndex(record => record.id === id) / pageSize) + 1

  function start() {
    question++
    return pager.start()
  }

  /** Null when some could not be read. A visit to a record that has left the list since asks for nothing. */
  async function follow(changes: readonly RecordChange[]): Promise<true | null> {
    const isGone = ({ id }: ListRecord) => changes.some(change => change.id === id && change.how === 'deleted')
    if (rows.value.some(isGone)) await pager.drop(isGone)
    const changed = changes.filter(({ id, how }) => id && (how === 'updated' || how === 'visited' && isShown(id)))
    return !changed.length || await reread(changed.map(({ id }) => id!)) ? true : null
  }

  /** Reads these records again; those that have left the list go. Answers the others by id, or null when some could not be read. */
  async function reread(ids: readonly string[]): Promise<ReadonlyMap<string, ListRecord> | null> {
    const mine = question
    const isCurrent = () => mine === question
    const shown = ids.filter(isShown)
    // Without a row, a record still counts below the last one.
    const places = new Set(shown.length ? shown.map(pageOf) : [Math.ceil(rows.value.length / pageSize) || 1])
    const pages = new Map(await Promise.all([...places].map(async page => [page, await load(page, isCurrent)] as const)))
    const read = [...pages.values()].flatMap(page => page ?? [])
    const moved = ids.filter(id => !read.some(record => record.id === id))
    const found = isCurrent() && moved.length ? await find(moved, read[0]?.id) : []
    if (!isCurrent()) return null

    const fresh = new Map([...read, ...found ?? []].map(record => [record.id, record]))
    const entered = state.more ? [] : ids.filter(id => !isShown(id)).flatMap(id => fresh.get(id) ?? [])
    rows.value = [...rows.value.map(record => fresh.get(record.id) ?? record), ...entered]
    if (!found) return null
    const gone = shown.filter(id => !fresh.has(id))
    // With a page, what is counted below the rows got lost, too.
    if (gone.length || [...pages.values()].includes(null)) await pager.drop(({ id }) => gone.includes(id), pages)
    return fresh
  }

  /** Which of them the list still has, wherever they stand by now. */
  async function find(ids: readonly string[], present = ids[0]!): Promise<readonly ListRecord[] | null> {
    const idField = await idFieldOf(entity, present)
    if (!idField) return null
    const parts = Array.from({ length: Math.ceil(ids.length / pageSize) }, (_, part) => ids.slice(part * pageSize, (part + 1) * pageSize))
    const replies = await Promise.all(parts.map(part => ask({ type: 'OR', filters: part.map(id => equals(idField, id)), children: [] })))
    const failed = replies.find(({ success }) => !success)
    return failed ? tell(failed.msg) : replies.flatMap(({ data }) => data.data)
  }

  return { ...pager, start, follow, reread }
}
