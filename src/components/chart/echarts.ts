// Only the kinds and parts that `chartOption` draws; whoever needs another adds it here.
import { BarChart, FunnelChart, GaugeChart, LineChart, PieChart } from 'echarts/charts'
import { GridComponent, LegendComponent, TitleComponent, TooltipComponent } from 'echarts/components'
import { init, use } from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import { CanvasRenderer } from 'echarts/renderers'

use([
  BarChart, FunnelChart, GaugeChart, LineChart, PieChart,
  GridComponent, LegendComponent, TitleComponent, TooltipComponent, LabelLayout, CanvasRenderer,
])

export { init }
