/** A module of the dashboard. The server describes it by kind and chart, the cards read `type`, `class_type` and `list`. */
export interface DashboardModule {
  cid?: string
  type?: string
  name?: string
  id?: string
  label?: string
  size?: string | number
  children?: unknown[]
  analysisId?: string
  chartType?: string
  class_type?: string
  /** The best three stand under the chart. */
  open_rank?: boolean
  /** The title of the card, where it differs from the name. */
  sub_name?: string
  /** No figure leads the others. */
  main_show?: boolean
  /** Nor do they share a row by threes. */
  inOrder?: boolean
  dataPlate?: { name: string; id: string }[]
  /**
   * Number cards hold an array here, charts a single entry.
   */
  list?: PortalEntry[] | PortalEntry
  img?: string
  image?: string
  show?: boolean
  actions?: unknown[]
}

export interface PortalEntry {
  portalName?: string
  portalId?: string
}

/**
 * The list is part of the key, so cards of the same name stay apart; the key changes when the list
 * does.
 */
export const moduleKey = ({ name, list }: DashboardModule) => `${name} ${JSON.stringify(list)}`

const picture = '/static/common-img/home_config/sys.png'

const types: Record<string, string> = {
  applicationList: 'apply', incomeDetails: 'money', messageList: 'msg', dataPlate: 'number',
}

const chartClasses: Record<string, string> = {
  ORDER: 'column', CLUSTER_BAR: 'column', BAR: 'column', BAR2: 'bar', PIE: 'ring', LINE: 'line',
  FUNNEL: 'funnel', ECHARTS_FUNNEL: 'funnel', GAUGE: 'gauge', LINE_MIX_BAR: 'mix',
}

/**
 * Replaces the arrays within `boards` and returns nothing. Joining has to come before shaping:
 * `shapeModule` turns 'NUMBER' into 'number', and `joinNumbers` would then find no pairs.
 */
export function processData(boards: Record<string, DashboardModule[]>) {
  for (const [key, modules] of Object.entries(boards)) {
    boards[key] = joinNumbers(modules).map(shapeModule)
  }
}

/**
 * Changes the module it is given and returns the same object.
 */
export function shapeModule(module: DashboardModule): DashboardModule {
  module.show = true
  module.img ??= picture
  // A known `cid` decides over the type that came along; any other module keeps its own type.
  module.type = types[module.cid ?? ''] ?? module.type
  // Its type is 'number' by now, so the branch for 'NUMBER' below leaves this list alone.
  if (module.cid === 'dataPlate') {
    module.list = (module.dataPlate ?? []).map(entry => ({ ...entry, portalName: entry.name, portalId: entry.id }))
  }
  if (module.type === 'NUMBER') {
    Object.assign(module, { type: 'number', list: [numberEntry(module)], image: picture, actions: [] })
  }
  if (module.type === 'CHART') {
    module.type = 'chart'
    module.list = { portalName: module.name, portalId: module.analysisId }
    // PIE becomes 'ring'; a chart type that is not in the table keeps the class it came with.
    module.class_type = chartClasses[module.chartType ?? ''] ?? module.class_type
  }
  return module
}

const numberEntry = ({ name, cid }: DashboardModule): PortalEntry => ({ portalName: name, portalId: cid })

/**
 * Pairs neighbours from left to right: five numbers in a row give cards of two, two and one. A
 * number next to other kinds stays alone.
 */
function joinNumbers(modules: readonly DashboardModule[]) {
  const cards: DashboardModule[] = []
  for (let index = 0; index < modules.length; index++) {
    const first = modules[index]!
    const second = modules[index + 1]
    if (first.type === 'NUMBER' && second?.type === 'NUMBER') {
      cards.push(numberCard(first, second))
      // The second number is used up; without this step it would also begin the next card.
      index++
    } else {
      cards.push(first)
    }
  }
  return cards
}

/**
 * The card goes by the first number's id, `cid`, size and label. Its type is already 'number', so
 * that `shapeModule` does not cut the list down to one entry.
 */
const numberCard = (first: DashboardModule, second: DashboardModule): DashboardModule => ({
  size: first.size,
  id: first.id,
  label: first.label,
  cid: first.cid,
  children: [],
  name: `${first.name},${second.name}`,
  type: 'number',
  list: [numberEntry(first), numberEntry(second)],
  img: picture,
  show: true,
  actions: [],
})
