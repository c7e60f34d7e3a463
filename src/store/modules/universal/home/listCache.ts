import { type Ref, ref, shallowRef } from 'vue'
import type { useListRows } from './list.ts'
import { useUniversalScreen } from './screen.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { storage } from '@/core/storage.ts'
import { type Category, onlyEverything } from '@/record/categories.ts'
import type { FilterLabel, ScreenField } from '@/record/filterScreen.ts'
import type { TableRow } from '@/record/rows.ts'
import { deepClone } from '@/utils/deepClone.ts'
import { pageSize } from '@/utils/pager.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** The list was opened from a chart, and keeps the category that the chart made. */
    isChart: boolean
  }
}

/** A list as it was when it was closed. Its first rows stand in until they are loaded anew. */
export interface ClosedList {
  list_sort_content: Category[]
  keyword: string
  form_type: number
  lineList: readonly TableRow[]
  totalData: string[]
  screenShow: ScreenField[]
  screenFilters: FilterCondition[]
  screenString: FilterLabel[]
  searchFielName: string
  /** Whether it showed the customers of this week. */
  is_type: boolean
}

export function useListCache(entity: Ref<string>, rows: ReturnType<typeof useListRows>) {
  const screen = useUniversalScreen()
  const cacheData = shallowRef<Record<string, ClosedList>>({})
  /** The entity whose closed list was brought back for the page that opens next. */
  const restored = ref('')
  /** The key of the page whose list this is; a list that opens above another one takes over. */
  const listPage = ref(0)

  function closedList({ is_type }: { is_type: boolean }): ClosedList {
    const { screenShow, screenFilters, screenString, searchFielName } = screen
    return {
      list_sort_content: rows.list_sort_content.value,
      keyword: rows.keyword.value,
      form_type: rows.form_type.value,
      lineList: rows.lineList.value.slice(0, pageSize),
      totalData: rows.totalData.value,
      screenShow: deepClone(screenShow),
      screenFilters,
      screenString,
      searchFielName,
      is_type,
    }
  }

  const SAVE_CACHE_DATA = (opening: { is_type: boolean }) =>
    void (cacheData.value = { ...cacheData.value, [entity.value]: closedList(opening) })

  /** Brings a closed list back, its filter included, before its page opens. */
  function ALLOCATION({ obj, entity: name }: { obj: Record<string, ClosedList>; entity: string }) {
    const closed = obj[name]
    if (!closed) return
    entity.value = name
    restored.value = name
    rows.list_sort_content.value = closed.list_sort_content
    rows.keyword.value = closed.keyword
    rows.form_type.value = closed.form_type
    rows.lineList.value = closed.lineList
    rows.totalData.value = closed.totalData
    screen.entity = name
    screen.SAVE_SCREEN_AllS({ searchData: deepClone(closed.screenShow), searchFielName: closed.searchFielName })
    screen.SAVE_SCREENFILTERS({ list: closed.screenFilters, string: closed.screenString })
  }

  const RESET_CACHE_DATA = () => void (cacheData.value = {})

  /**
   * A list starts clean, unless it was brought back as it had been closed. Answers whether it was.
   * The category of a chart is kept: the chart put it there before it opened the list.
   */
  function openList(name: string, page: number): boolean {
    const isRestored = restored.value === name
    const categories = rows.list_sort_content.value
    if (!isRestored) closeList()
    if (storage.get('isChart')) rows.list_sort_content.value = categories
    restored.value = ''
    listPage.value = page
    entity.value = name
    return isRestored
  }

  function closeList() {
    rows.pager.stop()
    screen.UNINSTALL()
    screen.SHOW_SCREEN(false)
    restored.value = ''
    listPage.value = 0
    rows.form_type.value = 1
    rows.keyword.value = ''
    rows.columnSingle.value = ''
    rows.list.value = []
    rows.lineList.value = []
    rows.gridLayout.value = []
    rows.totalData.value = []
    rows.list_sort_content.value = onlyEverything()
  }

  return { cacheData, restored, listPage, closedList, SAVE_CACHE_DATA, ALLOCATION, RESET_CACHE_DATA, openList, closeList }
}
