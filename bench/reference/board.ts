/*
 * Draws six charts with ECharts as the counterpart of the client's board. Nothing happens on
 * loading but the registration of the chart parts; the first change of the address calls draw,
 * which reads the token from the hash, asks for the data and sets up a chart for each reply.
 */
import { BarChart, FunnelChart, GaugeChart, LineChart, PieChart } from 'echarts/charts'
import { GridComponent, LegendComponent, TitleComponent, TooltipComponent } from 'echarts/components'
import { type EChartsCoreOption, init, use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'
import { whenAsked } from './whenAsked.ts'

// The core build of ECharts knows only what is registered here, so a new kind of chart in
// optionsOf also needs its class in this list.
use([
  BarChart, FunnelChart, GaugeChart, LineChart, PieChart, GridComponent, LegendComponent, TitleComponent, TooltipComponent, CanvasRenderer,
])

interface Item { name: string; value: number }

/** The six charts in the library's own looks. */
function optionsOf(items: Item[]): EChartsCoreOption[] {
  const names = { type: 'category', data: items.map(({ name }) => name) }
  const data = items.map(({ value }) => value)
  const label = { show: true }
  const common = { animation: false, tooltip: {} }
  // The position decides which reply a chart shows. The third is the bar chart with its axes
  // swapped, and the gauge takes the first item alone.
  return [
    { ...common, xAxis: names, yAxis: {}, series: [{ type: 'bar', data, label }] },
    { ...common, xAxis: names, yAxis: {}, series: [{ type: 'line', data, label }] },
    { ...common, xAxis: {}, yAxis: names, series: [{ type: 'bar', data, label }] },
    { ...common, legend: {}, title: { text: '订单' }, series: [{ type: 'pie', radius: ['60%', '90%'], data: items }] },
    { ...common, series: [{ type: 'funnel', data: items }] },
    { ...common, series: [{ type: 'gauge', data: items.slice(0, 1) }] },
  ]
}

async function draw() {
  const token = new URLSearchParams(location.hash.slice(1)).get('loginToken')
  // The six requests run side by side, and Promise.all keeps their order, so index 0 is the first
  // chart whichever reply comes first.
  const replies = await Promise.all(Array.from({ length: 6 }, async (_, index) =>
    (await (await fetch(`/gw/analysis/GetAnalysisExecute?loginToken=${token}&analysisId=${index}`)).json()).data.result as Item[]))
  replies.forEach((items, index) => {
    const surface = document.createElement('div')
    surface.style.cssText = 'width: 319px; height: 208px'
    document.body.append(surface)
    init(surface).setOption(optionsOf(items)[index]!)
  })
}

whenAsked(draw)
