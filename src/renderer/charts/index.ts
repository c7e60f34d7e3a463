import type { MaterialViews } from '../views.ts'
import DrawnChart from './DrawnChart.vue'
import DrawnFigures from './DrawnFigures.vue'
import DrawnGauge from './DrawnGauge.vue'
import DrawnMarkdown from './DrawnMarkdown.vue'
import DrawnTable from './DrawnTable.vue'

/** What a form shows of the records that the company has already. */
export const chartViews: MaterialViews = {
  ConfigChartBar: DrawnChart,
  ConfigChartLine: DrawnChart,
  ConfigChartPie: DrawnChart,
  ConfigChartFunnel: DrawnChart,
  ConfigChartGauge: DrawnGauge,
  ConfigChartIndicator: DrawnFigures,
  ConfigTable: DrawnTable,
  ConfigMarkdown: DrawnMarkdown,
}
