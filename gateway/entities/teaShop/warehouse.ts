/*
 * Declares transfers, assemblies and the material lines of assemblies, each with the moves that
 * stockTable.ts adds up. A transfer has two moves over the same quantity, one out and one in, so
 * the total over both warehouses stays the same. An assembly splits its effect: the header brings
 * in the finished product, and each line takes a material out of its own warehouse. Generated
 * assemblies follow the bills of materials, and their lines are then built from the finished
 * headers, so e__zzdmx relies on e__zzd, which relies on e__wlqd.
 */
import { asQuantity } from '../../engine/figures.ts'
import { autonumber, date, decimal, define, reference, textarea } from '../../engine/model.ts'
import { documentStates } from '../../engine/movements.ts'
import { countsUp, madeWith, mainWarehouse, rights, setting, state, today } from './documents.ts'
import { productNamed, productWith } from './goods.ts'

/** Goods change their place, or become other goods. */
export const warehouse = [
  define({
    name: 'e__kctb',
    label: '调拨单',
    code: '245',
    id: 'c__kctbId',
    nameField: 'c__danhao',
    form: {
      基本信息: [
        autonumber('c__danhao', '调拨单号', 'DB'),
        date('c__tiaoboriqi', '调拨日期', today),
        reference('c__tiaobochanpin', '调拨产品', 'Product', { req: true, wide: true }),
        decimal('c__tiaoboshuliang', '调拨数量', { req: true }),
        reference('c__jibendanwei', '基本单位', 'e__jldw', { req: true }),
        reference('c__tiaochucangku', '调出仓库', 'e__ck', { req: true }),
        reference('c__tiaorucangku', '调入仓库', 'e__ck', { req: true }),
        state,
        textarea('c__beizhu', '备注'),
      ],
    },
    card: ['c__danhao', 'c__tiaobochanpin', 'c__tiaoboshuliang c__tiaoboriqi', 'c__tiaochucangku c__tiaorucangku', 'c__zhuangtai'],
    columns: 'c__danhao c__zhuangtai c__tiaobochanpin c__tiaoboshuliang c__tiaochucangku c__tiaorucangku c__tiaoboriqi',
    filters: 'c__danhao c__tiaobochanpin c__tiaoboriqi c__zhuangtai',
    search: 'c__danhao c__tiaobochanpin',
    rules: countsUp('c__tiaoboshuliang'),
    choices: { c__tiaobochanpin: { fills: { c__jibendanwei: 'c__jibendanwei' } } },
    moves: [
      { product: 'c__tiaobochanpin', warehouse: 'c__tiaochucangku', number: 'c__tiaoboshuliang', out: true },
      { product: 'c__tiaobochanpin', warehouse: 'c__tiaorucangku', number: 'c__tiaoboshuliang' },
    ],
    rights,
    setting,
    // The suffix counts down while the index goes up: index 0 gets 004 and index 3 gets 001. The 4
    // therefore has to follow the length of this list. Only the first transfer is left open, as
    // index 0 is falsy; the other three are done. The pairs mix text and numbers, so both parts go
    // through String before use.
    records: make => [['西湖龙井', 10], ['茉莉花茶', 12], ['武夷大红袍', 6], ['祁门红茶', 8]].map(([name, number], index) => {
      // The offsets are 9, 30, 51 and 72. The result has to be a plain date with hyphens, because
      // the number strips them and createdOn appends a time of day.
      const day = make.moment(9 + index * 21, 3)
      // Takes the first two warehouses by position, so the order of the e__ck rows decides which
      // one gives and which one receives. At least two rows must exist, since reading c__ckId of a
      // missing one throws.
      const [main, shop] = make.rows('e__ck')
      // A product row without an id or a base unit yields an empty text here rather than
      // undefined.
      const { productId = '', c__jibendanwei = '' } = productNamed(make, String(name))
      return {
        c__danhao: `DB${day.replaceAll('-', '')}${String(4 - index).padStart(3, '0')}`,
        c__tiaoboriqi: day,
        c__tiaobochanpin: productId,
        c__tiaoboshuliang: String(number),
        c__jibendanwei,
        c__tiaochucangku: main!.c__ckId!,
        c__tiaorucangku: shop!.c__ckId!,
        c__zhuangtai: index ? documentStates.done : documentStates.open,
        createdOn: `${day} 09:30:00`,
      }
    }),
  }),
  define({
    name: 'e__zzd',
    label: '组装单',
    code: '246',
    id: 'c__zzdId',
    nameField: 'c__danhao',
    form: {
      基本信息: [
        autonumber('c__danhao', '组装单号', 'ZZ'),
        date('c__zuzhuangriqi', '组装日期', today),
        reference('c__wuliaoqingdan', '物料清单', 'e__wlqd', { req: true, wide: true }),
        reference('c__chanpinmingcheng', '成品', 'Product', { req: true, wide: true }),
        decimal('c__shuliang', '组装数量', { req: true }),
        reference('c__jibendanwei', '基本单位', 'e__jldw', { req: true }),
        reference('c__rukucangku', '入库仓库', 'e__ck', { req: true }),
        state,
        textarea('c__beizhu', '备注'),
      ],
    },
    card: ['c__danhao', 'c__chanpinmingcheng', 'c__shuliang c__zuzhuangriqi', 'c__rukucangku c__zhuangtai'],
    columns: 'c__danhao c__zhuangtai c__chanpinmingcheng c__shuliang c__rukucangku c__zuzhuangriqi',
    filters: 'c__danhao c__chanpinmingcheng c__zuzhuangriqi c__zhuangtai',
    search: 'c__danhao c__chanpinmingcheng',
    lines: { entity: 'e__zzdmx', reference: 'c__zzdId' },
    rules: countsUp('c__shuliang'),
    choices: {
      c__wuliaoqingdan: {
        fills: { c__chanpinmingcheng: 'c__chanpinmingcheng', c__jibendanwei: 'c__chanpinmingcheng.c__jibendanwei' },
        fillsLines: {
          c__wuliao: 'c__wuliao', c__lingliaoshuliang: 'c__yongliang', c__danwei: 'c__wuliaodanwei', c__lingliaocangku: 'c__lingliaocangku',
        },
      },
    },
    moves: [{ product: 'c__chanpinmingcheng', warehouse: 'c__rukucangku', number: 'c__shuliang' }],
    rights,
    setting,
    // Makes one finished assembly of 8 pieces for each bill of materials. The unit is looked up
    // from the product, as the form also does through c__chanpinmingcheng.c__jibendanwei. Counting
    // down from 2 gives the suffixes 002 and 001, which presumes at most two bills; a third would
    // end in 000.
    records: make => make.rows('e__wlqd').map((list, index) => {
      // Offsets run 14, 44 and so on, one step of 30 for each bill.
      const day = make.moment(14 + index * 30, 3)
      return {
        c__danhao: `ZZ${day.replaceAll('-', '')}${String(2 - index).padStart(3, '0')}`,
        c__zuzhuangriqi: day,
        c__wuliaoqingdan: list.c__wlqdId!,
        c__chanpinmingcheng: list.c__chanpinmingcheng!,
        c__shuliang: '8',
        c__jibendanwei: productWith(make, list.c__chanpinmingcheng).c__jibendanwei!,
        c__rukucangku: mainWarehouse(make),
        c__zhuangtai: documentStates.done,
        createdOn: `${day} 10:15:00`,
      }
    }),
  }),
  define({
    name: 'e__zzdmx',
    label: '组装单明细',
    code: '247',
    id: 'c__zzdmxId',
    nameField: 'c__wuliao',
    form: {
      明细信息: [
        reference('c__wuliao', '物料', 'Product', { req: true, wide: true }),
        decimal('c__lingliaoshuliang', '领料数量', { req: true }),
        reference('c__danwei', '单位', 'e__jldw', { req: true }),
        reference('c__lingliaocangku', '领料仓库', 'e__ck', { req: true }),
        reference('c__zzdId', '组装单', 'e__zzd', { readOnly: true }),
      ],
    },
    columns: 'c__wuliao c__lingliaoshuliang c__danwei c__lingliaocangku',
    search: 'c__wuliao',
    rules: countsUp('c__lingliaoshuliang'),
    choices: { c__wuliao: { fills: { c__danwei: 'c__jibendanwei' } } },
    moves: [{ product: 'c__wuliao', warehouse: 'c__lingliaocangku', number: 'c__lingliaoshuliang', out: true }],
    // Joins each assembly with the parts of the bill it names; a bill without parts leaves the
    // assembly without lines. The usage on the bill is for one piece, so it is multiplied by the
    // assembled quantity: 0.25 a piece comes to 2 for 8 pieces. Both factors are stored as text,
    // hence the Number calls, and the product passes through asQuantity before it becomes text
    // again. The c__zzdId set here is what lets stockTable.ts leave out the lines of a void
    // assembly.
    records: make => make.rows('e__zzd').flatMap(document => make.rows('e__wlqdmx')
      .filter(({ c__wlqdId }) => c__wlqdId === document.c__wuliaoqingdan)
      .map(part => ({
        c__wuliao: part.c__wuliao!,
        c__lingliaoshuliang: String(asQuantity(Number(part.c__yongliang) * Number(document.c__shuliang))),
        c__danwei: part.c__wuliaodanwei!,
        c__lingliaocangku: part.c__lingliaocangku!,
        c__zzdId: document.c__zzdId!,
        ...madeWith(document),
      }))),
  }),
]
