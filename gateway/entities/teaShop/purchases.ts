/*
 * Defines the shop's purchase orders and their lines, and generates them backwards from stock:
 * purchasesOf adds up what deliveries and warehouse documents moved, then buys enough to leave a
 * planned remainder. Both records functions call it, one for headers and totals, the other for
 * lines matched by index. It must therefore return the same list in the same order each time.
 */
import { asMoney } from '../../engine/figures.ts'
import type { Maker } from '../../engine/maker.ts'
import { autonumber, date, define, type Field, money, picklist, reference, textarea } from '../../engine/model.ts'
import { addUpStock, movementsOf, placeOf } from '../../engine/movements.ts'
import type { Values } from '../../engine/values.ts'
import { deliveries } from './deliveries.ts'
import { byUnit, countsUp, goods, invoice, madeWith, mainWarehouse, ofProduct, rights, setting, today, total } from './documents.ts'
import { boughtGoods, unitNamed } from './goods.ts'
import { warehouse } from './warehouse.ts'

export const purchases = [
  define({
    name: 'e__cgdd',
    label: '采购订单',
    code: '248',
    id: 'c__cgddId',
    nameField: 'c__danhao',
    form: {
      基本信息: [
        autonumber('c__danhao', '采购单号', 'CG'),
        date('c__caigouriqi', '采购日期', today),
        reference('c__gongyingshang', '供应商', 'e__gys', { req: true, wide: true }),
        date('c__daohuoriqi', '预计到货'),
        picklist('c__shouhuozhuangtai', '收货状态', ['待核对', '待收货', '已收货', '已取消'], { defaultValue: '1' }),
        invoice,
        total,
        money('c__yifukuan', '已付款'),
        textarea('c__beizhu', '备注'),
      ],
    },
    card: ['c__danhao', 'c__gongyingshang', 'c__zongjine c__yifukuan', 'c__caigouriqi c__shouhuozhuangtai'],
    columns: 'c__danhao c__shouhuozhuangtai c__gongyingshang c__caigouriqi c__daohuoriqi c__zongjine c__yifukuan',
    filters: 'c__danhao c__gongyingshang c__caigouriqi c__shouhuozhuangtai',
    search: 'c__danhao c__gongyingshang',
    totals: 'c__zongjine c__yifukuan',
    categories: [{ name: '待收货', filters: [['c__shouhuozhuangtai', '=', '2']] }],
    lines: { entity: 'e__cgddmx', reference: 'c__cgddId' },
    sums: [{ field: 'c__zongjine', entity: 'e__cgddmx', reference: 'c__cgddId', of: 'c__jine' }],
    rights,
    setting,
    records: make => purchasesOf(make).map(({ supplier, daysAgo, isOpen, lines }, index, { length }) => {
      const day = make.moment(daysAgo, 3)
      // Each amount passes through asMoney before adding, so the total is the sum of the amounts
      // as written. 20 boxes at cost 147.40 come to 3331.24. The factor 1.13 must agree with the
      // c__shuilv of '13' on the lines.
      const amounts = lines.map(line => Number(asMoney(line.number * Number(line.product.c__chengben) * 1.13)))
      const amount = asMoney(amounts.reduce((sum, each) => sum + each, 0))
      // The newest order is '1', the other open ones '2', received ones '3'. Payment goes by age:
      // orders of 40 and 49 days are received but unpaid, those from 58 days on are paid in full.
      return {
        c__danhao: `CG${day.replaceAll('-', '')}${String(length - index).padStart(3, '0')}`,
        c__caigouriqi: day,
        c__gongyingshang: make.rows('e__gys')[supplier]!.c__gysId!,
        c__daohuoriqi: make.moment(daysAgo - 7, 3),
        c__shouhuozhuangtai: !isOpen ? '3' : index ? '2' : '1',
        c__fapiaoleixing: '3',
        c__zongjine: amount,
        c__yifukuan: daysAgo < 50 ? '0.00' : amount,
        createdOn: `${day} 09:10:00`,
      }
    }),
  }),
  define({
    name: 'e__cgddmx',
    label: '采购订单明细',
    code: '249',
    id: 'c__cgddmxId',
    nameField: 'c__mingxibianhao',
    form: {
      明细信息: [
        // Whoever orders agrees on a price, but does not look up what others paid.
        ...goods('c__chanpinmingcheng').map((field): Field => field.name === 'c__danjia' ? { ...field, clerk: 'writes' } : field),
        autonumber('c__mingxibianhao', '明细编号', 'MX'),
        reference('c__cgddId', '采购订单', 'e__cgdd', { readOnly: true }),
      ],
    },
    columns: 'c__chanpinmingcheng c__shuliang c__danwei c__danjia c__jine',
    search: 'c__mingxibianhao c__chanpinmingcheng',
    totals: 'c__jine',
    rules: countsUp('c__shuliang'),
    choices: { c__chanpinmingcheng: { fills: { ...ofProduct, c__danjia: 'c__chengben' } }, ...byUnit },
    records: make => make.rows('e__cgdd').flatMap((document, index) => purchasesOf(make)[index]!.lines.map(({ product, number }, position) => {
      // Whole tens are written in cartons: 20 becomes 2 at rate 10, while 25 stays 25 at rate 1.
      // The price is per single unit either way.
      const inCartons = number % 10 === 0
      return {
        c__chanpinmingcheng: product.productId!,
        c__shuliang: String(inCartons ? number / 10 : number),
        c__danwei: inCartons ? unitNamed(make, '箱') : product.c__jibendanwei!,
        c__danweihuansuanlv: inCartons ? '10' : '1',
        c__jibendanwei: product.c__jibendanwei!,
        c__danjia: product.c__chengben!,
        c__shuilv: '13',
        c__mingxibianhao: `${document.c__danhao}-${position + 1}`,
        c__cgddId: document.c__cgddId!,
        ...madeWith(document),
      }
    })),
  }),
]

/**
 * Here number counts the product's own units, not cartons, and supplier is a position both in
 * boughtGoods and among the e__gys rows.
 */
interface Purchase {
  supplier: number
  daysAgo: number
  isOpen: boolean
  lines: { product: Values; number: number }[]
}

/** So many of each remain of what was bought; of the best tea only these. */
const remaining = (position: number) => position ? 20 + position * 3 : 15

/** What the shop has bought from each supplier in two rounds, and what is still to come. */
function purchasesOf(make: Maker): Purchase[] {
  const left = addUpStock([...deliveries, ...warehouse].flatMap(entity =>
    make.rows(entity.name).flatMap(record => movementsOf(entity, record))))
  const products = make.rows('Product')
  const bought = boughtGoods.flatMap((positions, supplier) => {
    const needs = positions.map(position => {
      const product = products[position]!
      const place = placeOf({ product: product.productId!, warehouse: mainWarehouse(make) })
      // If left holds -60 for the best tea, 15 + 60 = 75 must be bought. A place without movements
      // counts as 0.
      return { product, number: remaining(position) - (left.get(place)?.number ?? 0) }
    })
    // Roughly seven tenths, rounded down to whole tens: of 75, floor(5.25) * 10 = 50 come early. A
    // need below 15 gives 0.
    const early = needs.map(({ product, number }) => ({ product, number: Math.floor(number * 0.07) * 10 }))
    // The difference makes both rounds add up to the need, here 25. It pairs by index, so empty
    // early lines may be dropped only afterwards.
    const late = needs.map(({ product, number }, index) => ({ product, number: number - early[index]!.number }))
    // The open order, 20 each of the supplier's first two products, comes on top of the need
    // because it has not been received.
    return [
      { supplier, daysAgo: 3 + supplier * 2, isOpen: true, lines: needs.slice(0, 2).map(({ product }) => ({ product, number: 20 })) },
      { supplier, daysAgo: 40 + supplier * 9, isOpen: false, lines: late },
      { supplier, daysAgo: 170 + supplier * 5, isOpen: false, lines: early.filter(({ number }) => number) },
    ]
  })
  // Newest first: the header numbers and the state given to index 0 depend on this order.
  return bought.sort((a, b) => a.daysAgo - b.daysAgo)
}
