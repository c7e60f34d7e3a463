import { computed, type Ref, ref, shallowReactive, watch } from 'vue'
import { builtIn } from '../entity/builtIn.ts'
import { createRelatedRecords, type RelatedRecords } from './relatedRecords.ts'
import type { EntityRecordData, RelatedList } from '@/services/universal/records.ts'

export type RecordTab = RelatedList

export const information: RecordTab = { menuName: 'Information', name: '基本信息', referenceFieldName: '' }

/** Tabs have no id, and their order may change. */
export const tabKey = ({ menuName, referenceFieldName }: RecordTab) => `${menuName} ${referenceFieldName}`

/** The server has two names for these entities. */
const entityNames: Record<string, string | undefined> = { event: 'Activity', approval: 'Approval' }

export function tabsOf(entity: string, data: EntityRecordData | undefined): RecordTab[] {
  const relations = builtIn(entity).isAlone ? [] : data?.ReadMenu ?? []
  // Some servers list the record itself, too.
  const others = relations.filter(({ menuName }) => menuName !== information.menuName)
  return [information, ...others.map(tab => shallowReactive({ ...tab, menuName: entityNames[tab.menuName] ?? tab.menuName }))]
}

interface TabbedRecord {
  entity: string
  id: string
  reload(): Promise<boolean>
}

/** A tab that was opened stays as it is: its rows, and that the user knew its password. */
export function createRecordTabs(record: TabbedRecord, data: Ref<EntityRecordData | undefined>) {
  const opened = shallowReactive(new Map<string, RelatedRecords>())
  const chosen = ref(tabKey(information))
  const tabs = computed(() => tabsOf(record.entity, data.value))
  const tab = computed(() => tabs.value.find(other => tabKey(other) === chosen.value) ?? information)
  const related = computed(() => opened.get(tabKey(tab.value)))
  /** The tab before the present one. The user is led back there if they may not see the new one. */
  let last = information

  function openTab(next: RecordTab) {
    related.value?.stop()
    if (!related.value || related.value.isOpen) last = tab.value
    const key = tabKey(next)
    chosen.value = key
    if (next === information) return
    if (!opened.has(key)) opened.set(key, createRelatedRecords({ tab: next, record, leave: () => openTab(last) }))
    // Whatever the tab counted: colleagues may have added some since.
    void opened.get(key)!.refresh()
  }

  // The record tells a number, too, but the one that counts is that of the rows below it.
  watch([tab, () => related.value?.count], ([shown, count]) => { if (count !== undefined) shown.num = count })

  return { tabs, tab, related, openTab }
}
