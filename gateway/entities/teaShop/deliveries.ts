/*
 * Defines the shop's delivery notes and their lines, and makes them from sales orders that are
 * shipped or finished. Choosing an order fills the lines with its goods, and sums takes the note's
 * total from the line amounts. purchases.ts hands these definitions and their rows to movementsOf
 * to work out what had to be bought, so the records here must not depend on purchase rows.
 */
import { autonumber, date, define, percent, reference, textarea } from '../../engine/model.ts'
import { documentStates } from '../../engine/movements.ts'
import type { Maker } from '../../engine/maker.ts'
import { userWithTitle } from '../../organisation/people.ts'
import { documentFlow, submitted } from '../flows.ts'
import {
  asOrdered, byUnit, countsUp, goods, invoice, madeWith, mainWarehouse, ofProduct, rights, setting, state, today, total,
} from './documents.ts'
import { productWith } from './goods.ts'

/**
 * Lines use the common goods fields, with a discount put in before c__jine and into its formula.
 * For 2 cartons at rate 10, price 268, discount 10 and tax 13 that is 2*10*268*90/100*113/100 =
 * 5451.12. The price is that of a single unit, so the rate has to stay in the formula.
 */
export const deliveries = [
  define({
    name: 'e__ckjl',
    label: '出库单',
    code: '218',
    id: 'c__ckjlId',
    nameField: 'c__danhao',
    form: {
      基本信息: [
        autonumber('c__danhao', '出库单号', 'CK'),
        date('c__chukuriqi', '出库日期', today),
        reference('c__dingdan', '销售订单', 'SalesOrder', { wide: true }),
        reference('c__kehu', '客户', 'Account', { req: true, wide: true }),
        invoice,
        state,
        total,
        textarea('c__beizhu', '备注'),
      ],
    },
    card: ['c__danhao', 'c__kehu', 'c__dingdan', 'c__zongjine c__chukuriqi', 'c__zhuangtai owningUser'],
    columns: 'c__danhao c__zhuangtai c__kehu c__dingdan c__chukuriqi c__zongjine',
    filters: 'c__danhao c__kehu c__chukuriqi c__zhuangtai',
    search: 'c__danhao c__kehu',
    totals: 'c__zongjine',
    lines: { entity: 'e__ckjlmx', reference: 'c__ckjlId' },
    sums: [{ field: 'c__zongjine', entity: 'e__ckjlmx', reference: 'c__ckjlId', of: 'c__jine' }],
    choices: {
      c__kehu: { narrows: { c__dingdan: 'accountId' } },
      c__dingdan: {
        fills: { c__kehu: 'accountId' },
        fillsLines: {
          ...asOrdered, c__dingdanmingxi: 'salesOrderDetailId', c__chanpin: 'productId', c__jibendanwei: 'productId.c__jibendanwei',
          c__youhui: 'orderId.c__youhui',
        },
      },
    },
    settles: { order: 'c__dingdan', state: 'c__dingdanzhuangtai', done: ['3', '4'] },
    flows: documentFlow,
    rights,
    setting,
    // The first five notes are open, the rest done, which relies on orders coming newest first.
    // Spreading false adds nothing, so done notes and those owned by the 店长 get no submission; the
    // fields from submitted come last and win over earlier ones. The order's total fits the lines
    // because discount and tax are made as 0.
    records: make => deliveredOrders(make).map((order, index) => ({
      c__danhao: order.c__NOM!.replace('XS', 'CK'),
      c__chukuriqi: order.c__jiaohuoriqi!,
      c__dingdan: order.orderId!,
      c__kehu: order.accountId!,
      c__fapiaoleixing: '1',
      c__zhuangtai: index < 5 ? documentStates.open : documentStates.done,
      c__zongjine: order.total!,
      ...madeWith(order),
      ...index < 5 && order.owningUser !== userWithTitle(make.oid, '店长').userId
        && submitted(make.oid, documentFlow[0]!, order.owningUser!, '0'),
    })),
  }),
  define({
    name: 'e__ckjlmx',
    label: '出库单明细',
    code: '219',
    id: 'c__ckjlmxId',
    nameField: 'c__chanpin',
    form: {
      明细信息: [
        ...goods('c__chanpin').flatMap(field => field.name !== 'c__jine' ? [field] : [
          percent('c__youhui', '优惠'),
          { ...field, express: '={c__shuliang}*{c__danweihuansuanlv}*{c__danjia}*(100-{c__youhui})/100*(100+{c__shuilv})/100' },
        ]),
        reference('c__cangku', '仓库', 'e__ck', { req: true }),
        reference('c__dingdanmingxi', '订单明细', 'SalesOrderDetail', { wide: true }),
        reference('c__ckjlId', '出库单', 'e__ckjl', { readOnly: true }),
      ],
    },
    columns: 'c__chanpin c__cangku c__shuliang c__danwei c__danjia c__jine',
    search: 'c__chanpin',
    totals: 'c__jine',
    rules: countsUp('c__shuliang'),
    moves: [{ product: 'c__chanpin', warehouse: 'c__cangku', number: 'c__shuliang', rate: 'c__danweihuansuanlv', out: true }],
    choices: {
      c__chanpin: { narrows: { c__dingdanmingxi: 'productId' }, fills: { ...ofProduct, c__danjia: 'price' } },
      ...byUnit,
    },
    // Quantity, unit, rate and price are copied unchanged from the order line, so 2 cartons stay 2
    // at rate 10.
    records: make => make.rows('e__ckjl').flatMap(document => make.rows('SalesOrderDetail')
      .filter(line => line.orderId === document.c__dingdan)
      .map(({ productId = '', salesOrderDetailId = '', c__shuliang = '', c__danwei = '', c__danweihuansuanlv = '', c__danjia = '' }) => ({
        c__shuliang,
        c__danwei,
        c__danweihuansuanlv,
        c__danjia,
        c__chanpin: productId,
        c__jibendanwei: productWith(make, productId).c__jibendanwei!,
        c__shuilv: '0',
        c__cangku: mainWarehouse(make),
        c__dingdanmingxi: salesOrderDetailId,
        c__ckjlId: document.c__ckjlId!,
        ...madeWith(document),
      }))),
  }),
]

/**
 * These states are also the done states in settles above, so both lists must agree. An order
 * without a state is left out.
 */
const deliveredOrders = (make: Maker) =>
  make.rows('SalesOrder').filter(({ c__dingdanzhuangtai = '' }) => ['3', '4'].includes(c__dingdanzhuangtai))
