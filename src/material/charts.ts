import { copied, type Field, type Fields, fixed, flag, flagOrNone, list, number, part, text, texts, values } from './fields.ts'
import { cubeFilters, isFilterTree } from './filters.ts'
import { controlLabel, fieldList, materialName, methodItem, modifier, wideCss } from './parts.ts'

const relateField = part({ mainfield: text(), relatedatasource: text(), relatefield: text() })

export const cubeRelate = part({ type: text(), relatefields: list(relateField) })

/** Which data sources of the form feed a chart, and what restricts them. The rows are those of the first. */
const cube = {
  datasourcetype: text<'single' | 'multi' | ''>(),
  datasource: texts,
  datasource_relate: cubeRelate,
  filtercondition: {
    fresh: cubeFilters.fresh,
    read: (given: unknown) => cubeFilters.read(isFilterTree(given) ? given : null),
  },
  use_filtercondition: flag(),
  isbind: flag(),
}

export const sorts = part({ type: text(), field: text() })
const aggregate = text()

const valueFormat = part({ type: text<'numerical' | 'percent' | ''>(), decimal: number(), unit: text() })

const formatBase = part({
  type: text<'numerical' | 'percent' | 'strings' | ''>(),
  decimal: number(),
  unit: text(),
  template: text(),
})

const numberFormat = part({ ...formatBase.fields, thousand: flag() })

const tableFormat = part({
  ...numberFormat.fields,
  type: text<'numerical' | 'percent' | 'strings' | 'time' | ''>(),
  timemode: text(),
})

/** `types` names the empty values that `str` replaces: "null", "string" or "0". */
export const replaces = part({ types: values<string>(), str: text() })

const dressed = <Base extends Fields>(base: Base) =>
  ({ base: part(base), prefix_str: text(), suffix_str: text(), replaces })

const textFormat = part(dressed(formatBase.fields))

/** `field` is the name of a data source and of one of its fields, joined by "."; `accurate` how the server groups it. */
const source = { field: text(), accurate: text() }

const titled = { titlealias: text() }

export const categoryItem = part({ ...source, calculate: part({ sorts }), format: textFormat })

const colours = { labelshow: flag(true), forward_color: text(), reverse_color: text() }

export const seriesItem = part({
  ...source,
  calculate: part({ sorts, aggregate }),
  format: numberFormat,
  sequence: part({ reference_axis: ['major', text()], ...colours }),
  other: part({ tooltip_text: text(), ...titled }),
})

export const funnelItem = part({ ...seriesItem.fields, format: formatBase, sequence: part(colours) })

export const measureItem = part({ ...source, calculate: part({ aggregate }), format: valueFormat, other: part(titled) })

export const indicatorItem = part({ ...measureItem.fields, format: textFormat, other: part({ visible: flag(), ...titled }) })

export const compareItem = part({ ...indicatorItem.fields, format: valueFormat })

export const bizStyle = part({
  scope: text(),
  fontcolor: text(),
  fontweight: text(),
  bgcolor: text(),
  statecolor: text(),
  filters: list(part({ fieldname: text(), opera: text(), valuetype: text(), values: values() })),
})

export const columnStyle = part({
  fontcolor: text(),
  width: text(),
  bgcolor: text(),
  textalign: text(),
  sortbtn_show: flag(true),
  tooltip_head: text(),
  textencry: flag(),
  hidden: flag(),
  maxline: number(1),
})

export const tableColumn = part({
  ...source,
  calculate: part({ sorts, aggregate, isgroup: flag(), isstats: flag() }),
  format: part(dressed(tableFormat.fields)),
  column: columnStyle,
  bizstyle: list(bizStyle),
  other: part(titled),
})

export const statsItem = part({
  field: text(),
  type: text(),
  only_curpage: [false, flagOrNone],
  format: part(dressed(numberFormat.fields)),
  other: part(titled),
})

export const pivotValue = part({
  field: text(),
  calculate: part({ sorts, aggregate }),
  format: textFormat,
  bizstyle: list(bizStyle),
  other: part(titled),
})

export const pivotRow = part({ field: text() })

const items = <T>(item: Field<T>) => part({ list: list(item) })

const categories = <T>(item: Field<T>) =>
  part({ ...cube, category_axis: items(categoryItem), serieslist: items(item), sortcombi: fieldList })

/** Charts and tables share their first keys. */
const chart = <Own extends Fields>(name: string, label: string, own: Own, hint = '请输入') => part({
  visible: copied(true),
  banprint: flag(),
  css: wideCss,
  sortindex: copied(-1),
  name: materialName.with({ text: name }),
  description: copied(''),
  label: controlLabel.with({ text: label, placeholder_text: hint }),
  methods: list(methodItem),
  modifier,
  ...own,
})

const frame = { height: [300, number()], allowexport: flag(), allowrefresh: [true, flag()] } as const

const shown = [true, flag()] as const

const axisText = part({
  fontcolor: ['rgba(23, 26, 29, 0.4)', text()],
  fontsize: [12, number()],
})

const axis = part({
  labelshow: shown,
  tickshow: shown,
  gridstyle: text<'solid' | 'dotted' | ''>(),
  lineshow: shown,
  label: axisText,
})

const axes = { xaxis: axis, yaxis: axis.with({ gridstyle: 'solid' }) }

const plot = { ...frame, xaxisshow: shown, yaxisshow: shown, datalabelshow: shown, legendshow: shown }

const labelSize = { fontsize: [12, number()] } as const

const lineSeries = categories(seriesItem)

export const charts = {
  ConfigTable: chart('表格组件', '表格', {
    datasource: part({
      ...cube,
      columnlist: items(tableColumn),
      sortcombi: fieldList,
      statslist: items(statsItem),
    }),
    setting: part({
      viewmode: text('split'),
      fixedhead: shown,
      fixedcolumn: [0, number(1)],
      allowexport: flag(),
      allowrefresh: flag(),
      pagination: part({
        show: flag(),
        pagesize: number(10),
        align: text('left'),
        issingle: flag(),
        pagesize_select: flag(),
      }).newWith({ show: true }),
    }),
  }, ''),
  ConfigTableCrossPivot: chart('交叉透视表组件', '交叉透视表', {
    datasource: part({
      ...cube,
      fieldlist: items(pivotValue),
      defaultconfig: part({ row: list(pivotRow), col: fixed<never[]>([]) }),
    }),
    setting: part({}),
  }, ''),
  ConfigChartBar: chart('柱状图形组件', '柱状图形', {
    datasource: lineSeries,
    style: part({ ...plot, ...axes, datalabel: part({ ...labelSize, position: ['middle', text()] }) }),
  }),
  ConfigChartLine: chart('折线图形本组件', '折线图形', {
    datasource: lineSeries,
    style: part({
      ...plot,
      linetype: ['line', text<'line' | 'spline' | ''>()],
      showarea: flag(),
      ...axes,
      datalabel: part(labelSize),
    }),
  }),
  ConfigChartPie: chart('饼状图形本组件', '饼状图形', {
    datasource: categories(measureItem),
    style: part({
      ...frame,
      datalabelshow: shown,
      isring: flag(),
      datalabel: part({ showline: shown, align: ['outer', text()], ...labelSize }),
    }),
  }),
  ConfigChartGauge: chart('仪表盘图形本组件', '仪表盘图形', {
    datasource: part({
      ...cube,
      gaugefield: items(measureItem),
      gauge_assisfield: items(measureItem),
      sortcombi: fieldList,
    }),
    style: part({
      ...frame,
      tickshow: shown,
      rounded: shown,
      pivotshow: shown,
      rangesize: [16, number()],
      radius: [95, number()],
      innerradius: [90, number()],
      tick: part({ minval: text(), maxval: text() }),
    }),
  }),
  ConfigChartFunnel: chart('漏斗图形本组件', '漏斗图形', {
    datasource: categories(funnelItem),
    style: part({
      ...frame,
      dynamicheight: flag(),
      transpose: flag(),
      datalabelshow: shown,
      datalabel: part(labelSize),
    }),
  }),
  ConfigChartIndicator: chart('指标卡组件', '指标卡', {
    datasource: part({
      ...cube,
      indicatorlist: items(indicatorItem),
      comparelist: items(compareItem),
      sortcombi: fieldList,
    }),
    style: part({
      model: ['model01', text()],
      cuttingline: flag(),
      contentalign: ['left', text()],
      columnsize: part({ mobile: [2, number()], pc: [4, number()] }),
    }),
  }),
}
