import { type ChartData, type ChartKind, others } from '@/components/chart/chartOption.ts'
import type { AnalysisItem, AnalysisReply } from '@/services/home/workbench.ts'
import { amountIn } from '@/utils/tools/numbers.ts'

interface Row { name: string; value: number }

/** What a phone shows of a long row. */
const most = 5

const decimals = (value: number) => String(value).split('.')[1]?.length ?? 0

/** Amounts add up as on paper: 0.1 and 0.2 are 0.3. */
const add = (a: number, b: number) => Number((a + b).toFixed(Math.max(decimals(a), decimals(b))))

/** Items of the same name are one. */
function merge(items: readonly AnalysisItem[]): Row[] {
  const rows = new Map<string, number>()
  for (const { name, value } of items) rows.set(name, add(rows.get(name) ?? 0, amountIn(value) || 0))
  return [...rows].map(([name, value]) => ({ name, value }))
}

export const rank = (items: readonly AnalysisItem[]) => merge(items).toSorted((a, b) => b.value - a.value)

const oneSeries = (rows: readonly Row[], name = ''): ChartData =>
  ({ categories: rows.map(row => row.name), series: [{ name, data: rows.map(row => row.value) }] })

/** The largest slices stay readable when the small ones share one. */
function slices(rows: readonly Row[]): Row[] {
  const rest = rows.slice(most).reduce((sum, { value }) => add(sum, value), 0)
  return [...rows.slice(0, most), ...rest > 0 ? [{ name: others, value: rest }] : []]
}

/** A series for each group, with every value at its own category. */
function seriesOf(items: readonly AnalysisItem[], categories: readonly string[]): ChartData['series'] {
  const groups = [...new Set(items.map(({ group = '' }) => group))]
  return groups.map(name => {
    const values = new Map(merge(items.filter(({ group = '' }) => group === name)).map(row => [row.name, row.value]))
    return { name, data: categories.map(category => values.get(category) ?? null) }
  })
}

/** Rankings begin with the best, all else ends with the newest. */
const inView = (names: string[], type: string) => type === 'ORDER' ? names.slice(0, most) : names.slice(-most)

/** What a card's chart draws of an analysis; null when there is nothing to draw. */
export function shapeAnalysis(kind: ChartKind, reply: AnalysisReply, ranked = false): { kind: ChartKind; data: ChartData } | null {
  const { result: items = [], sName, level, type } = reply
  const rows = merge(items)
  if (!rows.length) return null
  const names = rows.map(({ name }) => name)

  if (kind === 'ring') return { kind, data: oneSeries(slices(ranked ? rank(items) : rows), sName) }
  if (kind === 'funnel') return { kind, data: oneSeries(rows, sName) }
  if (kind === 'gauge') return { kind, data: oneSeries([{ ...rows[0]!, value: Math.floor(rows[0]!.value) }], sName) }
  if (kind === 'mix') return { kind, data: { categories: names, series: seriesOf(items, names).slice(0, most) } }
  if (kind === 'column' && level?.startsWith('twoLevelSort')) {
    const categories = inView(names, type)
    const series = seriesOf(items, categories)
    if (series.length > 1) return { kind: level === 'twoLevelSortStack' ? 'stack' : 'column', data: { categories, series } }
  }
  return ['column', 'line', 'bar'].includes(kind) ? { kind, data: oneSeries(rows.slice(0, most), sName) } : null
}
