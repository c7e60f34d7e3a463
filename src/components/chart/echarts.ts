// Only the kinds and parts that `chartOption` draws; whoever needs another adds it here.
import { BarChart, FunnelChart, GaugeChart, LineChart, PieChart } from 'echarts/charts'
import { GridComponent, LegendComponent, TitleComponent, TooltipComponent } from 'echarts/components'
import { init as create, use } from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import { SVGRenderer } from 'echarts/renderers'

/** Charts are drawn as elements: bitmaps would take memory of their own, and be handed on anew whenever pages slide. */
const parts = [
  BarChart, FunnelChart, GaugeChart, LineChart, PieChart,
  GridComponent, LegendComponent, TitleComponent, TooltipComponent, LabelLayout, SVGRenderer,
]

/** A build keeps of a module what others call, and leaves out what it would do by itself. */
export const init: typeof create = (...place) => {
  use(parts)
  return create(...place)
}
