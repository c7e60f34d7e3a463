/*
 * Shows what came in, what went out and what is left in a period. One answer is requested per side
 * through `useSum`, which may hand over the sum kept in storage, and the computed result joins
 * both. A watcher writes the two sums back under `totalCount`, and the stored start date decides
 * whether they may be shown later.
 */
import { computed, watch } from 'vue'
import { type MoneyRecords, ofPeriod, payments, receipts } from './kinds.ts'
import { storage } from '@/core/storage.ts'
import { req_EntityAnalysisField } from '@/services/home/bookkeeping.ts'
import { type Period, periodAt, type PeriodLength } from '@/utils/periods.ts'
import { amountIn, amountText } from '@/utils/tools/numbers.ts'
import { useAnswerTo } from '@/utils/useAnswer.ts'

/** The names under which the phone keeps the sums of the present day, week and month. They do not all mean what they say. */
const keptAs = {
  day: { income: 'today_hkPrice', expense: 'today_fkPrice' },
  week: { income: 'week_fkPrice', expense: 'week_hkPrice' },
  month: { income: 'month_fkPrice', expense: 'month_hkPrice' },
} as const

type Side = 'income' | 'expense'

declare module '@/core/storage.ts' {
  interface StoredValues {
    totalCount: Partial<Record<typeof keptAs[PeriodLength][Side], string>> & {
      /** The first day of each period when its sums were written. */
      since?: Partial<Record<PeriodLength, string>>
    }
  }
}

/** What came in and went out in a period; what nobody could tell is undefined. */
export function useSums(length: PeriodLength, period: () => Period, reloads: () => number) {
  const sides = { income: useSum('income', receipts()), expense: useSum('expense', payments) }

  function useSum(side: Side, records: MoneyRecords) {
    const { entity, amount } = records
    const key = keptAs[length][side]
    const sum = useAnswerTo(
      () => [entity, amount, 'sum', ofPeriod(records, period().from, period().to)] as Parameters<typeof req_EntityAnalysisField>,
      req_EntityAnalysisField,
      reloads,
      () => {
        // A kept sum counts only if it was written for the same first day. If `since.day` is
        // yesterday's date, today's period gets undefined instead of yesterday's money.
        const { since, [key]: kept } = storage.get('totalCount') ?? {}
        return kept !== undefined && since?.[length] === period().from ? { [amount]: kept } : undefined
      },
    )
    const value = computed(() => sum.answer ? amountText(amountIn(sum.answer[amount])) : undefined)
    // A reload in the background does not count as waiting while an earlier or kept answer can be
    // shown.
    return { value, waits: computed(() => !!sum.loading && !sum.answer) }
  }

  // Both sides are written together because they share one date in `since`; with one still
  // unknown, an old sum would pass as current. Past periods are left out, since the keys hold only
  // the present one.
  watch([sides.income.value, sides.expense.value], ([income, expense]) => {
    const { from } = period()
    if (income === undefined || expense === undefined || from !== periodAt(length).from) return
    const kept = storage.get('totalCount')
    const { income: incomeKey, expense: expenseKey } = keptAs[length]
    storage.set('totalCount', { ...kept, [incomeKey]: income, [expenseKey]: expense, since: { ...kept?.since, [length]: from } })
  })

  return computed(() => {
    const [income, expense] = [sides.income.value.value, sides.expense.value.value]
    return {
      income,
      expense,
      left: income === undefined || expense === undefined ? undefined : amountText(Number(income) - Number(expense)),
      waits: sides.income.waits.value || sides.expense.waits.value,
    }
  })
}
