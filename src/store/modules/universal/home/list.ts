import { computed, type Ref, ref, shallowRef } from 'vue'
import { useMy } from '../../my/index.ts'
import { layoutMode, layoutStorage } from './layoutStorage.ts'
import { type ListLayout, loadLayout } from './layouts.ts'
import { useUniversalScreen } from './screen.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { globalData } from '@/core/globalData.ts'
import { signedInUser } from '@/core/session.ts'
import { navigateBack, notice, toast } from '@/platform/index.ts'
import { type Category, onlyEverything } from '@/record/categories.ts'
import { type ColumnSort, listCondition, listSort } from '@/record/listQuery.ts'
import {
  businessUnit, type CardArea, type CardRow, cardRow, cardRowId, colorFinder, editedCard, editedTableRow, type EditedValues,
  sortColumns, type TableRow, tableRow, tableRowId, totalsLines,
} from '@/record/rows.ts'
import type { ListRecord, PickListColors } from '@/services/advQuery.ts'
import type { EntitySetting } from '@/services/universal/entities.ts'
import { req_advUniversalEntityList } from '@/services/universal/lists.ts'
import { createPager } from '@/utils/pager.ts'

export interface ListRequest {
  entity: string
  page_no?: number
  /** 1 cards, 2 table. */
  form_type?: number
  /** Names joined by ",": the rows carry only these fields. */
  fields?: string
  /** The caller's own conditions; with `isParseSeniorFilterJson2Sql` false they are the whole condition. */
  classFieldName?: Partial<FilterGroup>
  isParseSeniorFilterJson2Sql?: boolean
}

/** The server's text for an entity that this user may not see any more. */
const hiddenEntity = '隐藏'

type Row = CardRow | TableRow

const isTableRow = (row: Row): row is TableRow => !!row[0] && 'fieldName' in row[0]
export const rowId = (row: Row | undefined) => row && (isTableRow(row) ? tableRowId(row) : cardRowId(row))

/** The rows of the list that is shown, and how they are loaded. */
export function useListRows(entity: Ref<string>, entity_setting: Record<string, EntitySetting>) {
  const screen = useUniversalScreen()

  /** 1 cards, 2 table. */
  const form_type = ref(1)
  const gridLayout = shallowRef<CardArea[]>([])
  const list = shallowRef<readonly CardRow[]>([])
  const lineList = shallowRef<readonly TableRow[]>([])
  const totalData = ref<string[]>([])
  const pickList = shallowRef<PickListColors[]>([])
  const colorOf = computed(() => colorFinder(pickList.value))
  const keyword = ref('')
  const keywordHistory = ref('')
  const list_sort_content = ref<Category[]>(onlyEverything())
  const columnLayout = ref<ColumnSort[]>([])
  const columnSingle = ref<ColumnSort | ''>('')
  const list_index = ref(0)
  /** Of the record page that was shown last; 1 came from the list. */
  const pageIndex = ref<number | string>('')
  /** False keeps a list that could not be shown out of the cache. */
  const is_cacheDate = ref(true)

  const rows = computed<readonly Row[]>({
    get: () => form_type.value === 2 ? lineList.value : list.value,
    set(next) {
      if (form_type.value === 2) lineList.value = next as readonly TableRow[]
      else list.value = next as readonly CardRow[]
    },
  })

  const pager = createPager<Row>({ rows, key: rowId, load: loadRows })

  async function loadRows(page_no: number, isCurrent: () => boolean): Promise<readonly Row[] | null> {
    const request = { entity: entity.value, form_type: form_type.value, page_no }
    const layout = await layoutFor(request)
    if (!layout || !isCurrent()) return null
    if (page_no === 1) LAYOUT(layout)
    if (!layout.fields.length) return []
    keywordHistory.value = keyword.value
    const page = await loadPage(request, layout)
    if (page && isCurrent()) {
      totalData.value = page.totalData
      pickList.value = page.pickList
    }
    return page && page.rows
  }

  /** One page for a caller that shows it itself; {} after a failure, which the user has been told. */
  async function UPDATE_LIST(request: ListRequest) {
    const mode = request.form_type ?? form_type.value
    entity.value = request.entity
    keywordHistory.value = keyword.value
    const layout = await layoutFor({ ...request, form_type: mode })
    const page = layout && await loadPage(request, layout)
    if (!page) return {}
    pickList.value = page.pickList
    return mode === 2 && page.rows.length
      ? { lineList: page.rows as TableRow[], lineListId: page.rows.map(rowId) as string[] }
      : { list: page.rows as CardRow[], totalData: page.totalData }
  }

  async function layoutFor({ entity: name, form_type: mode = 1 }: ListRequest): Promise<ListLayout | null> {
    const layout = await loadLayout(name, mode)
    if (!('failure' in layout)) return layout
    if (mode === 2) toast(layout.failure)
    else void leaveList(layout.failure)
    return null
  }

  async function leaveList(reason: string) {
    is_cacheDate.value = false
    if (await notice(reason)) navigateBack()
  }

  async function loadPage(request: ListRequest, layout: ListLayout) {
    const { entity: name, page_no = 1, fields, classFieldName, isParseSeniorFilterJson2Sql } = request
    const { group, extra } = listCondition({
      entity: name, categories: list_sort_content.value, screenFilters: screen.screenFilters, classFieldName,
    })
    const sort = listSort(name, layoutStorage.read(name, layoutMode(layout.mode), 'column') ?? '')
    const { success, data, msg } = await req_advUniversalEntityList(
      name, fields ?? layout.fields.join(','), undefined, extra, keyword.value, page_no, group,
      sort.field, sort.ascending, Date.now(), classFieldName, isParseSeniorFilterJson2Sql,
    )
    if (!success) {
      void tellFailure(msg)
      return null
    }
    return {
      rows: data.data.map(rowMaker(name, layout, fields)),
      totalData: totalsLines(data.totalData),
      pickList: data.pickList ?? [],
    }
  }

  async function tellFailure(reason: string) {
    if (!reason.includes(hiddenEntity)) return toast(reason)
    globalData.isLoad = true
    if (!await notice(reason)) return
    navigateBack()
    const my = useMy()
    await my.GET_CONFIGURATION_INFO({ confType: 'appHome', confEntity: '' })
    await my.getHomeLayout(0)
  }

  /** Shows what a layout offers for sorting, and for cards the layout itself. */
  function LAYOUT(layout: ListLayout) {
    const kept = layoutStorage.read(entity.value, layoutMode(layout.mode), 'column')
    const fields = layout.mode === 1
      ? layout.areas.flatMap(area => area.rows)
      : layout.columns.map(({ fieldName, fieldLabel }) => ({ name: fieldName, label: fieldLabel }))
    const hasDates = entity.value !== businessUnit && entity_setting[entity.value]?.entityType !== 1
    columnSingle.value = kept ?? ''
    columnLayout.value = sortColumns(fields, hasDates).map(each => each.sortField === kept?.sortField ? kept : each)
    if (layout.mode === 1) gridLayout.value = layout.areas
  }

  /** Gets the layout that the next load needs, beside other things that it waits for; `isNew` asks the server again. */
  const prepareLayout = ({ isNew = false } = {}) => loadLayout(entity.value, form_type.value, isNew)

  /** Sorts by a column from now on, also when the list is opened again. */
  function COLUMN_SINGLE(column: ColumnSort) {
    layoutStorage.keep(entity.value, layoutMode(form_type.value), 'column', column)
    columnSingle.value = column
  }

  let openedId: string | undefined

  /** Remembers which record was opened: by its id, because the list may load again below the record's page. */
  function UPDATE_INDEX(index: number) {
    list_index.value = index
    openedId = rowId(rows.value[index])
  }

  /** Shows what was saved in the record that was opened from this list. */
  function EDIT_UPDATE_LIST(values: EditedValues) {
    if (Number(pageIndex.value) !== 1) return
    const { imgBucketDomain = '' } = signedInUser() ?? {}
    rows.value = rows.value.map(row => {
      if (!openedId || rowId(row) !== openedId) return row
      return isTableRow(row) ? editedTableRow(row, values) : editedCard(row as CardRow, values, imgBucketDomain)
    })
  }

  return {
    list_index, pageIndex, UPDATE_INDEX, EDIT_UPDATE_LIST,
    form_type, gridLayout, list, lineList, totalData, pickList, colorOf, keyword, keywordHistory, list_sort_content,
    columnLayout, columnSingle, is_cacheDate, rows, pager, UPDATE_LIST, prepareLayout, COLUMN_SINGLE,
  }
}

function rowMaker(entity: string, layout: ListLayout, fields?: string): (record: ListRecord) => Row {
  if (layout.mode === 1) {
    const cells = layout.areas.flatMap(area => area.rows)
    const context = { entity, imgBucketDomain: signedInUser()?.imgBucketDomain ?? '' }
    return record => cardRow(record, cells, context)
  }
  if (!fields) return record => tableRow(record, layout.columns)
  const wanted = fields.split(',')
  const columns = layout.columns.filter(({ fieldName }) => wanted.includes(fieldName))
  return record => tableRow(record, [...columns, { fieldLabel: 'ID', fieldName: 'id' }])
}
