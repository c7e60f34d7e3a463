/*
 * Declares the goods receipt and its lines as two linked definitions. The header names e__rkjlmx
 * as its line entity and sums the lines' c__jine into its own c__zongjine. Stock is touched by the
 * lines alone, through their moves entry, while the header has none. Generated receipts derive
 * from purchase orders: headers are built from e__cgdd rows, and the lines then join those headers
 * with e__cgddmx rows, so the second generator depends on the first.
 */
import { autonumber, date, define, reference, textarea } from '../../engine/model.ts'
import { documentStates } from '../../engine/movements.ts'
import {
  asOrdered, byUnit, countsUp, goods, invoice, madeWith, mainWarehouse, ofProduct, rights, setting, state, today, total,
} from './documents.ts'

/**
 * The '3' in settles and the '3' in the header's records filter stand for the same receiving state
 * and have to change together. The fillsLines entry keeps c__cgddmxId in c__caigoumingxi, so a
 * line taken over from an order still points back to the order line it came from.
 */
export const receipts = [
  define({
    name: 'e__rkjl',
    label: '入库单',
    code: '243',
    id: 'c__rkjlId',
    nameField: 'c__danhao',
    form: {
      基本信息: [
        autonumber('c__danhao', '入库单号', 'RK'),
        date('c__rukuriqi', '入库日期', today),
        reference('c__caigoudingdan', '采购订单', 'e__cgdd', { wide: true }),
        reference('c__gongyingshang', '供应商', 'e__gys', { req: true, wide: true }),
        invoice,
        state,
        total,
        textarea('c__beizhu', '备注'),
      ],
    },
    card: ['c__danhao', 'c__gongyingshang', 'c__caigoudingdan', 'c__zongjine c__rukuriqi', 'c__zhuangtai owningUser'],
    columns: 'c__danhao c__zhuangtai c__gongyingshang c__caigoudingdan c__rukuriqi c__zongjine',
    filters: 'c__danhao c__gongyingshang c__rukuriqi c__zhuangtai',
    search: 'c__danhao c__gongyingshang',
    totals: 'c__zongjine',
    lines: { entity: 'e__rkjlmx', reference: 'c__rkjlId' },
    sums: [{ field: 'c__zongjine', entity: 'e__rkjlmx', reference: 'c__rkjlId', of: 'c__jine' }],
    choices: {
      c__gongyingshang: { narrows: { c__caigoudingdan: 'c__gongyingshang' } },
      c__caigoudingdan: {
        fills: { c__gongyingshang: 'c__gongyingshang', c__fapiaoleixing: 'c__fapiaoleixing' },
        fillsLines: {
          ...asOrdered, c__shuilv: 'c__shuilv', c__jibendanwei: 'c__jibendanwei', c__chanpinmingcheng: 'c__chanpinmingcheng',
          c__caigoumingxi: 'c__cgddmxId',
        },
      },
    },
    settles: { order: 'c__caigoudingdan', state: 'c__shouhuozhuangtai', done: ['3'] },
    rights,
    setting,
    // Orders in any other receiving state get no receipt. The number keeps the order's digits and
    // swaps the prefix, so CG0007 becomes RK0007. The total is copied from the order, not summed
    // here; it fits the receipt because the line generator takes over that order's lines with
    // their amounts.
    records: make => make.rows('e__cgdd').filter(({ c__shouhuozhuangtai }) => c__shouhuozhuangtai === '3').map(purchase => ({
      c__danhao: purchase.c__danhao!.replace('CG', 'RK'),
      c__rukuriqi: purchase.c__daohuoriqi!,
      c__caigoudingdan: purchase.c__cgddId!,
      c__gongyingshang: purchase.c__gongyingshang!,
      c__fapiaoleixing: purchase.c__fapiaoleixing!,
      c__zhuangtai: documentStates.done,
      c__zongjine: purchase.c__zongjine!,
      ...madeWith(purchase),
    })),
  }),
  define({
    name: 'e__rkjlmx',
    label: '入库单明细',
    code: '244',
    id: 'c__rkjlmxId',
    nameField: 'c__chanpinmingcheng',
    form: {
      明细信息: [
        ...goods('c__chanpinmingcheng'),
        reference('c__cangku', '仓库', 'e__ck', { req: true }),
        reference('c__caigoumingxi', '采购明细', 'e__cgddmx', { wide: true }),
        reference('c__rkjlId', '入库单', 'e__rkjl', { readOnly: true }),
      ],
    },
    columns: 'c__chanpinmingcheng c__cangku c__shuliang c__danwei c__danjia c__jine',
    search: 'c__chanpinmingcheng',
    totals: 'c__jine',
    rules: countsUp('c__shuliang'),
    moves: [{ product: 'c__chanpinmingcheng', warehouse: 'c__cangku', number: 'c__shuliang', rate: 'c__danweihuansuanlv' }],
    choices: {
      c__chanpinmingcheng: { narrows: { c__caigoumingxi: 'c__chanpinmingcheng' }, fills: { ...ofProduct, c__danjia: 'c__chengben' } },
      ...byUnit,
    },
    // An order with three lines gives its receipt three lines. The destructuring takes the order
    // line's own id and its order id out of the copy: the first lives on as c__caigoumingxi, the
    // second is dropped because the line now belongs to a receipt. Keys after the spread win over
    // copied ones, so warehouse, parent and whatever madeWith yields come from the receipt.
    records: make => make.rows('e__rkjl').flatMap(document => make.rows('e__cgddmx')
      .filter(line => line.c__cgddId === document.c__caigoudingdan)
      .map(({ c__cgddmxId = '', c__cgddId: _purchase, ...line }) => ({
        ...line,
        c__cangku: mainWarehouse(make),
        c__caigoumingxi: c__cgddmxId,
        c__rkjlId: document.c__rkjlId!,
        ...madeWith(document),
      }))),
  }),
]
