/*
 * Adapts the usual sales orders and their lines to the shop and generates both. linesOf derives
 * the lines from an order's position and the products, with no random choice. makeOrders calls it
 * for the total and the line records call it again with the same position, so the two agree
 * without sharing state. This holds only while the rows keep the order in which makeOrders
 * returned them.
 */
import {
  attachment, autonumber, date, decimal, define, money, percent, picklist, reference, textarea,
} from '../../engine/model.ts'
import type { Maker } from '../../engine/maker.ts'
import type { Values } from '../../engine/values.ts'
import { documentFlow } from '../flows.ts'
import { byUnit, countsUp, madeWith } from './documents.ts'
import { productNamed, soldTeas, unitNamed } from './goods.ts'
import { usual } from './usual.ts'

/**
 * Position 0 is the newest order and each next one is 4 days older, so the last lies 156 days
 * back.
 */
const orderCount = 40
/** Those of the newest orders; the older ones are finished. */
const newestStates = ['2', '1', '1', '2', '2', '3', '3', '3', '3', '4', '4', '5']

export const orders = [
  define({
    ...usual('SalesOrder'),
    form: {
      基本信息: [
        autonumber('c__NOM', '订单编号', 'XS'),
        reference('accountId', '客户', 'Account', { req: true, wide: true }),
        reference('contactId', '联系人', 'Contact'),
        percent('c__youhui', '优惠'),
        date('orderDate', '下单日期', { req: true }),
        date('c__jiaohuoriqi', '交货日期'),
        picklist('c__dingdanzhuangtai', '订单状态', ['待确认', '备货中', '已发货', '已完成', '已取消'], { defaultValue: '1' }),
        picklist('c__jiesuanfangshi', '结算方式', ['款到发货', '货到付款', '月结30天']),
        textarea('description', '备注'),
      ],
      金额: [money('total', '订单金额', { readOnly: true }), money('c__yihuikuan', '已回款', { readOnly: true })],
      资料: [attachment('c__fujian', '附件')],
    },
    categories: [
      { name: '备货中', filters: [['c__dingdanzhuangtai', '=', '2']] },
      { name: '本月订单', filters: [['orderDate', '=', '$THIS_MONTH$']] },
    ],
    choices: {
      accountId: { narrows: { contactId: 'accountId' }, takesFirst: 'contactId' },
      c__yuandingdan: {
        fillsLines: {
          productId: 'productId', c__shuliang: 'c__shuliang', c__danwei: 'c__danwei', c__danweihuansuanlv: 'c__danweihuansuanlv', c__danjia: 'c__danjia',
        },
      },
    },
    rules: [],
    flows: documentFlow,
    batchApproval: true,
    records: makeOrders,
  }),
  define({
    ...usual('SalesOrderDetail'),
    nameField: 'c__mingxibianhao',
    form: {
      明细信息: [
        reference('productId', '产品', 'Product', { req: true, wide: true, only: [['c__zhuangtai', '=', '1']] }),
        decimal('c__shuliang', '数量', { req: true }),
        reference('c__danwei', '单位', 'e__jldw', { req: true }),
        decimal('c__danweihuansuanlv', '换算率'),
        money('c__danjia', '单价', { req: true }),
        money('c__jine', '金额', { compute: true, express: '={c__shuliang}*{c__danweihuansuanlv}*{c__danjia}*(100-{orderId.c__youhui})/100' }),
        autonumber('c__mingxibianhao', '明细编号', 'MX'),
        reference('orderId', '销售订单', 'SalesOrder', { readOnly: true }),
      ],
    },
    search: 'c__mingxibianhao productId',
    rules: countsUp('c__shuliang'),
    choices: {
      productId: { fills: { c__danwei: 'c__jibendanwei', c__danweihuansuanlv: 'c__jibendanwei.c__huansuanlv', c__danjia: 'price' } },
      ...byUnit,
    },
    records: make => make.rows('SalesOrder').flatMap((order, index) => linesOf(make, index).map((line, position) => ({
      ...line,
      c__mingxibianhao: `${order.c__NOM}-${position + 1}`,
      orderId: order.orderId!,
      ...madeWith(order),
    }))),
  }),
]

/** What was ordered follows from the position of the order. The newest one is for two cartons of the shop's best tea. */
function linesOf(make: Maker, order: number): Values[] {
  const teas = make.rows('Product').slice(0, soldTeas)
  // The price stays that of a single unit; a carton changes only unit and rate, which must match
  // the 10 that goods.ts gives 箱.
  const line = (tea: Values, number: number, inCartons: boolean): Values => ({
    productId: tea.productId!,
    c__shuliang: String(number),
    c__danwei: inCartons ? unitNamed(make, '箱') : tea.c__jibendanwei!,
    c__danweihuansuanlv: inCartons ? '10' : '1',
    c__danjia: tea.price!,
  })
  // 20 boxes at 268 make 5360. This order has state '2', so it gets no delivery note, and it asks
  // for more than the 15 that purchases.ts plans to leave of this tea.
  if (!order) return [line(productNamed(make, '洞庭碧螺春'), 2, true)]
  // Order 5 gets 1 + 5 % 3 = 3 lines: 2 of tea 2, 5 of tea 4 and 8 of tea 6, or 376 + 1090 + 2624
  // = 4090. Steps of 2 keep the teas of one order distinct, and quantities stay within 1 to 8.
  // Orders divisible by 6 are in cartons and have a single line.
  return Array.from({ length: 1 + order % 3 }, (_, position) =>
    line(teas[(order * 4 + position * 2) % soldTeas]!, 1 + (order * 5 + position * 3) % 8, position === 0 && order % 6 === 0))
}

const amountOf = ({ c__shuliang, c__danweihuansuanlv, c__danjia }: Values) =>
  Number(c__shuliang) * Number(c__danweihuansuanlv) * Number(c__danjia)

function makeOrders(make: Maker): Values[] {
  const buyers = make.rows('Account').filter(account => !account.owningHighSea)
  // The last contact of an account replaces earlier ones; an account without any gets an empty
  // contactId below.
  const contacts = new Map(make.rows('Contact').map(contact => [contact.accountId, contact.contactId!]))
  return Array.from({ length: orderCount }, (_, index) => {
    // Steps of 7 wrap round the buyers: with 10 of them the picks run 0, 7, 4, 1. A count
    // divisible by 7 would leave most without orders, and no buyers at all would make the next use
    // of account throw.
    const account = buyers[index * 7 % buyers.length]!
    const total = linesOf(make, index).reduce((sum, line) => sum + amountOf(line), 0)
    const orderDate = make.moment(index * 4, 3)
    const state = newestStates[index] ?? '4'
    const terms = make.option(3)
    // Finished orders are paid, shipped ones only under terms '1', payment before delivery. Orders
    // in other states have nothing paid, whatever their terms.
    const isPaid = state === '4' || state === '3' && terms === '1'
    // Numbers fall from 040 to 001 with age. Delivery is due 5 days after the order, which is
    // still ahead for positions 0 and 1, where index * 4 - 5 is negative.
    return {
      c__NOM: `XS${orderDate.replaceAll('-', '')}${String(orderCount - index).padStart(3, '0')}`,
      accountId: account.accountId!,
      contactId: contacts.get(account.accountId!) ?? '',
      c__youhui: '0',
      createdOn: make.moment(index * 4),
      orderDate,
      c__jiaohuoriqi: make.moment(index * 4 - 5, 3),
      c__dingdanzhuangtai: state,
      c__jiesuanfangshi: terms,
      description: make.one(['', '', '', '请用礼品袋分装', '送到前台即可']),
      total: total.toFixed(2),
      c__yihuikuan: (isPaid ? total : 0).toFixed(2),
    }
  })
}
