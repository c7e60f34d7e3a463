import { computed, reactive, ref, shallowRef } from 'vue'
import { builtIn } from '../entity/builtIn.ts'
import { categories as served, layouts, searches, settingOf, settings } from '../entity/entities.ts'
import { categoryStrip, type Choice, chosenCategory } from './categories.ts'
import { createFilter } from './filter.ts'
import { askedFields, cardFields, type ListField, type ListMode, sortableFields, tableFields } from './layout.ts'
import { keepOrder, keptOrder, type Order } from './orders.ts'
import { listCondition, listOrder } from './query.ts'
import { createRecordPager } from './recordPager.ts'
import { colorFinder, totalsLines } from './rows.ts'
import type { FilterGroup } from '@/core/condition.ts'
import { tell } from '@/core/tell.ts'
import { modal } from '@/platform/index.ts'
import { equals, type ListRecord } from '@/services/advQuery.ts'
import { isHiddenEntity } from '@/services/refusals.ts'
import { type ListCategory, req_advUniversalEntityList } from '@/services/universal/lists.ts'
import { withoutMarks } from '@/utils/calls/numbers.ts'
import type { RecordChange } from '@/utils/changes.ts'
import { pageSize } from '@/utils/pager.ts'
import { accountIn } from '@/utils/tools/account.ts'
import type { TreeNode } from '@/utils/tree.ts'

/** A tree that narrows a chosen category, such as the classes of products. */
export interface ListGroups {
  field: string
  tree: readonly TreeNode[]
  /** Empty for all. */
  chosen: string
  load(): Promise<void>
}

interface ListOptions {
  entity: string
  /** For whoever asked for this week's customers. */
  ofThisWeek?: boolean
  category?: ListCategory
  /** What a to-do list is divided into, in place of the entity's categories. */
  classes?: () => readonly ListCategory[]
  /** Its rows tell when they were changed last: that may be in a field that the list does not show. */
  dated?: boolean
  groups?: ListGroups
  /** The table has these columns, whatever the entity's layout says, and opens first. */
  columns?: readonly ListField[]
  /** Called when the user may no longer see the entity; without this, they are only told so. */
  hidden?: (reason: string) => void
}

export type RecordList = ReturnType<typeof createRecordList>

export function createRecordList({ entity, ofThisWeek, category, classes, dated, groups, columns, hidden = tell }: ListOptions) {
  const { isUndated, hiddenField, categories: ownCategories } = builtIn(entity)
  const asksCategories = !category && !classes
  /** What these lists are sorted by is kept apart from the list of all records. */
  const sortedAs = classes ? `todo ${entity}` : columns ? `columns ${entity}` : entity
  /** The server works such an entity out: it is a table whose records have no pages. */
  const isVirtual = computed(() => settings[entity]?.entityType === 1)
  const hasDates = computed(() => !isUndated && !isVirtual.value)
  const mode = ref<ListMode>(columns ? 'table' : 'cards')
  const keyword = ref('')
  const order = shallowRef(keptOrder(sortedAs, mode.value))
  const filter = createFilter(entity)
  const choice = shallowRef<Choice>()
  const totals = shallowRef<string[]>([])
  const colorOf = shallowRef(colorFinder([]))

  const fields = computed(() => mode.value === 'cards'
    ? cardFields(layouts.cards.known[entity])
    : columns ?? tableFields(layouts.table.known[entity]))
  const categories = computed(() =>
    classes?.() ?? (category ? [category] : categoryStrip(entity, served.known[entity], ofThisWeek)))
  const chosen = computed(() => chosenCategory(categories.value, choice.value))
  const sortable = computed(() => sortableFields(fields.value, hasDates.value))

  /** The first rows of earlier questions, to be shown until they are loaded anew. */
  const seen = new Map<string, readonly ListRecord[]>()
  const question = () =>
    JSON.stringify([chosen.value, groups?.chosen, mode.value, keyword.value, filter.applied.conditions, order.value])

  /** What the first page was found by, and the others are: the keyword, or the number that it stands for. */
  let sought = ''

  const pager = createRecordPager({ entity, load, ask: only => query(sought, 1, only) })
  const records = computed(() => hiddenField && mode.value === 'cards'
    ? pager.rows.value.filter(record => record[hiddenField] !== '是')
    : pager.rows.value)

  function query(text: string, page: number, only?: FilterGroup) {
    const { group, extra } = listCondition({
      entity,
      category: categories.value[chosen.value]?.filter,
      chosen: filter.applied.conditions,
      within: groups?.chosen ? [equals(groups.field, groups.chosen)] : [],
    })
    const { name, ascending } = listOrder(entity, order.value)
    const asked = askedFields(entity, fields.value, dated && hasDates.value)
    return req_advUniversalEntityList(
      entity, asked, undefined, extra, text, page, group, name, ascending, Date.now(), undefined, true, only,
    )
  }

  async function load(page: number, isCurrent: () => boolean): Promise<readonly ListRecord[] | null> {
    if (page === 1 && !await prepare(isCurrent)) return null
    if (!fields.value.length) return []
    const asked = question()
    let text = page === 1 ? withoutMarks(keyword.value) : sought
    let reply = await query(text, page)
    const number = accountIn(text)
    // Phones copy numbers with blanks and their country. Imported ones may be stored so: what was typed comes first.
    if (page === 1 && number !== text && reply.success && !reply.data.data.length && isCurrent()) {
      text = number
      reply = await query(text, page)
    }
    if (!isCurrent()) return null
    const { success, data, msg } = reply
    if (!success) {
      (isHiddenEntity(msg) ? hidden : tell)(msg)
      return null
    }
    const { data: found, totalData, pickList = [] } = data
    totals.value = totalsLines(totalData)
    colorOf.value = colorFinder(pickList)
    if (page > 1) return found
    sought = text
    seen.set(asked, found)
    return found
  }

  async function prepare(isCurrent: () => boolean): Promise<true | null> {
    const [layout, strip] = await Promise.all([
      layouts[mode.value].of(entity), !asksCategories || ownCategories ? null : served.of(entity),
      // Without an answer, it has dates as nearly all have.
      dated && !settings[entity] && settingOf(entity),
    ])
    if (!isCurrent()) return null
    if (strip && !strip.success) tell(strip.msg)
    if (!layout.success) return tell(layout.msg)
    pick(chosen.value)
    // The company may have taken the field away since.
    if (!sortable.value.some(({ name }) => name === order.value?.name)) order.value = undefined
    return true
  }

  /** Until then, there is room for them beside the list. */
  const areGroupsAsked = ref(!groups)

  /** Set after `learn`: what that has just read is not read again. */
  let isFresh = false

  /** Asks ahead for what the first query needs. Failures are told when that needs it. */
  function learn() {
    if (layouts.cards.known[entity]) return
    isFresh = true
    void layouts.cards.of(entity)
    void searches.of(entity)
    if (asksCategories && !ownCategories) void served.of(entity)
  }

  /** True when layout or categories have changed since they were read last. */
  async function renew(asksAll: boolean): Promise<boolean> {
    const changes = await Promise.all([
      layouts[mode.value].renew(entity), asksCategories && (asksAll || !ownCategories) && served.renew(entity),
    ])
    return changes.includes(true)
  }

  async function reload(asksAll: boolean): Promise<boolean> {
    const isKnown = !isFresh && layouts[mode.value].known[entity]
    isFresh = false
    seen.clear()
    void groups?.load().then(() => { areGroupsAsked.value = true })
    const loading = pager.refresh()
    return isKnown && await renew(asksAll) ? pager.refresh() : loading
  }

  function follow(changes: readonly RecordChange[]) {
    if (changes.length) seen.clear()
    return pager.follow(changes)
  }

  /** An entity without cards is shown as a table. Who asked for cards is told so first. */
  async function leaveEmptyCards(isAsked: boolean) {
    if (mode.value === 'table' || fields.value.length || !layouts.cards.known[entity]) return
    if (!isAsked || await modal({ content: '移动端未布局', confirmText: '切换表格' })) await switchMode()
  }

  const pick = (index: number) =>
    void (choice.value = { name: categories.value[index]!.filterName, among: categories.value.length })

  function setMode(next: ListMode) {
    mode.value = next
    order.value = keptOrder(sortedAs, next)
  }

  async function open() {
    if (isVirtual.value) setMode('table')
    void filter.load()
    await reload(false)
    await leaveEmptyCards(false)
  }

  /** The rows of an earlier answer to the same question stand until the new one is there. */
  function ask() {
    const loading = pager.start()
    pager.rows.value = seen.get(question()) ?? []
    return loading
  }

  async function switchMode() {
    setMode(mode.value === 'cards' ? 'table' : 'cards')
    await pager.start()
    await leaveEmptyCards(true)
  }

  return reactive({
    entity, isVirtual, mode, keyword, order, filter, groups, areGroupsAsked, fields, sortable, categories, chosen, records, totals, colorOf,
    state: pager.state,
    next: pager.next,
    learn,
    open,
    refresh: () => reload(true),
    restart: pager.start,
    switchMode,
    /** Groups are those of the chosen category: the next one starts with all. */
    choose(index: number) {
      pick(index)
      if (groups) groups.chosen = ''
      return ask()
    },
    narrow(group: string) {
      groups!.chosen = group
      return ask()
    },
    search(text: string) {
      keyword.value = text
      return pager.start()
    },
    sort(next: Order) {
      keepOrder(sortedAs, mode.value, next)
      order.value = next
      return pager.start()
    },
    follow,
    reread: pager.reread,
    /** The first records stay, for when the list is opened again. */
    close() {
      pager.stop()
      pager.rows.value = pager.rows.value.slice(0, pageSize)
    },
  })
}
