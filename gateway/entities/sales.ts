/*
 * Defines sales orders and their lines and writes matching samples of both. `linesOf` derives the
 * lines from an order's position; `makeOrders` uses it through `orderAmounts` for the totals, and
 * the line entity runs it again to write the rows. Both sides agree only while orders and products
 * keep their positions. Buyers, contacts and price lists come from rows of other entities, and the
 * finished orders are linked to earlier ones of the same customer at the end.
 */
import {
  attachment, autonumber, date, decimal, define, finder, money, percent, picklist, picture, recordCode, reference, text,
  textarea,
} from '../engine/model.ts'
import type { Maker } from '../engine/maker.ts'
import type { Values } from '../engine/values.ts'
import { idOf } from '../organisation/people.ts'
import { orderFlows, submitted } from './flows.ts'
import { priceOf, units } from './products.ts'

/**
 * Kept as text to be run when the order date changes; the bare `return` means that it has to run
 * as the body of a function. A date that cannot be read leaves the delivery date alone. `setDate`
 * carries over the end of a month: 25 January plus 14 becomes 8 February.
 */
const deliverInTwoWeeks = `
var day = new Date(getValue('orderDate'))
if (isNaN(day)) return
day.setDate(day.getDate() + 14)
setValue('c__jiaohuoriqi', day.toISOString().slice(0, 10))`

/** An earlier order brings its lines into a new one. */
const orderedAgain = { productId: 'productId', c__shuliang: 'c__shuliang', c__danwei: 'c__danwei', c__danjia: 'c__danjia' }

/**
 * Rules of type 1 come in pairs with opposite conditions, so that going back to another status
 * undoes the effect; change both halves together. The reason for cancelling is a required field,
 * but it is hidden unless the status is '5' (已取消). Discounts are percentages: a line of 3 at 200
 * with 10 off comes to 3 * 200 * 90 / 100 = 540.
 */
export const sales = [
  define({
    name: 'SalesOrder',
    label: '销售订单',
    code: '005',
    id: 'orderId',
    nameField: 'c__NOM',
    form: {
      基本信息: [
        reference('accountId', '客户', 'Account', { req: true }),
        money('total', '订单金额', { readOnly: true }),
        money('c__yihuikuan', '已回款', { readOnly: true }),
        reference('contactId', '联系人', 'Contact'),
        reference('c__hetong', '合同', 'e__ht'),
        reference('c__jiagebiao', '价格表', 'e__jgb'),
        percent('c__youhui', '优惠'),
        date('orderDate', '下单日期', { req: true, script: { on: 'change', text: deliverInTwoWeeks } }),
        date('c__jiaohuoriqi', '交货日期'),
        picklist('c__dingdanzhuangtai', '订单状态', ['待确认', '生产中', '已发货', '已完成', '已取消'], { defaultValue: '1' }),
        text('c__quxiaoyuanyin', '取消原因', { req: true }),
        picklist('c__jiesuanfangshi', '结算方式', ['款到发货', '货到付款', '月结30天', '按周结算']),
        textarea('description', '备注'),
      ],
      资料: [picture('c__tupian', '现场照片'), attachment('c__fujian', '合同附件')],
      编号: [
        autonumber('c__NOM', '订单编号', 'XS'),
        recordCode('c__dingdanma', '订单码', 'view:$ID$'),
        recordCode('c__fahuoma', '发货码', 'update:$ID$:ship'),
      ],
    },
    card: ['c__NOM', 'accountId', 'total c__yihuikuan', 'c__dingdanzhuangtai orderDate', 'owningUser'],
    columns: 'c__NOM accountId total c__yihuikuan orderDate c__dingdanzhuangtai owningUser',
    filters: 'c__NOM accountId orderDate c__dingdanzhuangtai c__jiesuanfangshi total owningUser',
    search: 'c__NOM accountId',
    totals: 'total c__yihuikuan',
    categories: [
      { name: '生产中', filters: [['c__dingdanzhuangtai', '=', '2']] },
      { name: '本月订单', filters: [['orderDate', '=', '$THIS_MONTH$']] },
      { name: '大额订单', filters: [['total', '>=', '100000']] },
    ],
    lines: { entity: 'SalesOrderDetail', reference: 'orderId' },
    sums: [
      { field: 'total', entity: 'SalesOrderDetail', reference: 'orderId', of: 'c__jine' },
      { field: 'c__yihuikuan', entity: 'ReturnMoneyRecord', reference: 'orderId', of: 'actualAmount' },
    ],
    unseen: [
      reference('c__yuandingdan', '参照订单', 'SalesOrder'),
      picklist('c__zhifuzhuangtai', '在线支付', ['未支付', '已支付'], { readOnly: true, defaultValue: '1' }),
    ],
    setting: { isUseShare: true, isUseComment: true },
    choices: {
      c__yuandingdan: { fillsLines: orderedAgain },
      c__hetong: { fills: { c__fujian: 'c__fujian' } },
      accountId: {
        narrows: { contactId: 'accountId', c__hetong: 'accountId', c__yuandingdan: 'accountId' },
        takesFirst: 'contactId',
        fills: { c__jiagebiao: 'c__jiagebiao', c__youhui: 'c__jiagebiao.c__youhui' },
      },
      c__jiagebiao: { fills: { c__youhui: 'c__youhui' } },
    },
    rules: [
      { type: 1, when: [['c__dingdanzhuangtai', '=', '5']], show: 'c__quxiaoyuanyin' },
      { type: 1, when: [['c__dingdanzhuangtai', '<>', '5']], hide: 'c__quxiaoyuanyin' },
      { type: 1, when: [['c__dingdanzhuangtai', '=', '3,4']], readonly: 'accountId c__jiagebiao' },
      { type: 1, when: [['c__dingdanzhuangtai', '<>', '3,4']], unReadonly: 'accountId c__jiagebiao' },
      { type: 1, when: [['c__jiesuanfangshi', '=', '3']], require: 'c__jiaohuoriqi' },
      { type: 1, when: [['c__jiesuanfangshi', '<>', '3']], unRequire: 'c__jiaohuoriqi' },
      { type: 0, when: [['c__jiesuanfangshi', '=', '4'], ['c__youhui', '>=', '20']], error: '按周结算的订单，优惠须低于20%' },
      { type: 2, when: [['c__youhui', '>=', '50']], error: '优惠须低于50%' },
    ],
    flows: orderFlows,
    batchApproval: true,
    followUps: true,
    rights: { clerk: { sees: 'own', may: ['create', 'update'] } },
    records: makeOrders,
  }),
  define({
    name: 'SalesOrderDetail',
    label: '销售订单明细',
    code: '006',
    id: 'salesOrderDetailId',
    nameField: 'productId',
    form: {
      明细信息: [
        finder('c__saoma', '扫码选产品', 'productId', 'c__chanpintiaoma'),
        reference('productId', '产品', 'Product', { req: true, wide: true, only: [['c__zhuangtai', '=', '1']] }),
        decimal('c__shuliang', '数量', { req: true }),
        picklist('c__danwei', '单位', units),
        money('c__danjia', '单价', { req: true }),
        money('c__jine', '金额', { compute: true, express: '={c__shuliang}*{c__danjia}*(100-{orderId.c__youhui})/100' }),
        text('c__caijian', '裁剪要求', { req: true }),
        reference('orderId', '销售订单', 'SalesOrder', { readOnly: true }),
      ],
    },
    unseen: [reference('c__shouhuodiqu', '收货地区', 'Area')],
    card: ['productId', 'c__shuliang c__danjia', 'c__jine orderId'],
    columns: 'productId c__shuliang c__danwei c__danjia c__jine orderId',
    filters: 'productId c__shuliang c__jine',
    search: 'productId',
    totals: 'c__shuliang c__jine',
    choices: { productId: { fills: { c__danwei: 'c__danwei', c__danjia: 'price' } } },
    rules: [
      { type: 1, when: [['c__danwei', '=', '4']], show: 'c__caijian' },
      { type: 1, when: [['c__danwei', '<>', '4']], hide: 'c__caijian' },
      { type: 2, when: [['c__shuliang', '<=', '0']], error: '数量须大于0' },
    ],
    // Runs `linesOf` with the position of the order, as `makeOrders` did for the total. The sample
    // orders have a discount of '0', so the amounts of the lines add up to that total.
    records: make => {
      // Looked up by position from 0 to 29, so there must be at least thirty products.
      const products = make.rows('Product')
      // Date, owner and unit are copied from the order, so the lines belong to the same person as
      // the order itself.
      return make.rows('SalesOrder').flatMap((order, index) => linesOf(index).map(({ product, quantity, price }) => ({
        productId: products[product]!.productId!,
        c__danwei: products[product]!.c__danwei!,
        c__shuliang: String(quantity),
        c__danjia: price.toFixed(2),
        orderId: order.orderId!,
        createdOn: order.createdOn!,
        owningUser: order.owningUser!,
        owningBusinessUnit: order.owningBusinessUnit!,
      })))
    },
  }),
]

/** Named as colleagues name them, who have to find them again. */
const papersOf = (customer: string, day: string) =>
  [`${customer}销售合同（盖章版）.pdf`, `${customer}技术协议-${day.replaceAll('-', '')}.pdf`, `${customer}送货须知.txt`]

/** The newest order is a large one: a contract of a year, delivered and paid week by week. */
function makeOrders(make: Maker): Values[] {
  // Customers at stage '4' who are not waiting in a pool. At least one is needed, since the first
  // order takes its customer from here without a fallback.
  const buyers = make.rows('Account').filter(account => account.c__genjinjieduan === '4' && !account.owningHighSea)
  // With several contacts for a customer the last one wins, as later entries replace earlier ones
  // in the map. Customers without a contact get an empty string below.
  const contacts = new Map(make.rows('Contact').map(contact => [contact.accountId, contact.contactId!]))
  const standard = make.rows('e__jgb')[0]?.c__jgbId ?? ''
  // The large order goes to a customer with a parent company if there is one, otherwise to the
  // first buyer.
  const belongsToAnother = buyers.find(({ parentAccountId }) => parentAccountId) ?? buyers[0]!
  // Position 0 is the newest, so order numbers count down from 0420. Positions ending in 2, 5 or 8
  // also get approval values from `submitted`, with '0' below position 60 and '1' from there on.
  const orders = make.list(420, index => {
    const account = index ? make.one(buyers) : belongsToAnother
    // Spreads the orders over 400 days: with a count of 420, position 210 has age 200. It was
    // ordered 201 days ago and was due 186 days ago, 15 days later.
    const age = index / make.count(420) * 400
    // The large order is dated 57 * 7 = 399 days back, so that its paid weeks have passed, yet its
    // `createdOn` is the present, which keeps it the newest. Its number contains the old date.
    const orderDate = make.moment(index ? age + 1 : weeksPaid * 7, 3)
    return {
      c__NOM: `XS${orderDate.replaceAll('-', '')}${String(420 - index).padStart(4, '0')}`,
      accountId: account.accountId!,
      contactId: contacts.get(account.accountId!) ?? '',
      c__jiagebiao: standard,
      c__youhui: '0',
      createdOn: make.moment(index && age + 1),
      orderDate,
      c__jiaohuoriqi: make.moment(age - 14, 3),
      c__dingdanzhuangtai: index < 60 ? make.option(3) : make.one(['3', '4', '4', '4', '5']),
      c__jiesuanfangshi: index ? make.option(3) : '4',
      description: index ? make.one(['', '', '请附出厂检测报告', '分两批发货', '客户自提']) : '年度框架订单，每周发货并结算',
      c__tupian: index % 3 ? '' : `shop/${index}.svg|product/${index % 12}.svg|product/${(index + 5) % 12}.svg`,
      c__fujian: index % 3 ? '' : papersOf(account.shortName!, orderDate).map(name => `document/${name}`).join('|||'),
      owningUser: account.owningUser!,
      owningBusinessUnit: account.owningBusinessUnit!,
      ...[2, 5, 8].includes(index % 10) && submitted(make.oid, orderFlows[0]!, account.owningUser!, index < 60 ? '0' : '1'),
      ...orderAmounts(index, make.one(['0', '0.3', '1', '1'])),
    }
  })
  // Many customers order again what they had before.
  return orders.map((order, index) => {
    // Two orders in three look for the next one of the same customer further down the list.
    // `position > index` makes sure that the reference points to an older order and never to the
    // order itself.
    const earlier = index % 3 ? orders.findIndex(({ accountId }, position) => position > index && accountId === order.accountId) : -1
    // The id is worked out from the position, as the rows carry none yet. '005' has to equal the
    // code of `SalesOrder`, and the list must not be sorted or filtered afterwards.
    return earlier < 0 ? order : { ...order, c__yuandingdan: idOf('005', make.oid, earlier) }
  })
}

/** The lines of an order follow from its position alone, so orders know their totals before their lines exist. */
const linesOf = (order: number) => Array.from({ length: order ? 1 + order % 4 : 10 }, (_, line) => {
  const product = (order * 7 + line * 7) % 30
  return { product, quantity: 1 + (order * 3 + line * 11) % 24, price: priceOf(product) }
})

/**
 * Sets both the age of the large order and the amount paid on it. It must not exceed the 60
 * instalments in `orderAmounts`, or more would be paid than the total.
 */
export const weeksPaid = 57

/**
 * `share` is the paid part as a decimal string; order 0 ignores it and follows its weekly
 * instalments.
 */
function orderAmounts(order: number, share: string) {
  const total = linesOf(order).reduce((sum, { quantity, price }) => sum + quantity * price, 0)
  // The large order totals 184947.80. A sixtieth, rounded down, is 3082, and 57 of these make
  // 175674.00. Rounding before multiplying keeps the weekly payments equal. For another order,
  // share '0.3' of 1000 gives 300.00.
  const paid = order ? total * Number(share) : Math.floor(total / 60) * weeksPaid
  return { total: total.toFixed(2), c__yihuikuan: paid.toFixed(2) }
}
