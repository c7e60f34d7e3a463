/*
 * Builds the table of field materials, each a part that gives both the values of a new material
 * and the reading of a stored one. entryField merges the common keys with a material's own, drops
 * the unwanted ones and settles the key order. The variants of labels, data sources and option
 * lists above the table are shared between entries; with and newWith return new parts, so adapting
 * one leaves the others unchanged.
 */
import { copied, type Fields, fixed, flag, list, type Part, part, text } from './fields.ts'
import {
  buttonCss, controlCss, controlDataSource, controlLabel, decimalPlace, type ExpressionItem, expressionItem, type Format,
  lineNumCss, listSource, mappingItem, materialName, methodItem, modifier, multiPathDataSource, paddingCss, photoDataSource,
  pictureCss, pictureModeCss, wideCss,
} from './parts.ts'

/** What a new barcode leads to; outside of the built client there is none. */
const serviceHost: string = import.meta.env?.VITE_SERVER_ADDRESS ?? ''

/**
 * The last two keys must stay methods and modifier, because the order below cuts them off by
 * position to put listsource before them. A copied key differs between new and read: visible is
 * true in a new material, but a layout without it gets no such key, whereas a missing banprint
 * reads as false.
 */
const common = {
  visible: copied(true),
  banprint: flag(),
  srch_pdf: flag(),
  css: controlCss,
  sortindex: copied(-1),
  name: materialName,
  description: copied(''),
  datasource: controlDataSource,
  label: controlLabel,
  expression: list(expressionItem),
  methods: list(methodItem),
  modifier,
}

/** The keys of all entry fields stand in one order; those of their own that are not named here come last. */
const order = [...Object.keys(common).slice(0, -2), 'listsource', 'methods', 'modifier']

type Label = Parameters<typeof controlLabel.with>[0]

/** A material bound to a field. `own` adds to the common keys or takes the place of one. */
function entryField<Own extends Fields, Left extends keyof typeof common = never>(
  name: string, label: Label, own: Own, without: Left[] = [],
) {
  // Later spreads win, so an own key replaces the common one. The name and label texts are set
  // through with, so they also appear when a layout lacks the whole name or label.
  const all: Fields = { ...common, name: materialName.with({ text: name }), label: controlLabel.with(label), ...own }
  for (const key of without) delete all[key]
  // An own key that is also in the order occurs twice here, and Object.fromEntries leaves it at
  // its first place. For ConfigButton, datasource and expression keep their common positions,
  // while btntext and buttoncss follow methods. The filter drops removed keys, and listsource
  // where a material has none.
  const keys = [...order, ...Object.keys(own)].filter(key => key in all)
  const fields = Object.fromEntries(keys.map(key => [key, all[key]]))
  // The loose Fields type has lost the single keys, so the cast restores them: the common ones
  // less those removed or replaced, plus the own ones.
  return part(fields) as unknown as Part<Omit<typeof common, Left | keyof Own> & Own>
}

const typed = (text: string): Label => ({ text, placeholder_text: '请输入' })
const picked = (text: string): Label => ({ text, placeholder_text: '请选择' })
const bare = (text: string): Label => ({ text })
const silent = (text: string): Label => ({ text, show: false })

/**
 * Set through with, so the empty list also stands in when a layout lacks its whole datasource. A
 * datasource that is present but has no defaultvalue is read by that field's own rule instead.
 */
const severalValues = controlDataSource.with({ defaultvalue: [] })
const twoValues = controlDataSource.with({ defaultvalue: ['', ''] })

/**
 * Only a missing or empty type becomes RMB; other keys of the format are kept. { type: '' } gives
 * RMB, { type: 'USD' } stays as it is, and null spreads to nothing.
 */
const inYuan = (format: Format | null | undefined): Format => format?.type ? format : { ...format, type: 'RMB' }
/**
 * The field itself is replaced because values given to with are not used when a layout has a
 * datasource, and the currency must be filled in there too.
 */
const amountDataSource = part({
  ...controlDataSource.fields,
  format: { fresh: () => inYuan(null), read: given => inYuan(given as Format) },
})
const amount = { datasource: amountDataSource, decimalplace: decimalPlace }

/**
 * These samples belong to new materials only. With with instead of newWith, a stored select that
 * lacks its listsource would gain two options nobody entered.
 */
const ownOptions = listSource.newWith({
  listvalue: [{ name: '选项一', value: 'test01' }, { name: '选项二', value: 'test02' }],
})
/**
 * Here with is needed: a layout that lacks the whole listsource must still read as bound to a data
 * source.
 */
const sourceOptions = listSource.with({ datatype: 'datasource' })

/**
 * The third argument adds or replaces keys, the fourth removes common ones. A fixed value
 * overrules the layout, so ConfigText reads with no rules and ConfigArea with banprint false,
 * whatever is stored. A pair such as ConfigButton's btntext starts as '提交' in a new button but
 * reads as '' when missing; a copied btntext, as in ConfigPicture, stays missing.
 */
export const entries = {
  ConfigText: entryField('展示文本组件', silent('展示标题'), {
    datasource: controlDataSource.newWith({ defaultvalue: '展示文本' }),
    expression: fixed<ExpressionItem[]>([]),
  }, ['srch_pdf', 'modifier']),
  ConfigInput: entryField('单行文本组件', typed('单行文本'), {}),
  ConfigPercent: entryField('百分比组件', typed('百分比'), {}),
  ConfigTextarea: entryField('多行文本组件', typed('多行文本'), { css: lineNumCss }, ['srch_pdf']),
  ConfigDate: entryField('日期时间选择组件', picked('日期时间'), {
    datasource: controlDataSource.with({ valueformat: 'yyyy-MM-dd' }),
  }),
  ConfigTime: entryField('时间选择组件', picked('时间'), { datasource: controlDataSource.with({ valueformat: 'HH:mm' }) }),
  ConfigPeriod: entryField('日期区间选择组件', picked('日期区间'), { datasource: twoValues }, ['modifier']),
  ConfigChoice: entryField('标签选择组件', picked('标签选择'), { listsource: ownOptions }),
  ConfigSelect: entryField('下拉单选框组件', picked('下拉单选'), { listsource: ownOptions }),
  ConfigMulti: entryField('下拉多选框组件', picked('下拉多选'), { datasource: severalValues, listsource: ownOptions }),
  ConfigRadio: entryField('单选框组件', picked('单选框'), { listsource: ownOptions }, ['modifier']),
  ConfigCheckbox: entryField('复选框组件', picked('复选框'), {
    datasource: severalValues,
    listsource: ownOptions,
  }, ['modifier']),
  ConfigPicture: entryField('图片组件', { ...picked('图片'), show: false }, {
    css: pictureCss,
    datasource: photoDataSource,
    btntext: copied('上传图片'),
  }, ['srch_pdf', 'modifier']),
  ConfigStaticPicture: entryField('图片展示组件', silent('图片展示'), {
    css: pictureModeCss,
    datasource: severalValues,
    expression: fixed<ExpressionItem[]>([]),
  }, ['srch_pdf', 'modifier']),
  ConfigAttachment: entryField('附件组件', { ...picked('附件'), show: false }, { btntext: copied('上传附件') }, ['srch_pdf']),
  ConfigSubject: entryField('多级级联组件', picked('多级级联'), { listsource: sourceOptions }),
  ConfigReference: entryField('引用字段组件', picked('引用字段'), { listsource: sourceOptions }),
  ConfigDepartment: entryField('部门选择组件', picked('部门选择'), {
    datasource: multiPathDataSource,
    listsource: sourceOptions,
  }),
  ConfigEmployee: entryField('员工选择组件', picked('员工选择'), {
    datasource: multiPathDataSource,
    listsource: sourceOptions,
  }),
  ConfigButton: entryField('按钮组件', silent('按钮'), {
    datasource: severalValues,
    expression: fixed<ExpressionItem[]>([]),
    btntext: ['提交', text()],
    buttoncss: buttonCss,
  }, ['modifier']),
  ConfigBarcode: entryField('条码组件', bare('条码'), {
    datasource: controlDataSource.newWith({ defaultvalue: ['qrcode', serviceHost] }),
  }, ['srch_pdf', 'expression', 'modifier']),
  ConfigLocation: entryField('定位组件', picked('定位'), { datasource: twoValues }),
  ConfigArea: entryField('地区组件', picked('地区'), { banprint: fixed(false), listsource: sourceOptions }),
  ConfigAutoNumber: entryField('自动编号组件', bare('自动编号'), {}, ['expression']),
  ConfigNumber: entryField('数值组件', typed('数值'), { decimalplace: decimalPlace }),
  ConfigReferenceMulti: entryField('引用字段多选组件', picked('引用字段多选'), {
    datasource: severalValues,
    listsource: sourceOptions,
  }),
  ConfigSignatureHand: entryField('手写签名组件', bare('手写签名'), {}, ['srch_pdf', 'modifier']),
  ConfigIFrame: entryField('内嵌网页组件', silent('内嵌网页'), {}, ['srch_pdf', 'modifier']),
  ConfigBizEq: entryField('工商查询组件', typed('工商查询'), { mapping: list(mappingItem) }),
  ConfigMoney: entryField('金额组件', typed('金额'), amount),
  ConfigEMail: entryField('电子邮箱组件', typed('电子邮箱'), {}),
  ConfigMobileNo: entryField('手机号码组件', typed('手机号码'), {}),
  ConfigMarkdown: entryField('Markdown组件', bare('Markdown'), { css: wideCss }, ['srch_pdf', 'expression', 'modifier']),
  ConfigVoucherAccountant: entryField('会计凭证组件', bare('会计凭证'), {
    css: wideCss,
    contentcss: paddingCss,
  }, ['srch_pdf', 'expression', 'modifier']),
  /** An amount with options that it never reads. */
  ConfigRichtext: entryField('金额组件', typed('金额'), { ...amount, listsource: fixed(sourceOptions.fresh()) }),
}
