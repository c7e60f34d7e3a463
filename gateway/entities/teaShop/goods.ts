import { barcode, decimal, define, mayRead, money, picklist, picture, reference, text, textarea } from '../../engine/model.ts'
import type { Maker } from '../../engine/maker.ts'
import type { Values } from '../../engine/values.ts'
import { productClasses, tree } from '../trees.ts'
import { usual } from './usual.ts'

/** How many of a product's own units a unit holds. */
const units = { 盒: 1, 罐: 1, 饼: 1, 个: 1, 箱: 10 }

export const unitNamed = (make: Maker, name: keyof typeof units) =>
  make.rows('e__jldw').find(unit => unit.c__mingcheng === name)!.c__jldwId!

type Goods = [name: string, description: string, unit: keyof typeof units, price: number, sort: string]

/** The teas that are sold by themselves come first. */
const goods: Goods[] = [
  ['洞庭碧螺春', '125克', '盒', 268, '碧螺春'],
  ['西湖龙井', '250克', '盒', 398, '龙井'],
  ['安吉白茶', '100克', '盒', 188, '白茶'],
  ['祁门红茶', '150克', '盒', 158, '工夫红茶'],
  ['正山小种', '150克', '盒', 218, '小种红茶'],
  ['安溪铁观音', '250克', '盒', 228, '铁观音'],
  ['武夷大红袍', '125克', '盒', 328, '岩茶'],
  ['茉莉花茶', '200克', '盒', 96, '花茶'],
  ['云南普洱熟茶', '357克', '饼', 168, '普洱'],
  ['碧螺春小罐', '50克', '罐', 98, '碧螺春'],
  ['祁门红茶小罐', '50克', '罐', 68, '工夫红茶'],
  ['双罐礼盒纸箱', '32×22×10厘米', '个', 18, '包装'],
  ['碧螺春双罐礼盒', '2罐×50克', '盒', 238, '礼盒'],
  ['祁门红茶双罐礼盒', '2罐×50克', '盒', 178, '礼盒'],
]
export const soldTeas = 9
/** By the position of the supplier; gift boxes are made in the shop. */
export const boughtGoods = [[0, 1, 2, 3, 4], [5, 6, 7, 8], [9, 10], [11]]

const classes = {
  绿茶: ['碧螺春', '龙井', '白茶'],
  红茶: ['工夫红茶', '小种红茶'],
  乌龙茶: ['铁观音', '岩茶'],
  其他茶: ['花茶', '普洱'],
  礼品: ['礼盒', '包装'],
}

/** What a gift box is made of. */
const parts: Record<string, [name: string, number: number][]> = {
  碧螺春双罐礼盒: [['碧螺春小罐', 2], ['双罐礼盒纸箱', 1]],
  祁门红茶双罐礼盒: [['祁门红茶小罐', 2], ['双罐礼盒纸箱', 1]],
}

export const productNamed = (make: Maker, name: string): Values =>
  make.rows('Product').find(({ productName }) => productName === name)!

export const productWith = (make: Maker, id?: string): Values => make.rows('Product').find(({ productId }) => productId === id)!

export const goodsOfShop = [
  tree('Subject', '产品分类', '013', '>', classes),
  define({
    name: 'e__jldw',
    label: '计量单位',
    code: '240',
    id: 'c__jldwId',
    nameField: 'c__mingcheng',
    form: { 基本信息: [text('c__mingcheng', '名称', { req: true }), decimal('c__huansuanlv', '换算率', { req: true })] },
    columns: 'c__mingcheng c__huansuanlv',
    search: 'c__mingcheng c__huansuanlv',
    rights: mayRead,
    records: () => Object.entries(units).map(([c__mingcheng, rate]) => ({ c__mingcheng, c__huansuanlv: String(rate) })),
  }),
  define({
    name: 'Product',
    label: '产品',
    code: '004',
    id: 'productId',
    nameField: 'productName',
    form: {
      基本信息: [
        text('productName', '产品名称', { req: true }),
        text('c__guige', '规格'),
        barcode('c__chanpintiaoma', '产品条码'),
        reference('subjectId', '产品分类', 'Subject', { subjectType: productClasses, selectionFinalLevel: true }),
        picture('c__chanpintupian', '产品图片'),
        reference('c__jibendanwei', '基本单位', 'e__jldw', { req: true }),
        money('price', '零售价', { req: true }),
        money('c__chengben', '成本价', { clerk: 'nothing' }),
        picklist('c__zhuangtai', '状态', ['在售', '停售'], { defaultValue: '1' }),
        textarea('description', '产品说明'),
      ],
    },
    card: ['productName', 'c__chanpintupian', 'c__guige price', 'c__jibendanwei c__zhuangtai'],
    columns: 'productName c__guige c__jibendanwei price c__chengben c__zhuangtai',
    filters: 'productName subjectId price c__zhuangtai',
    search: 'productName c__guige',
    categories: [{ name: '在售', filters: [['c__zhuangtai', '=', '1']], isDefault: true }],
    rights: mayRead,
    records: make => goods.map(([productName, c__guige, unit, price, sort], index) => ({
      productName,
      c__guige,
      c__chanpintiaoma: `69${make.digits(11)}`,
      subjectId: make.rows('Subject').find(({ name }) => name === sort)!.treeId!,
      c__chanpintupian: `tea/${index}.svg`,
      c__jibendanwei: unitNamed(make, unit),
      price: price.toFixed(2),
      c__chengben: (price * 0.55).toFixed(2),
      c__zhuangtai: '1',
      description: '',
    })),
  }),
  define({ ...usual('e__ck'), records: () => ['总仓', '山塘店'].map(c__mingcheng => ({ c__mingcheng })) }),
  define({
    name: 'e__wlqd',
    label: '物料清单',
    code: '241',
    id: 'c__wlqdId',
    nameField: 'c__mingcheng',
    form: {
      基本信息: [
        text('c__mingcheng', '名称', { req: true }),
        reference('c__chanpinmingcheng', '成品', 'Product', { req: true, wide: true }),
      ],
    },
    card: ['c__mingcheng', 'c__chanpinmingcheng'],
    columns: 'c__mingcheng c__chanpinmingcheng',
    search: 'c__mingcheng',
    lines: { entity: 'e__wlqdmx', reference: 'c__wlqdId' },
    rights: mayRead,
    records: make => Object.keys(parts).map(name =>
      ({ c__mingcheng: `${name}配方`, c__chanpinmingcheng: productNamed(make, name).productId! })),
  }),
  define({
    name: 'e__wlqdmx',
    label: '物料清单明细',
    code: '242',
    id: 'c__wlqdmxId',
    nameField: 'c__wuliao',
    form: {
      明细信息: [
        reference('c__wuliao', '物料', 'Product', { req: true, wide: true }),
        decimal('c__yongliang', '用量', { req: true }),
        reference('c__wuliaodanwei', '单位', 'e__jldw', { req: true }),
        reference('c__lingliaocangku', '领料仓库', 'e__ck'),
        reference('c__wlqdId', '物料清单', 'e__wlqd', { readOnly: true }),
      ],
    },
    columns: 'c__wuliao c__yongliang c__wuliaodanwei c__lingliaocangku',
    search: 'c__wuliao',
    choices: { c__wuliao: { fills: { c__wuliaodanwei: 'c__jibendanwei' } } },
    records: make => make.rows('e__wlqd').flatMap(({ c__wlqdId = '', c__chanpinmingcheng }) =>
      parts[productWith(make, c__chanpinmingcheng).productName!]!.map(([name, number]) => {
        const { productId = '', c__jibendanwei = '' } = productNamed(make, name)
        return {
          c__wuliao: productId,
          c__yongliang: String(number),
          c__wuliaodanwei: c__jibendanwei,
          c__lingliaocangku: make.rows('e__ck')[0]!.c__ckId!,
          c__wlqdId,
        }
      })),
  }),
]
