/*
 * Describes the forms that outsiders can be sent, as plain data: which entity a form writes or
 * shows, how it is used, and its elements in order. Scripts are kept as source text, since they
 * refer to `this` and `params` of the page that runs them. Some forms lead on to a list form, and
 * that link is written twice: in `leadsTo`, and in the script of the button that opens the list.
 * Both have to name the same column.
 */
import type { FormType } from '../../src/services/shareForm.ts'

/** An element of a form: a field, or what stands between fields. */
export type OuterElement =
  | { heading: string }
  /** `demanded`: outsiders must fill it in, also where colleagues need not. */
  | { field: string; label?: string; span?: number; demanded?: boolean; pattern?: [pattern: string, message: string]; onChange?: string }
  /** The lines of a document, or the records of a list. */
  | { rows: string; entity: string }
  | { button: string; onChange: string }
  /** Asks for the amount in a field, and notes that it was paid. New records get the fee. */
  | { pay: string; fee?: string; notes: string; value: string }

/** A form that people outside the company may open once it was shared with them. */
export interface OuterForm {
  /**
   * Made by `idOf` from the position in `outerForms`, and what `outerFormNamed` looks for.
   */
  id: string
  name: string
  /** Of the card that is sent. */
  title: string
  /**
   * Does not identify a form: `Account`, `SalesOrder` and `e__bm` have several each.
   */
  entity: string
  /**
   * The forms of type `list` are those that another form's `leadsTo` points at.
   */
  formtype: FormType
  /** What becomes of somebody who filled it in before: 1 refused, 2 leads to what they entered, 3 told so. */
  operationtype: '1' | '2' | '3'
  /**
   * Different for each form, so that forms of one entity can have layouts of their own. The
   * scripts that open a list pass this value as `layoutType`.
   */
  layouttype: string
  /**
   * `rows` holds field names of its own `entity`, separated by spaces, and that entity may differ
   * from the one of the form: an order shows the lines of `SalesOrderDetail`. Fields with a `span`
   * of 12 stand next to each other in pairs.
   */
  elements: readonly OuterElement[]
  /**
   * Statements, whereas an `onChange` is the source of a function. To use one text for both, the
   * enrolment form wraps `askForCompany` in a call that passes `this` on; the bare function would
   * be defined but not run.
   */
  pageScript?: string
  /** A form that opens from this one, with the records that point at the shared one in this field. */
  leadsTo?: { form: string; column: string }
  /** Stands behind posters: open for everybody, always. */
  isPublic?: boolean
}

/**
 * Pads the position to twelve digits, so 4 becomes `110-00000000-0000-0000-0000-000000000004`. The
 * ids stay the same from one start to the next, and links or tests may hold them; a form that
 * moves in the list should keep its number.
 */
const idOf = (position: number) => `110-00000000-0000-0000-0000-${String(position).padStart(12, '0')}`

/**
 * Named because it is needed twice: as the id of the list of payments and in the `leadsTo` of the
 * customer's profile.
 */
const payments = idOf(4)
/**
 * Likewise shared by the list of repeat orders and the payment form that leads to it.
 */
const reorders = idOf(11)

/**
 * Opens the payments of the customer on display. `layoutType` has to equal the `layouttype` of the
 * list form, and `colum_name` the `column` in `leadsTo`, here `accountId`; `params.entityId` is
 * the customer whose payments are wanted.
 */
const openPayments = `function () {
  this.$page.open('navigateTo', 'share/applets/render-index', {
    entityName: 'ReturnMoneyRecord', formType: 'list', layoutType: 'payments', colum_name: 'accountId', entityId: params.entityId
  })
}`

/**
 * The same for orders that came from the one on display: they point back at it in
 * `c__yuandingdan`, which is also the `column` in the payment form's `leadsTo`.
 */
const openReorders = `function () {
  this.$page.open('navigateTo', 'share/applets/render-index', {
    entityName: 'SalesOrder', formType: 'list', layoutType: 'reorders', colum_name: 'c__yuandingdan', entityId: params.entityId
  })
}`

/** Companies are asked for their name. */
const askForCompany = `function () {
  var isCompany = this.$form.getItemValueByID('e__bm-c__leixing').data === '2'
  this.$form.setItemAttributeStrong('e__bm-c__gongsi', 'see', isCompany)
}`

/** The course stands in the address of the poster. */
const takeCourse = `if (params.entityId) this.$form.setItemValueByID('e__bm-c__kecheng', params.entityId)`

/**
 * Names are unique here, and the tests pick a form by its name. Where a form takes money, the
 * amount comes from the field in `pay`; the enrolment form sets a `fee` of 199.00 for new records,
 * while an order is paid by its own `total`.
 */
export const outerForms: readonly OuterForm[] = [
  {
    id: idOf(1),
    name: '课程签到',
    title: '课程签到',
    entity: 'e__bm',
    formtype: 'add',
    operationtype: '3',
    layouttype: 'signIn',
    isPublic: true,
    pageScript: takeCourse,
    elements: [
      { heading: '欢迎参加课程，请签到' },
      { field: 'c__kecheng' },
      { field: 'c__xingming' },
      { field: 'c__shouji', pattern: ['/^1\\d{10}$/', '不是手机号码'] },
    ],
  },
  {
    id: idOf(2),
    name: '客户资料',
    title: '客户资料',
    entity: 'Account',
    formtype: 'share',
    operationtype: '1',
    layouttype: 'profile',
    leadsTo: { form: payments, column: 'accountId' },
    elements: [
      { field: 'accountName' }, { field: 'c__suoshuhangye', span: 12 }, { field: 'c__yuangongshu', span: 12 }, { field: 'phone' },
      { field: 'c__dizhi' }, { field: 'c__wangzhi' }, { field: 'c__menmianzhao' },
      { button: '回款记录', onChange: openPayments },
    ],
  },
  {
    id: idOf(3),
    name: '更正资料',
    title: '请核对贵公司资料',
    entity: 'Account',
    formtype: 'edit',
    operationtype: '2',
    layouttype: 'correction',
    elements: [
      { heading: '请核对并更正贵公司的资料' },
      { field: 'accountName' }, { field: 'shortName', span: 12 }, { field: 'c__yuangongshu', span: 12 }, { field: 'phone', demanded: true },
      { field: 'c__suoshuhangye' }, { field: 'c__dizhi' }, { field: 'c__wangzhi' }, { field: 'c__menmianzhao' }, { field: 'c__xuqiu' },
    ],
  },
  {
    id: payments,
    name: '回款记录',
    title: '回款记录',
    entity: 'ReturnMoneyRecord',
    formtype: 'list',
    operationtype: '1',
    layouttype: 'payments',
    elements: [{ rows: 'c__danhao receivedDate actualAmount paymentMethod', entity: 'ReturnMoneyRecord' }],
  },
  {
    id: idOf(5),
    name: '订单支付',
    title: '请支付您的订单',
    entity: 'SalesOrder',
    formtype: 'pay',
    operationtype: '1',
    layouttype: 'payment',
    leadsTo: { form: reorders, column: 'c__yuandingdan' },
    elements: [
      { field: 'c__NOM' }, { field: 'accountId' }, { field: 'orderDate', span: 12 }, { field: 'total', span: 12 },
      { rows: 'productId c__shuliang c__danjia c__jine', entity: 'SalesOrderDetail' },
      { button: '续订记录', onChange: openReorders },
      { pay: 'total', notes: 'c__zhifuzhuangtai', value: '2' },
    ],
  },
  {
    id: idOf(6),
    name: '核对订单',
    title: '请核对您的订单',
    entity: 'SalesOrder',
    formtype: 'edit',
    operationtype: '2',
    layouttype: 'check',
    elements: [
      { field: 'c__NOM' }, { field: 'c__jiaohuoriqi' }, { field: 'description' },
      { rows: 'productId c__shuliang c__danwei c__shouhuodiqu', entity: 'SalesOrderDetail' },
    ],
  },
  {
    id: idOf(7),
    name: '活动报名',
    title: '活动报名',
    entity: 'e__bm',
    formtype: 'add',
    operationtype: '2',
    layouttype: 'enrolment',
    pageScript: `(${askForCompany}).call(this)`,
    elements: [
      { heading: '智能制造客户年会，欢迎报名' },
      { field: 'c__xingming' },
      { field: 'c__shouji', pattern: ['/^1\\d{10}$/', '不是手机号码'] },
      { field: 'c__leixing', demanded: true, onChange: askForCompany },
      { field: 'c__gongsi', demanded: true },
      { field: 'c__riqi' },
      { pay: 'c__feiyong', fee: '199.00', notes: 'c__zhifuzhuangtai', value: '2' },
    ],
  },
  {
    id: idOf(8),
    name: '满意度调查',
    title: '满意度调查',
    entity: 'e__bm',
    formtype: 'add',
    operationtype: '3',
    layouttype: 'survey',
    elements: [
      { heading: '感谢您的参加，请告诉我们您的感受' },
      { field: 'c__xingming' }, { field: 'c__shouji' }, { field: 'c__manyidu', demanded: true }, { field: 'c__yijian' },
    ],
  },
  {
    id: idOf(9),
    name: '客户登记',
    title: '请登记贵公司资料',
    entity: 'Account',
    formtype: 'add',
    operationtype: '2',
    layouttype: 'registration',
    elements: [
      { heading: '欢迎合作，请登记贵公司的资料' },
      { field: 'accountName', label: '公司名称' }, { field: 'c__suoshuhangye' }, { field: 'phone', demanded: true },
      { field: 'c__xingming', span: 12 }, { field: 'c__shouji', span: 12 }, { field: 'c__dizhi' }, { field: 'c__xuqiu', label: '采购需求' },
    ],
  },
  {
    id: idOf(10),
    name: '在线下单',
    title: '请填写您的订单',
    entity: 'SalesOrder',
    formtype: 'add',
    operationtype: '2',
    layouttype: 'order',
    elements: [
      { field: 'accountId', label: '贵公司' }, { field: 'orderDate', span: 12 }, { field: 'c__jiaohuoriqi', span: 12 }, { field: 'description' },
      { rows: 'productId c__shuliang c__danwei', entity: 'SalesOrderDetail' },
    ],
  },
  {
    id: reorders,
    name: '续订记录',
    title: '续订记录',
    entity: 'SalesOrder',
    formtype: 'list',
    operationtype: '1',
    layouttype: 'reorders',
    elements: [
      { rows: 'c__NOM orderDate total c__dingdanzhuangtai', entity: 'SalesOrder' },
      { rows: 'productId c__shuliang c__danwei', entity: 'SalesOrderDetail' },
    ],
  },
]

/**
 * Goes by the id, not by `name`, and gives undefined for an id that no form has.
 */
export const outerFormNamed = (id: string) => outerForms.find(form => form.id === id)
