/*
 * Brings chart answers and layout styles into the form that the chart component takes. `shapeRows`
 * and `shapeGauge` prepare the data, and both read figures through `numberOf`; `kindOf` and
 * `settingsOf` derive the look from the style alone. Nothing is stored between calls.
 */
import type { ChartMaterial, RowsMaterial } from './cube.ts'
import type { AxisSettings, ChartData, ChartKind, ChartSettings } from '@/components/chart/chartOption.ts'
import type { ChartRow, ChartRows } from '@/services/charts.ts'
import { numberIn } from '@/utils/tools/numbers.ts'

const kinds = { ConfigChartBar: 'column', ConfigChartLine: 'line', ConfigChartPie: 'pie', ConfigChartFunnel: 'funnel' } as const

export const kindOf = ({ type, style }: RowsMaterial): ChartKind => 'isring' in style && style.isring ? 'ring' : kinds[type]

/** A text of letters is no point. */
function numberOf(value: ChartRow[string]): number | null {
  // Null keeps such a value apart from a real 0; the gauge turns it into 0 itself.
  const number = numberIn(value)
  return Number.isFinite(number) ? number : null
}

/** Rows become points; pies and funnels show the first figure alone. */
export function shapeRows({ data, fieldLabelList }: ChartRows, category: string, values: readonly string[]): ChartData {
  // A category that is null, empty or 0 reads "--". Each series has one entry per row, null
  // included, so its points stay in line with the categories.
  return {
    categories: data.map(row => String(row[category] || '--')),
    series: values.map(field => ({ name: fieldLabelList[field] ?? '--', data: data.map(row => numberOf(row[field])) })),
  }
}

/** The largest figure comes first, and says how far the gauge reaches unless its layout does. */
export function shapeGauge(data: ChartRow, labels: Record<string, string>, { tickshow, tick }: { tickshow: boolean; tick: { minval: string; maxval: string } }) {
  const figures = Object.entries(data).map(([field, value]) => ({ name: labels[field] ?? '--', value: numberOf(value) ?? 0 }))
  // Without figures this is -Infinity, nothing matches it, and the result is null.
  const most = Math.max(...figures.map(({ value }) => value))
  const leading = figures.find(({ value }) => value === most)
  if (!leading) return null
  // The next figure in the order of the data, not the next largest: 3, 9, 5 shows 9 and 3.
  // Comparing objects and not values keeps a second figure that equals the first.
  const [second] = figures.filter(figure => figure !== leading)
  const limit = (text: string) => tickshow && Number(text) || 0
  /** A gauge of nothing is empty, not half full. */
  const reach = most > 0 ? most : 1
  const [least, wanted] = [Math.max(0, limit(tick.minval)), limit(tick.maxval)]
  const shown = second ? [leading, second] : [leading]
  // Limits of the layout count only beside a second figure, and never cut off the largest. For 80
  // and 30 with ticks from 10 to 60 the range is 10 to 80; with ticks off it is 0 to 160. A single
  // 80 fills 0 to 80.
  return {
    data: { categories: shown.map(({ name }) => name), series: [{ name: '', data: shown.map(({ value }) => value) }] } satisfies ChartData,
    range: (second ? [least, wanted ? Math.max(wanted, reach) : reach * 2] : [0, reach]) as [number, number],
  }
}

interface AxisStyle { gridstyle: string; lineshow: boolean; tickshow: boolean; labelshow: boolean }

/**
 * An empty grid style means no grid, and one other than "solid" is drawn dashed.
 */
const axisOf = ({ gridstyle, lineshow, tickshow, labelshow }: AxisStyle): AxisSettings => ({
  grid: gridstyle === 'solid' ? 'solid' : gridstyle ? 'dashed' : 'none', line: lineshow, ticks: tickshow, labels: labelshow,
})

export function settingsOf({ style }: ChartMaterial): ChartSettings {
  // Styles differ by chart, so each group is added only if the style has its key; spreading
  // `false` adds nothing. A font size of 0 becomes 12, and a `rangesize` of 0 leaves the width
  // undefined.
  return {
    ...'xaxis' in style && { categories: axisOf(style.xaxis), values: axisOf(style.yaxis) },
    ...'datalabelshow' in style && { hidesLabels: !style.datalabelshow, labelSize: style.datalabel.fontsize || 12 },
    ...'linetype' in style && { isStraight: style.linetype === 'line' },
    ...'rangesize' in style && { width: style.rangesize || undefined },
  }
}
