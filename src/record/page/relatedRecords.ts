import { computed, reactive, ref, shallowRef } from 'vue'
import { fiveMinutes, formLayoutsOf, relatedColumns, rightsOn, settingOf, settings } from '../entity/entities.ts'
import { checkPasswords } from '../entity/passwords.ts'
import { askedFields, tableFields } from '../list/layout.ts'
import { createRecordPager } from '../list/recordPager.ts'
import { colorFinder, countIn, totalsLines } from '../list/rows.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { tell } from '@/core/tell.ts'
import { notice, pause, rememberPage } from '@/platform/index.ts'
import type { ListRecord, RecordPage, TotalData } from '@/services/advQuery.ts'
import { req_advUniversalRelationsData } from '@/services/universal/lists.ts'
import { type RelatedList, setRelationTriggerUpdate } from '@/services/universal/records.ts'

const postFields = 'systemTypeCode,finished,content,createdBy,createdOn'

/** The fields of records that are drawn as cards. All others have the columns that their company chose. */
const cardFields: Record<string, string | undefined> = {
  Activity: postFields,
  Approval: postFields,
  Contact: 'contactName,jobTitle,mobilePhone,address',
}

interface RelatedOptions {
  tab: RelatedList
  record: { id: string; reload(): Promise<boolean> }
  /** Called when the user may not see the records, or does not know their password. */
  leave(): void
}

export type RelatedRecords = ReturnType<typeof createRelatedRecords>

export function createRelatedRecords({ tab, record, leave }: RelatedOptions) {
  const { menuName: entity, referenceFieldName } = tab
  /** The user may see them. That is asked once for as long as the record is open. */
  const isOpen = ref(false)
  const totalData = shallowRef<TotalData>()
  const colorOf = shallowRef(colorFinder([]))
  /** Those that the rows were asked with: others would look empty. */
  const fields = shallowRef(tableFields(relatedColumns.known[entity]))
  const isVirtual = computed(() => settings[entity]?.entityType === 1)
  const pager = createRecordPager({ entity, load, ask: only => query(1, only) })
  let readAt = 0
  let isLooking = false
  /** Unknown while the first page is on its way, and of a list that was not read to its end, where the server tells no number. */
  const count = computed(() => {
    if (pager.state.loading === 'first') return undefined
    return countIn(totalData.value) ?? (pager.state.more ? undefined : pager.rows.value.length)
  })

  const asked = () => cardFields[entity] ?? askedFields(entity, fields.value)

  const query = (page: number, only?: FilterGroup) =>
    req_advUniversalRelationsData(entity, asked(), referenceFieldName, record.id, '', page, true, only)

  async function load(page: number, isCurrent: () => boolean): Promise<readonly ListRecord[] | null> {
    if (page === 1 && !(await enter(isCurrent) && await prepare())) return null
    // Without a field that leads to this record, the server would answer with all records.
    if (!asked() || !referenceFieldName && !isVirtual.value) return []
    const { success, data, msg } = await query(page)
    if (!isCurrent()) return null
    return success ? rowsIn(data) : tell(msg)
  }

  function rowsIn({ data, totalData: totals, pickList = [] }: RecordPage) {
    totalData.value = totals
    colorOf.value = colorFinder(pickList)
    return data
  }

  function refresh() {
    readAt = Date.now()
    return pager.refresh()
  }

  /**
   * Colleagues may have added some since. Nobody has asked for these: a failure is not told, and whoever has gone on meanwhile keeps
   * their place.
   */
  async function lookAgain(isAtTop: () => boolean): Promise<void> {
    const rows = pager.rows.value
    const mayChange = () => pager.state.loading !== 'first' && isAtTop()
    if (isLooking || !rows.length || !mayChange() || Date.now() < readAt + fiveMinutes) return
    isLooking = true
    const { success, data } = await quietly(() => query(1))
    // A server in trouble is not asked at every scroll.
    if (!success) await pause(5000)
    isLooking = false
    if (!success || !mayChange()) return
    // The answer may be older than what has changed since.
    if (pager.rows.value !== rows) return lookAgain(isAtTop)
    readAt = Date.now()
    void pager.refresh(new Map([[1, rowsIn(data)]]))
  }

  async function enter(isCurrent: () => boolean): Promise<boolean | null> {
    const isStillHere = rememberPage()
    // Asked ahead. Entities with a password refuse that, and are asked again after it.
    if (!cardFields[entity]) void relatedColumns.of(entity)
    const [setting, right] = await Promise.all([settingOf(entity), rightsOn(entity)])
    if (!isCurrent() || !isStillHere()) return false
    const failure = [setting, right].find(({ success }) => !success)
    if (failure && failure.reason !== 'refused') return tell(failure.msg)
    if (failure) await notice(failure.msg)
    else isOpen.value ||= await checkPasswords(entity, setting.data)
    if (!isOpen.value) leave()
    return isOpen.value
  }

  async function prepare(): Promise<true | null> {
    void formLayoutsOf(entity)
    if (isVirtual.value) await compute()
    if (cardFields[entity]) return true
    const { success, data, msg } = await relatedColumns.of(entity)
    if (!success) return tell(msg)
    fields.value = tableFields(data)
    return true
  }

  /** The server works the rows of a virtual entity out when somebody looks at them. Only then it can count them. */
  async function compute() {
    const { success, msg } = await setRelationTriggerUpdate(record.id, entity)
    if (success) void record.reload()
    else tell(msg)
  }

  return reactive({
    entity, isOpen, isVirtual, fields, count, colorOf,
    totals: computed(() => totalsLines(totalData.value)),
    records: pager.rows,
    state: pager.state,
    refresh,
    lookAgain,
    next: pager.next,
    stop: pager.stop,
    follow: pager.follow,
  })
}
