import { computed, reactive, ref, shallowRef, toRefs } from 'vue'
import { all, type FeedQuery, filterTest, keywordTest } from './feedQuery.ts'
import type { FeedKind } from './item.ts'
import { createItemList } from './itemList.ts'
import { menus } from './menus.ts'
import { type FilterCondition, quoteLiteral } from '@/core/condition.ts'
import { signedInUser } from '@/core/session.ts'
import { getWeekStartDates } from '@/utils/dates.ts'

/** One way to narrow a feed; without a test, it shows everything. */
interface Choice {
  name: string
  test?: string
}

const states: readonly Choice[] = [
  { name: '全部审批' },
  { name: '已同意', test: 'finished=1' },
  { name: '已拒绝', test: 'finished=-1' },
  { name: '待审批', test: 'finished=0' },
  { name: '已取消', test: 'finished=2' },
]

/** Types are numbers, which the server compares as such. */
const codeOf = (menuURL: string) => /^\d+$/.test(menuURL) ? menuURL : quoteLiteral(menuURL)

/** Applications are divided by state, all others by type; tasks are of one type. */
function typesOf(kind: FeedKind): readonly Choice[] {
  if (kind === 'Approval') return states
  if (kind === 'Task') return []
  const [name, field] = kind === 'Fresh' ? ['全部动态', 'freshType'] : ['全部数据', 'systemTypeCode']
  return [{ name }, ...(menus[kind] ?? []).map(({ menuLabel, menuURL }) => ({ name: menuLabel, test: `${field}=${codeOf(menuURL)}` }))]
}

function tabsOf(kind: FeedKind): readonly Choice[] {
  if (kind === 'Fresh') return []
  if (kind !== 'Approval') return [{ name: '完成', test: 'finished=1' }, { name: '待办', test: 'finished=0' }]
  const me = quoteLiteral(signedInUser()?.userId ?? '')
  return [{ name: '全部' }, { name: '我审批的', test: `approverId=${me}` }, { name: '我提交的', test: `createdBy=${me}` }]
}

const basis: Record<FeedKind, string> = {
  Fresh: 'finished = 1',
  Activity: 'systemTypeCode {not in (3,4,5,6)}',
  Task: 'systemTypeCode=4',
  Approval: '1=1',
}

export const feedOrders = [
  { name: '最近更新', field: 'modifiedOn' },
  { name: '最近创建', field: 'createdOn' },
  { name: '最近完成', field: 'endTime' },
] as const

export const ordersOf = (kind: FeedKind) => kind === 'Activity' || kind === 'Task' ? feedOrders : feedOrders.slice(0, 2)

interface FeedOptions {
  kind: FeedKind
  title: string
  /** Only what was written this week. */
  ofThisWeek?: boolean
  /** Finds the records behind a chart. It takes the place of all other conditions until the user narrows the feed. */
  chartFilter?: string
}

export type Feed = ReturnType<typeof createFeed>

/** The items of one kind, with what the user chose to see of them. */
export function createFeed({ kind, title, ofThisWeek = false, chartFilter }: FeedOptions) {
  const chosen = reactive({ type: 0, tab: 0, order: 0, keyword: '', filters: [] as FilterCondition[] })
  const chart = ref(chartFilter)
  const types = computed(() => typesOf(kind))
  const tabs = shallowRef(tabsOf(kind))

  function criteria(): FeedQuery {
    const order = feedOrders[chosen.order]!.field
    if (chart.value) return { condition: chart.value, order: chosen.order ? order : undefined }
    const [monday, sunday] = getWeekStartDates()
    return {
      order,
      condition: all(
        basis[kind],
        ...ofThisWeek ? [`createdOn>'${monday} 00:00'`, `createdOn<'${sunday} 23:59'`] : [],
        filterTest(chosen.filters),
        tabs.value[chosen.tab]?.test,
        types.value[chosen.type]?.test,
        keywordTest(kind, chosen.keyword),
      ),
    }
  }

  const list = createItemList(kind, criteria)

  function choose(next: Partial<typeof chosen>) {
    Object.assign(chosen, next)
    // Sorting them leaves the records behind a chart as they are.
    if (!('order' in next)) chart.value = undefined
    return list.start()
  }

  return reactive({ kind, title, ofThisWeek, chart, types, tabs, list, ...toRefs(chosen), choose })
}
