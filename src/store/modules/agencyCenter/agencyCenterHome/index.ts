/*
 * Keeps the to-do menu, which of its entries is selected, and one list per visited entry.
 * `GET_TO_DO_DATA` loads the menu and then has `SET_ENTITY` settle the selection, which creates
 * the list on the first visit and finds it again later. Entries of the `OA` module get an office
 * list, others a record list, so at most one of `list` and `office` is set. A session reset
 * empties it all.
 */
import { defineStore } from 'pinia'
import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { classesOf } from './classes.ts'
import { createOfficeList, type OfficeList } from './officeList.ts'
import { onSessionReset, rememberUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import type { FeedKind } from '@/posts/item.ts'
import { createRecordList, type RecordList } from '@/record/list/createRecordList.ts'
import { getToDoCenterMenus, type TodoGroup } from '@/services/universal/approval.ts'

interface Selection {
  module: string
  entity: string
}

/**
 * The entity alone would not do, as two modules may hold the same one; both maps and `classes`
 * share this key.
 */
const keyOf = ({ module, entity }: Selection) => `${module} ${entity}`

/** What waits for the user: the menu that the server sends, and a list for each of its entries. */
export const useAgencyCenterHome = defineStore('agencyCenter/agencyCenterHome', () => {
  const modules = shallowRef<readonly TodoGroup[]>([])
  const selection = ref<Selection>({ module: '', entity: '' })
  /** Each keeps its class, search, filter and first rows while others are shown. */
  const lists = shallowReactive(new Map<string, RecordList>())
  /** The same for what colleagues write to one another. */
  const offices = shallowReactive(new Map<string, OfficeList>())

  const module = computed(() => modules.value.find(({ type }) => type === selection.value.module))
  const entry = computed(() => module.value?.children.find(({ index }) => index === selection.value.entity))
  const list = computed(() => lists.get(keyOf(selection.value)))
  const office = computed(() => offices.get(keyOf(selection.value)))
  // Reads `classes` before its declaration, which works because a computed runs only when first
  // read. An entry without a record list counts as showing class 0.
  const classId = computed(() => classes.value.get(keyOf(selection.value))?.[list.value?.chosen ?? 0]?.id)
  const classes = computed(() => new Map(modules.value.flatMap(group =>
    group.children.map(child => [keyOf({ module: group.type, entity: child.index }), classesOf(group, child)]))))

  async function GET_TO_DO_DATA(): Promise<true | null> {
    const isStillThere = rememberUser()
    const { success, data, msg } = await getToDoCenterMenus()
    if (!isStillThere()) return null
    if (!success) return tell(msg)
    // Has to come before `SET_ENTITY`, which looks the selection up in the new menu and moves it
    // if its entry has gone.
    modules.value = data.menus
    SET_ENTITY(selection.value)
    return true
  }

  /** Shows another list; what is not named, or not there any more, gives way to the first that is. */
  function SET_ENTITY(wanted: Partial<Selection>) {
    // An entity named without its module is sought in the first group only. `{ module: 'OA' }`
    // opens the first entry of that group, and an empty menu leads to a selection of two empty
    // strings.
    const group = modules.value.find(({ type }) => type === wanted.module) ?? modules.value[0]
    const child = group?.children.find(({ index }) => index === wanted.entity) ?? group?.children[0]
    const next = { module: group?.type ?? '', entity: child?.index ?? '' }
    const key = keyOf(next)
    // `list` follows `selection`, so the old list must be closed before the selection changes
    // below.
    if (key !== keyOf(selection.value)) list.value?.close()
    if (child && next.module === 'OA') {
      if (!offices.has(key)) offices.set(key, createOfficeList(child.entityName as FeedKind))
      // Set on each selection, not just at creation, so that a reloaded menu brings its new
      // conditions. Record lists need no such step: they fetch their classes through a function.
      offices.get(key)!.filters = child.filter ?? ''
    } else if (child && !lists.has(key)) {
      const isApproval = next.module === 'Approval'
      lists.set(key, createRecordList({ entity: child.entityName, classes: () => classes.value.get(key) ?? [], dated: !isApproval }))
    }
    selection.value = next
  }

  onSessionReset(() => {
    modules.value = []
    selection.value = { module: '', entity: '' }
    lists.clear()
    offices.clear()
  })

  return { modules, selection, module, entry, list, office, classId, GET_TO_DO_DATA, SET_ENTITY }
})
