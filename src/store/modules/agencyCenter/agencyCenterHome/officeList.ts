/*
 * Builds the list behind one office entry of the to-do centre. The owner sets `filters` to the
 * server's conditions, and `choose` changes class, order or keyword and starts the list again. The
 * list gets its query as a function over this state, so it reads the values current at that
 * moment.
 */
import { computed, reactive, shallowRef, toRefs } from 'vue'
import { feedOrders } from '@/posts/feed.ts'
import { all, keywordTest } from '@/posts/feedQuery.ts'
import type { FeedKind } from '@/posts/item.ts'
import { createItemList } from '@/posts/itemList.ts'
import type { TodoEntry } from '@/services/universal/approval.ts'

/** What each list is divided into; the server has a condition text for each part. */
const classNames: Record<FeedKind, Record<string, string>> = {
  Approval: {
    TO_BE_APPROVED_BY_ME: '待我审批', I_HAVE_APPROVED: '我已审批', I_INITIATED: '我发起的', AGREED: '已同意', REJECTED: '已拒绝',
  },
  Activity: { WHEN_I_FINISH: '待完成的', UN_ACCOMPLISHED: '未完成', FINISHED: '已完成', I_POSTED: '我发布的' },
  Task: {
    WHEN_I_FINISH: '待我完成', I_AM_IN_CHARGE: '我负责的', UN_ACCOMPLISHED: '未完成', FINISHED: '已完成', I_POSTED: '我发布的',
  },
  Fresh: {
    WHEN_I_REVIEW: '待我批阅', OVER_I_REVIEW: '我批阅的', I_POSTED: '我发布的', UN_APPROVED: '未批阅的', ALL: '全部动态',
  },
}

export type OfficeList = ReturnType<typeof createOfficeList>

/** A to-do list of posts, follow-ups, tasks or applications. */
export function createOfficeList(kind: FeedKind) {
  const filters = shallowRef<NonNullable<TodoEntry['filter']>>('')
  const chosen = reactive({ class: 0, order: 0, keyword: '' })
  /** A list with a single condition is not divided. */
  const classes = computed(() => typeof filters.value === 'string' ? [] : Object.entries(classNames[kind]))

  function condition(): string {
    const texts = filters.value
    if (typeof texts === 'string') return texts
    const [first] = classes.value[0]!
    // A class without a text falls back to the first one's: for an Activity with class 1, an empty
    // `UN_ACCOMPLISHED` yields the text of `WHEN_I_FINISH`. `chosen.class` must be a valid index,
    // or this throws.
    return texts[classes.value[chosen.class]![0]] || texts[first] || ''
  }

  const list = createItemList(kind, () => ({
    condition: all('1=1', keywordTest(kind, chosen.keyword), condition()),
    order: kind === 'Fresh' ? feedOrders[chosen.order]!.field : undefined,
  }))

  /** Asks a new question. */
  function choose(next: Partial<typeof chosen>) {
    // The choice must be stored before the start, which queries with it; what `next` leaves out
    // keeps its value.
    Object.assign(chosen, next)
    return list.start()
  }

  // `toRefs` ties the spread fields to `chosen`; a plain spread would copy them once and miss
  // later choices.
  return reactive({ kind, filters, classes, list, ...toRefs(chosen), choose })
}
