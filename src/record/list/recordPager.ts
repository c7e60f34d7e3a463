import type { FilterGroup } from '@/core/condition.ts'
import { lackingText, type ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { equals, type ListRecord, type RecordPage } from '@/services/advQuery.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { idFields } from '@/utils/remember.ts'
import { createPager, inPages, type PagerOptions, pageSize } from '@/utils/pager.ts'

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
  /** Changed or opened since: by now, these may stand anywhere in the server's list. */
  const touched = new Set<string>()

  const isShown = (id: string) => rows.value.some(record => record.id === id)
  /** Without a row, a record still counts below the last one. Where some have moved on, there are more rows than were read. */
  function pageOf(id: string) {
    const place = rows.value.findIndex(record => record.id === id) + 1
    return Math.ceil(Math.min(place || rows.value.length, pager.reach()) / pageSize) || 1
  }

  function start() {
    question++
    return pager.start()
  }

  /** Null when some could not be read. A visit to a record that has left the list since asks for nothing. */
  async function follow(changes: readonly RecordChange[]): Promise<true | null> {
    const asked = question
    const isGone = ({ id }: ListRecord) => changes.some(change => change.id === id && change.how === 'deleted')
    if (rows.value.some(isGone)) await pager.drop(isGone)
    const isToRead = ({ id, how }: RecordChange) => id && (how === 'updated' || how === 'visited' && isShown(id))
    const ids = new Set(changes.filter(isToRead).map(({ id }) => id!))
    // The rows of another question are fresh.
    return !ids.size || await reread([...ids]) || asked !== question ? true : null
  }

  /** Reads these records again; those that have left the list go. Answers the others by id, or null when some could not be read. */
  async function reread(ids: readonly string[]): Promise<ReadonlyMap<string, ListRecord> | null> {
    const asked = question
    const isCurrent = () => asked === question
    const reach = pager.reach()
    ids.forEach(id => touched.add(id))
    const last = rows.value.findLast(({ id }) => !touched.has(id))?.id
    const places = [...new Set(ids.map(pageOf))]
    const pages = new Map(await Promise.all(places.map(async page => [page, await load(page, isCurrent)] as const)))
    const read = [...pages.values()].flatMap(page => page ?? [])
    const missing = ids.filter(id => !read.some(record => record.id === id))
    const isEmpty = pages.get(1)?.length === 0
    // Some may be on another page by now: new ones move the others on.
    const moved = [...pages.values()].includes(null) ? null : isEmpty ? [] : await find(missing, read[0]?.id ?? last, last)
    if (!moved || !isCurrent()) return null

    const fresh = new Map([...read, ...moved].map(record => [record.id, record]))
    const entered = state.more ? [] : ids.filter(id => !isShown(id)).flatMap(id => fresh.get(id) ?? [])
    rows.value = [...rows.value.map(record => fresh.get(record.id) ?? record), ...entered]
    const isGone = ({ id }: ListRecord) => missing.includes(id) && !fresh.has(id)
    const hasGone = rows.value.some(isGone)
    // The server has them further down than all that was read. Here, they stay in their places.
    const behind = moved.slice(moved.findIndex(({ id }) => id === last) + 1).filter(({ id }) => isShown(id))
    if (hasGone || behind.length) pager.moveUp(behind.length, reach)
    if (hasGone || behind.length && state.loading) await pager.drop(isGone, pages)
    return fresh
  }

  /**
   * Those of them that the list still has, in its order, and with them the `last` one that was read. The server tells by what to find them
   * with any record that is there.
   */
  async function find(ids: readonly string[], present = ids[0]!, last?: string): Promise<readonly ListRecord[] | null> {
    if (!ids.length) return []
    const idField = idFields.get(entity) || await readIdField(entity, present)
    if (!idField) return null
    const questions = inPages(last ? [last, ...ids] : ids).map((some): FilterGroup => ({ type: 'OR', filters: some.map(id => equals(idField, id)) }))
    const replies = await Promise.all(questions.map(ask))
    const failed = replies.find(({ success }) => !success)
    return failed ? tell(failed.msg) : replies.flatMap(({ data }) => data.data)
  }

  return { ...pager, start, follow, reread }
}

/** Null once the user was told why nobody knows it. */
async function readIdField(entity: string, id: string): Promise<string | null> {
  const { success, data, msg } = await req_genericEntityGetEntityData(entity, id)
  return success && data.idFieldName || tell(success ? lackingText : msg)
}
