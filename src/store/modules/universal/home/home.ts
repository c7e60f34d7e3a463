import { defineStore } from 'pinia'
import { ref } from 'vue'
import { tell } from '../../../tell.ts'
import { useBusyCounter } from './busyCounter.ts'
import { useCalls } from './calls.ts'
import { useFilterFields } from './filterFields.ts'
import { useListRows } from './list.ts'
import { useListCache } from './listCache.ts'
import { useRights } from './rights.ts'
import { useStatements } from './statements.ts'
import { onSessionReset } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { toast } from '@/platform/index.ts'
import { firstCategories, hasOwnCategories, nextCategories } from '@/record/categories.ts'
import { req_apiGridGridfilter } from '@/services/universal/lists.ts'

/** The list of any entity, and what all pages share about entities. */
export const useUniversalHome = defineStore('universal/home/home', () => {
  const entity = ref('')
  const entityName = ref('')
  const rights = useRights(entity)
  const rows = useListRows(entity, rights.entity_setting)
  const cache = useListCache(entity, rows)
  const filterFields = useFilterFields()
  const calls = useCalls()
  const { list_sort_content } = rows

  /** An approval changed records: the list loads once more when it is shown. */
  const is_examine = ref(false)
  /** Menus of feed types, kept for the detail pages and the to-do centre. */
  const cacheDatas = ref<Record<string, unknown>>({})

  const ENTITY_NAME = (name: string) => void (entity.value = name)
  const ENTITY_NAME_VALUE = (label: string) => void (entityName.value = label)
  const UPDATE_EXAMINE = (flag: boolean) => void (is_examine.value = flag)

  interface Opening { entity: string; is_type?: boolean }

  /** The categories of a list that opens. After a failure "全部" stays. */
  async function LIST_SORT(opening: Opening): Promise<true | null> {
    if (storage.get('isChart')) return true
    const reply = hasOwnCategories(opening.entity) ? null : await req_apiGridGridfilter(opening.entity)
    if (entity.value !== opening.entity) return null
    if (reply && !reply.success) toast(reply.msg)
    list_sort_content.value = firstCategories(reply?.success ? reply.data : [], opening)
    return reply && !reply.success ? null : true
  }

  /** The same when a list is refreshed, where the choice stays. */
  async function LIST_SORT1(opening: Opening): Promise<true | null> {
    if (storage.get('isChart')) return true
    const { success, data, msg } = await req_apiGridGridfilter(opening.entity)
    if (entity.value !== opening.entity) return null
    if (!success) return tell(msg)
    list_sort_content.value = nextCategories(data, opening, list_sort_content.value)
    return true
  }

  function SORT_DATA(index: number) {
    list_sort_content.value = list_sort_content.value.map((each, position) => ({ ...each, choose: position === index }))
  }

  onSessionReset(() => {
    cache.RESET_CACHE_DATA()
    cache.closeList()
    filterFields.settingData.value = {}
    cacheDatas.value = {}
    calls.SAVE_AWAIT_DIAL({ type: true, preselection: [] })
  })

  return {
    entity, entityName, is_examine, cacheDatas,
    ENTITY_NAME, ENTITY_NAME_VALUE, UPDATE_EXAMINE, LIST_SORT, LIST_SORT1, SORT_DATA,
    ...rights, ...rows, ...cache, ...filterFields, ...calls, ...useStatements(), ...useBusyCounter(),
  }
})
