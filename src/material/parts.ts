import {
  converted, copied, filledOr, flag, type Held, list, missingAs, number, part, presentOr, text, values,
} from './fields.ts'

const textCss = part({
  fontsize: copied(14),
  fontcolor: copied(''),
  fontweight: copied(''),
  fontstyle: copied(''),
  textdecoration: copied(''),
  textalign: copied(''),
  letterspacing: copied(0),
})

export const controlCss = part({
  w: converted(12),
  h: converted(-1),
  height: missingAs(-1, converted(-1)),
  minw: converted(1),
  minh: converted(-1),
  bgcolor: copied(''),
  ...textCss.fields,
  pagebreak_before: flag(),
  pagebreak_after: flag(),
})

export const wideCss = controlCss.with({ w: 24 })

export const lineNumCss = part({ ...controlCss.fields, linenum: presentOr(3) })

export const pictureCss = part({ ...controlCss.fields, picture_w: presentOr(120), picture_h: presentOr(120) })

export const pictureModeCss = part({ ...pictureCss.fields, sizemode: presentOr('') })

export const backgroundCss = part({ ...controlCss.fields, bgurl: presentOr(''), bgsize: presentOr('') }).with({ w: 24 })

export const paddings = { paddingtop: number(), paddingbottom: number(), paddingleft: number(), paddingright: number() }

export const paddingCss = part(paddings)

export const childCss = part({
  margin_top: number(),
  margin_bottom: number(),
  padding_left: number(),
  padding_right: number(),
})

export const controlLabel = part({
  text: copied(''),
  show: copied(true),
  label_text_align: copied('left'),
  label_position: copied('top'),
  css: textCss,
  placeholder_text: filledOr(''),
  tooltip: filledOr(''),
})

const titleCss = textCss.with({ fontsize: 18, fontweight: 'bold' })

export const titleLabel = part({ ...controlLabel.fields, css: titleCss })

export const allowBreakLabel = part({ ...titleLabel.fields, allowbreak: copied(true) })

export const inlineLabel = part({ ...titleLabel.fields, inline: filledOr(false) })

export const materialName = part({ text: copied(''), show: copied(false) })

export const modifier = part({ prefix_str: text(), suffix_str: text(), prefix_icon: text(), suffix_icon: text() })

export const decimalPlace = part({ definetype: text(), usenum: number(-1) })

/** `componentid` is the gid of another material of the form, `entityfield` a field of the linked entity. */
export const linkCondition = part({ componentid: text(), entityfield: text() })

/** Fetches the control's value again when one of the materials that the conditions name changes. */
const linkData = part({
  entity: text(),
  conditions: list(linkCondition),
  showfield: text(),
  triggerTiming: values([1, 2]),
})

const linkFormData = part({ entity: text(), conditions: list(linkCondition), filterid: text() })

export interface Format {
  type?: string
}

/** Several values are a list. */
export type DefaultValue = string | number | (string | number)[]

type Behavior = 'editable' | 'readonly'

/** `datasource` names a data source of the form, `field` a field of its entity. */
export const controlDataSource = part({
  isbind: copied(false),
  datasource: copied(''),
  field: copied(''),
  addmode_behavior: copied<Behavior>('editable'),
  editmode_behavior: copied<Behavior>('editable'),
  defaultvaluetype: copied('custom'),
  defaultvalue: copied<DefaultValue>(''),
  valueformat: filledOr(''),
  format: copied<Format | null>({ type: '' }),
  linkcomponent: copied(''),
  linkfield: copied(''),
  complexformula: copied(''),
  linkdata: linkData,
})

export const photoDataSource = part({
  ...controlDataSource.fields,
  allow_photograph: copied(false),
  allow_upload: copied(false),
})

export const linkFormDataSource = part({ ...controlDataSource.fields, linkformdata: linkFormData })

export const multiPathDataSource = part({
  ...controlDataSource.fields,
  modemulti: copied(false),
  showpath: copied(false),
})

export const gridDataSource = controlDataSource.with({ defaultvaluetype: '' })

const listItem = part({ name: text(), value: text() })

/** With "datasource" the options are those of the data source that the material is bound to. */
export const listSource = part({
  datatype: copied<'custom' | 'datasource'>('custom'),
  listvalue: list(listItem),
  displayfield: copied(''),
  valuefield: copied(''),
})

/** A rule that the value must keep; `value` is what it compares with. */
export const expressionItem = part({
  id: text(),
  type: text<'required' | 'minlength' | 'maxlength' | 'regexp'>(),
  ruleproperty1: text(),
  ruleproperty2: text(),
  code: text(),
  msg: text(),
  trigger: text(),
  isblock: flag(true),
  value: text(),
})

export type ExpressionItem = Held<typeof expressionItem>

/** `code` is the text of a script; it is only kept here. */
export const methodItem = part({ name: text(), code: text() })

/** `field` is the name of a data source and of one of its fields, joined by "."; `type` the direction. */
export const fieldItem = part({ field: text(), type: text() })

export const fieldList = part({ list: list(fieldItem) })

export const mappingItem = part({ use: flag(), bizfield: text(), componentid: text() })

export const buttonCss = part({
  theme: ['primary', text()],
  ishollow: flag(),
  isround: flag(),
  fillwidth: number(-1),
  fillheight: number(-1),
  box_aligncenter: missingAs(true, flag()),
  box_justifycenter: missingAs(true, flag()),
})
