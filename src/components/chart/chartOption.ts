import type { EChartsCoreOption } from 'echarts/core'
import { $symbol, symbols } from '@/utils/tools/texts.ts'

export type ChartKind = 'column' | 'stack' | 'bar' | 'line' | 'mix' | 'ring' | 'pie' | 'funnel' | 'gauge'

/** What a company may want otherwise. */
export interface ChartSettings {
  /** The names of categories, and their lines. */
  categories?: AxisSettings
  values?: AxisSettings
  hidesLabels?: boolean
  labelSize?: number
  /** Lines lead from point to point. */
  isStraight?: boolean
  /** Of a gauge: where it begins and ends, and how broad it is. */
  range?: [least: number, most: number]
  width?: number
}

export interface AxisSettings {
  grid: 'solid' | 'dashed' | 'none'
  line: boolean
  ticks: boolean
  labels: boolean
}

export interface ChartData {
  categories: string[]
  /** Each value stands at the position of its category; null where there is none. */
  series: { name: string; data: (number | null)[] }[]
}

/** The colours of the present theme, which a drawing cannot take from the style sheet. */
export interface ChartColors {
  parts: string[]
  text: string
  soft: string
  faint: string
  line: string
  surface: string
}

type Drawer = (data: ChartData, colors: ChartColors, settings: ChartSettings) => EChartsCoreOption

/** Whole numbers stay whole, amounts have two decimals. */
const exactNumber = (value: number) => Number.isInteger(value) ? symbols(value) : $symbol(value)

/** Large amounts are read in units of ten thousand. */
const shortNumber = (value: number) => Math.abs(value) < 10_000 ? exactNumber(value) : `${symbols(Math.round(value / 1000) / 10)}万`

/** Stacked values reach as far as their sums. */
const heights = ({ categories, series }: ChartData) => categories.flatMap((_, index) => [1, -1].map(sign =>
  series.reduce((sum, { data }) => sum + sign * Math.max(0, sign * (data[index] ?? 0)), 0)))

/** From where to where values are drawn: with some room around them, and never less than reaches them all. */
export function valueRange(kind: ChartKind, data: ChartData): [least: number, most?: number] {
  const values = kind === 'stack' ? heights(data) : data.series.flatMap(series => series.data).filter(value => value !== null)
  const [smallest, largest] = [Math.min(0, ...values), Math.max(0, ...values)]
  if (kind === 'bar') return [smallest, Math.max(30, largest)]
  // What is more fills it.
  if (kind === 'gauge') return [0, 100]
  if (kind === 'mix') return [smallest, largest]
  if (kind === 'line') {
    const top = Math.max(...values)
    // Its upper end the axis finds itself.
    return [top < 0 ? Math.min(smallest, top - 100) : smallest]
  }
  const room = smallest && data.series.length === 1 ? 100 : 0
  return [smallest - room, largest && largest + 10]
}

const legend = (colors: ChartColors) => ({
  icon: 'circle',
  itemWidth: 8,
  itemHeight: 8,
  textStyle: { color: colors.soft, fontSize: 11 },
  // Where there are more names than room.
  pageIconSize: 10,
  pageIconColor: colors.soft,
  pageIconInactiveColor: colors.line,
  pageTextStyle: { color: colors.soft, fontSize: 11 },
})

const gridLine = ({ line }: ChartColors, grid: AxisSettings['grid']) =>
  ({ show: grid !== 'none', lineStyle: { color: line, type: grid === 'none' ? undefined : grid } })

const categoryAxis = (
  categories: string[], colors: ChartColors, { grid: lines, line, ticks, labels }: AxisSettings = { grid: 'none', line: true, ticks: false, labels: true },
) => ({
  type: 'category',
  data: categories,
  axisTick: { show: ticks, lineStyle: { color: colors.line } },
  axisLine: { show: line, lineStyle: { color: colors.line } },
  splitLine: gridLine(colors, lines),
  axisLabel: { show: labels, color: colors.soft, fontSize: 11, width: 64, overflow: 'truncate', hideOverlap: true },
})

const valueAxis = (
  [min, max]: [number, number?], colors: ChartColors, { grid: lines, line, ticks, labels }: AxisSettings = { grid: 'dashed', line: false, ticks: false, labels: true },
) => ({
  type: 'value',
  min,
  max,
  splitNumber: 4,
  minInterval: 1,
  // Where the range ends on an odd number, the grid has no line there.
  axisLine: { show: line, lineStyle: { color: colors.line } },
  axisTick: { show: ticks, lineStyle: { color: colors.line } },
  axisLabel: { show: labels, color: colors.faint, fontSize: 10, formatter: shortNumber, showMinLabel: !min || undefined, showMaxLabel: max === undefined },
  splitLine: { ...gridLine(colors, lines), showMaxLine: max === undefined },
})

/** Chinese characters reach a little lower than they are measured. */
const grid = (top: number, right = 4) => ({ top, right, bottom: 2, left: 0, outerBoundsMode: 'same', outerBoundsContain: 'axisLabel' })

/** In whole numbers as soon as a fraction tells nothing any more. */
const labelText = (value: number) => symbols(Math.abs(value) < 1000 ? value : Math.round(value))

/** What stands above the highest and the last point needs room, too. */
function labelledGrid({ series }: ChartData, { hidesLabels, labelSize = 10 }: ChartSettings) {
  const longest = Math.max(...series.flatMap(({ data }) => data.map(value => labelText(value ?? 0).length)))
  return grid(10 + labelSize, hidesLabels ? undefined : Math.max(4, longest * labelSize * 0.28 - 12))
}

/** Above its point. */
const valueLabel = (colors: ChartColors, { hidesLabels, labelSize = 10 }: ChartSettings = {}) => ({
  show: !hidesLabels,
  position: 'top',
  color: colors.soft,
  fontSize: labelSize,
  // Figures that touch would read as one; the taller column keeps its own.
  minMargin: 4,
  formatter: ({ value }: { value: number }) => labelText(value),
})

function columns(data: ChartData, colors: ChartColors, settings: ChartSettings, kind: 'column' | 'stack' | 'mix'): EChartsCoreOption {
  const isAlone = data.series.length === 1
  return {
    grid: isAlone ? labelledGrid(data, settings) : grid(32),
    legend: { ...legend(colors), show: !isAlone, type: 'scroll', top: 0, right: 0 },
    xAxis: categoryAxis(data.categories, colors, settings.categories),
    yAxis: valueAxis(valueRange(kind, data), colors, settings.values),
    series: data.series.map((series, index) => kind === 'mix' && !index ? { ...series, type: 'line' } : {
      ...series,
      type: 'bar',
      stack: kind === 'stack' ? 'all' : undefined,
      barMaxWidth: 28,
      barGap: '15%',
      itemStyle: { borderRadius: kind === 'stack' ? 0 : [3, 3, 0, 0] },
      label: isAlone ? valueLabel(colors, settings) : undefined,
      labelLayout: { hideOverlap: true },
    }),
  }
}

const line: Drawer = (data, colors, settings) => ({
  grid: labelledGrid(data, settings),
  xAxis: categoryAxis(data.categories, colors, settings.categories),
  yAxis: valueAxis(valueRange('line', data), colors, settings.values),
  series: data.series.map(series => ({
    ...series,
    type: 'line',
    smooth: !settings.isStraight,
    symbol: 'circle',
    symbolSize: 7,
    lineStyle: { width: 3 },
    label: valueLabel(colors, settings),
    labelLayout: { hideOverlap: true },
  })),
})

/** They are cut where they stand: whoever holds a bar asks for its whole name. */
function barNames(categories: string[], colors: ChartColors) {
  const axis = categoryAxis(categories, colors)
  return { ...axis, inverse: true, axisLabel: { ...axis.axisLabel, formatter: (name: string) => name.slice(0, 5) } }
}

const bar: Drawer = (data, colors) => ({
  grid: grid(0, 48),
  xAxis: valueAxis(valueRange('bar', data), colors),
  yAxis: barNames(data.categories, colors),
  series: data.series.map(series => ({
    ...series,
    type: 'bar',
    barWidth: 15,
    itemStyle: { borderRadius: 8 },
    label: { ...valueLabel(colors), position: 'right' },
  })),
})

const slicesOf = ({ categories, series }: ChartData) => categories.map((name, index) => ({ name, value: series[0]!.data[index]! }))

/** What the client has summed up itself has no records of its own behind it. */
export const others = '其它'

const ring: Drawer = (data, colors) => {
  const slices = slicesOf(data)
  const total = slices.reduce((sum, { value }) => sum + value, 0)
  const textOf = (value: number) => `${exactNumber(value)}(${(value / total * 100 || 0).toFixed(2)}%)`
  return {
    legend: {
      ...legend(colors),
      selectedMode: false,
      orient: 'vertical',
      left: 0,
      top: 'middle',
      itemGap: 12,
      formatter: (name: string) =>
        `${name.length > 6 ? `${name.slice(0, 5)}…` : name}  ${textOf(slices.find(slice => slice.name === name)!.value)}`,
    },
    title: {
      text: shortNumber(total),
      subtext: data.series[0]!.name,
      left: '79%',
      top: 'middle',
      padding: 0,
      textAlign: 'center',
      itemGap: 2,
      textStyle: { color: colors.text, fontSize: 16 },
      subtextStyle: { color: colors.soft, fontSize: 10, width: 62, overflow: 'truncate' },
    },
    series: [{
      type: 'pie',
      data: slices.map(slice => slice.name === others ? { ...slice, itemStyle: { color: colors.faint } } : slice),
      left: '58%',
      radius: ['66%', '92%'],
      itemStyle: { borderColor: colors.surface, borderWidth: 2 },
      label: { show: false },
      emphasis: { scale: false },
      tooltip: { valueFormatter: textOf },
    }],
  }
}

const pie: Drawer = (data, colors, { hidesLabels, labelSize }) => ({
  series: [{
    type: 'pie',
    data: slicesOf(data),
    radius: '68%',
    itemStyle: { borderColor: colors.surface, borderWidth: 2 },
    label: { show: !hidesLabels, color: colors.text, fontSize: labelSize, formatter: '{b}\n{d}%', bleedMargin: 0 },
    labelLine: { length: 8, length2: 4, lineStyle: { color: colors.line } },
    emphasis: { scale: false },
  }],
})

const funnel: Drawer = (data, colors, { hidesLabels, labelSize }) => ({
  series: [{
    type: 'funnel',
    data: slicesOf(data),
    top: 4,
    bottom: 4,
    left: 0,
    width: '62%',
    gap: 2,
    itemStyle: { borderWidth: 0 },
    label: {
      show: !hidesLabels,
      color: colors.text,
      fontSize: labelSize,
      formatter: ({ name, value }: { name: string; value: number }) => `${name}  ${shortNumber(value)}`,
    },
    labelLine: { length: 12, lineStyle: { color: colors.line } },
  }],
})

const gauge: Drawer = (data, colors, { range, width = 16 }) => {
  const [min, max] = range ?? valueRange('gauge', data)
  const slices = slicesOf(data)
  const isAlone = slices.length === 1
  // It stays clear of the scale around it.
  const figureSize = Math.min(28, 170 / symbols(slices[0]?.value ?? 0).length)
  const [first = '', second = ''] = slices.map(({ name, value }) => `${name}: ${exactNumber(value)}`)
  return {
    title: {
      show: !isAlone,
      text: first,
      subtext: second,
      left: 'center',
      top: 'middle',
      textStyle: { color: colors.text, fontSize: 14 },
      subtextStyle: { color: colors.soft, fontSize: 12 },
    },
    series: [{
      type: 'gauge',
      min,
      max,
      startAngle: 225,
      endAngle: -45,
      radius: '100%',
      center: ['50%', '56%'],
      data: slices.map((slice, index) => ({ ...slice, itemStyle: { color: colors.parts[index] } })),
      progress: { show: true, width: width / slices.length, overlap: false },
      axisLine: { lineStyle: { width, color: [[1, colors.line]] } },
      axisTick: { show: false },
      splitLine: { show: false },
      // Large amounts would meet in the middle: their ends say enough, and for a single figure it says so itself.
      splitNumber: range ? 1 : 10,
      axisLabel: { show: !range || !isAlone, color: colors.faint, fontSize: 10, distance: width + 6, formatter: range && shortNumber },
      pointer: { show: false },
      detail: { show: isAlone, color: colors.text, fontSize: figureSize, offsetCenter: [0, 0], formatter: symbols },
      title: { show: isAlone, color: colors.soft, fontSize: 12, width: 86, overflow: 'truncate', offsetCenter: [0, '28%'] },
    }],
  }
}

const drawers: Record<ChartKind, Drawer> = {
  column: (data, colors, settings) => columns(data, colors, settings, 'column'),
  stack: (data, colors, settings) => columns(data, colors, settings, 'stack'),
  mix: (data, colors, settings) => columns(data, colors, settings, 'mix'),
  bar,
  line,
  ring,
  pie,
  funnel,
  gauge,
}

/** How a chart is drawn. It stands still: whoever looks at it wants to read. */
export const chartOption = (kind: ChartKind, data: ChartData, colors: ChartColors, settings: ChartSettings = {}): EChartsCoreOption => ({
  animation: false,
  color: colors.parts,
  tooltip: {
    trigger: ['ring', 'pie', 'funnel', 'gauge'].includes(kind) ? 'item' : 'axis',
    axisPointer: { type: 'shadow', shadowStyle: { color: colors.parts[0], opacity: 0.1 } },
    backgroundColor: colors.surface,
    borderColor: colors.line,
    textStyle: { color: colors.text, fontSize: 12 },
    valueFormatter: (value: unknown) => Number.isFinite(value) ? exactNumber(value as number) : '-',
    className: 'e-chart__tip',
    confine: true,
  },
  ...drawers[kind](data, colors, settings),
})
