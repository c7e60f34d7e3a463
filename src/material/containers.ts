import {
  completed, copied, type Field, fixed, flag, flagOrNone, type Held, isRecord, list, number, numberOrNone, part, text, texts,
  textsAndNumbers, values,
} from './fields.ts'
import { isFilterTree, sourceFilters } from './filters.ts'
import {
  allowBreakLabel, backgroundCss, childCss, controlLabel, type ExpressionItem, gridDataSource, inlineLabel,
  linkFormDataSource, materialName, methodItem, paddingCss, paddings, titleLabel, wideCss,
} from './parts.ts'

/** Stands for the materials inside a container; the reader puts them there. */
export interface Child {
  gid: string
  type: string
}
const children = fixed<Child[]>([])

const entityDataSource = part({
  name: text(),
  type: text<'entity' | 'dropdownlist' | 'subject' | ''>(),
  /** The form's record belongs to the entity of the main one. */
  ismain: flagOrNone,
  entityname: text(),
  fieldname: text(),
  typename: text(),
  showfield: text(),
  /** Missing after reading when the layout has a condition of another shape. */
  filtercondition: {
    fresh: sourceFilters.fresh,
    read: (given: unknown) => !given || isFilterTree(given) ? sourceFilters.read(given) : undefined,
  },
  linkmain_field: text(),
  primarykey: text(),
  sortField: text(),
  ascending: flag(true),
})

const namedValue = { name: text(), value: text() }

const webServiceDataSource = part({
  name: text(),
  type: text<'webservice'>('webservice'),
  ismain: flagOrNone,
  url: text(),
  method: text(),
  params: list(part(namedValue)),
  responseFit: text(),
  parts: list(part({ ...namedValue, title: text() })),
})

export type DataSource = Held<typeof entityDataSource> | Held<typeof webServiceDataSource>

export const dataSource: Field<DataSource> = {
  fresh: entityDataSource.fresh,
  read: given => (isRecord(given) && given.type === 'webservice' ? webServiceDataSource : entityDataSource).read(given),
}

export const bizRuleFilter = part({
  id: text(),
  splicetype: text(),
  opera: text(),
  /** The gid of the material whose value is tested. */
  componentid: text(),
  /** With "component" the values are gids of other materials. */
  valuetype: text(),
  values: values<string | number>(),
})

const svConfig = part({
  type: text(),
  componentid: text(),
  list: list(part({ componentid: text(), values: textsAndNumbers })),
})

export const bizRuleAction = part({
  id: text(),
  type: text(),
  /** The gids of the materials that it works on. */
  values: values<string>(),
  svconfig: svConfig,
})

export type BizRuleFilter = Held<typeof bizRuleFilter>
export type BizRuleAction = Held<typeof bizRuleAction>

/** Conditions and actions stay as the layout has them; only what they lack is added. */
export const bizRule = part({
  id: text(),
  name: text(),
  use: flag(),
  filters: completed(bizRuleFilter),
  actions: completed(bizRuleAction),
})

export type BizRule = Held<typeof bizRule>

export const formVariable = part({ id: text(), name: text(), description: text(), type: text(), data: text() })

export const collectItem = part({ field: text(), type: text(), title: text(), use: flag() })

export const columnWidth = part({ componentid: text(), type: text<'custompx' | 'custompc' | ''>(), customvalue: text() })

export const fixedColumn = part({ componentid: text(), place: text<'left' | 'right' | ''>() })

/** `column` is the number of grid tracks, `childids` the gids of what stands in the column. */
export const gridColumn = part({ column: numberOrNone, childids: texts })

const tabItem = part({ name: copied(''), tid: copied(''), childIds: copied<string[]>([]) })

const head = {
  visible: copied(true),
  banprint: flag(),
  css: wideCss,
  sortindex: copied(-1),
  name: materialName,
  description: copied(''),
}

export const containers = {
  ConfigContainerForm: part({
    css: part({
      ...paddings,
      width: part({ type: ['auto', text()], customvalue: text() }),
      print: part({
        pageformat_type: ['definite', text()],
        pageformat_value: ['a4', text()],
        orientation: ['portrait', text()],
        compress: [true, flagOrNone],
        unit: ['mm', text()],
      }),
    }),
    name: materialName.with({ text: '表单容器组件' }),
    description: copied(''),
    datasource: list(dataSource),
    label: inlineLabel.with({ show: false }).newWith({ text: '表单标题' }),
    expression: fixed<ExpressionItem[]>([]),
    methods: list(methodItem),
    columnsnum: copied(24),
    form: children,
    usesubmit: copied(true),
    childcss: childCss,
    bizrule: part({ rules: list(bizRule) }),
    variable: list(formVariable),
  }),
  /** Lines of a related entity; the children are the fields of one line. */
  ConfigSubForm: part({
    ...head,
    name: materialName.with({ text: '子表单容器组件' }),
    datasource: linkFormDataSource,
    label: controlLabel.with({ text: '子表单' }),
    methods: list(methodItem),
    children,
    collect: list(collectItem),
    operation: part({
      addmode_add: [true, flag()],
      addmode_del: [true, flag()],
      editmode_add: [true, flag()],
      editmode_del: [true, flag()],
      allow_check: [true, flag()],
    }),
    childcss: part({ list_minwidth: list(columnWidth), list_fixedcolumn: list(fixedColumn) }),
  }),
  ConfigSection: part({
    ...head,
    name: materialName.with({ text: '分组容器组件' }),
    columnsnum: copied(24),
    label: allowBreakLabel.with({ text: '分组' }),
    children,
    childcss: childCss,
    contentcss: paddingCss,
  }),
  /** `tabbarShow` is the `tid` of the tab shown first. */
  ConfigTabbar: part({
    ...head,
    name: materialName.with({ text: '分栏容器组件' }),
    columnsnum: copied(24),
    label: allowBreakLabel.with({ text: '分栏' }),
    methods: list(methodItem),
    tabbar: [[{ name: '分栏一', tid: 'f01', childIds: [] }, { name: '分栏二', tid: 'f02', childIds: [] }], list(tabItem)],
    tabbarShow: copied('f01'),
    children,
    childcss: childCss,
    contentcss: paddingCss,
  }),
  ConfigGridContainer: part({
    ...head,
    css: backgroundCss,
    name: materialName.with({ text: '栅格容器组件' }),
    label: titleLabel.with({ text: '栅格容器' }),
    datasource: gridDataSource,
    grid: part({
      columns: list(gridColumn),
      css: part({ gap: number(), ...paddings }),
    }).newWith({ columns: [12, 4, 6].map(column => ({ column, childids: [] })) }),
    children,
    childcss: childCss,
    contentcss: paddingCss,
  }),
}
