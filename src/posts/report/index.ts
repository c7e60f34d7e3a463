/*
 * Defines the weekly, monthly and daily reports on one shared base, which packs summary and plan
 * into a single JSON text and takes them apart again. The three differ in their titles and in the
 * period they start with: a word for week and month, a date for the day.
 */
import type { ItemType } from '../itemType.ts'
import { translate } from '@/core/translate.ts'
import { formatDate } from '@/utils/dates.ts'
import { readJson } from '@/utils/readJson.ts'

/** What somebody did and will do, for their superior. */
const report = {
  kind: 'Fresh',
  asksSuperior: true,
  read({ text, named }) {
    // What cannot be read as two texts is shown as it is.
    const { sumUp = '', plan = '' } = readJson<{ sumUp?: string; plan?: string }>(text('content')) ?? { sumUp: text('content') }
    // `content` and `plan` replace the values that `readItem` has set before.
    return {
      content: sumUp,
      plan,
      report: {
        start: text('reportStartTime').slice(0, 10),
        end: text('reportEndTime').slice(0, 10),
        reviewer: named('reportApprover'),
        isReviewed: text('reportStatus') !== '0',
      },
    }
  },
  mistake: ({ person }) => person ? undefined : translate('dynamic.Approver'),
  // Mirrors `read`: the draft's text goes out as `sumUp`.
  send: ({ text, plan, person }) => ({ content: JSON.stringify({ plan, sumUp: text }), reportApprover: person?.id }),
} satisfies Partial<ItemType>

export default [
  { ...report, type: '4', name: '周报', titles: ['本周总结', '下周计划'], start: () => ({ period: 'thisWeek' }) },
  { ...report, type: '5', name: '月报', titles: ['本月总结', '下月计划'], start: () => ({ period: 'thisMonth' }) },
  {
    ...report,
    type: '6',
    name: '日报',
    titles: ['今天总结', '明日计划'],
    titlesOnCard: ['今日总结', '明日计划'],
    // Computed when a draft starts, not when the module loads.
    start: () => ({ period: formatDate(Date.now()) }),
    edit: item => ({ period: item.report?.end }),
  },
] satisfies ItemType[]
