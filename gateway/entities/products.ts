/*
 * Defines products and their prices and writes sample products by going round a short list of
 * goods. Name, price, picture and category of a product follow from its position in that round.
 * `priceOf` is exported because orders work out their totals from positions too, so a product's
 * row and its price must keep the same position. Suppliers and the category tree have to be there
 * before the products are written.
 */
import { barcode, define, int, mayRead, money, picklist, picture, reference, text, textarea } from '../engine/model.ts'
import { productFlows, submitted } from './flows.ts'
import { productClasses } from './trees.ts'

/**
 * The names are keys: `keptAs` uses them, and the sample rows look for a category with exactly the
 * same name and fail without one. The order matters as well, since it fixes prices and picture
 * numbers.
 */
const goods: [name: string, price: number][] = [
  ['伺服电机', 1860], ['减速机', 2450], ['变频器', 1320], ['可编程控制器', 3680], ['触摸屏', 980], ['光电传感器', 126],
  ['接近开关', 58], ['气动夹爪', 760], ['直线模组', 2180], ['工业相机', 4650], ['电磁阀', 145], ['滚珠丝杠', 890],
  ['深沟球轴承', 36],
]
/** Which goods are counted by batches (2) or serial numbers (3). */
const keptAs: Record<string, string> = { 光电传感器: '2', 接近开关: '2', 电磁阀: '2', 伺服电机: '3', 可编程控制器: '3', 工业相机: '3' }
/**
 * Stored as codes by position, so 台 is '1' and 米 is '4'. Order lines ask for cutting requirements
 * when the unit is '4', so a new unit belongs at the end.
 */
export const units = ['台', '个', '套', '米']

/**
 * Each further round through the 13 goods costs 10% of the list price more. Product 0 costs 1860,
 * product 13 costs 1860 * 11 / 10 = 2046, and product 27 is the second item in its third round,
 * 2450 * 12 / 10 = 2940. Expects a whole number from 0 up.
 */
export const priceOf = (product: number) => goods[product % goods.length]![1] * (10 + Math.floor(product / goods.length)) / 10

/**
 * The first rule compares gross profit with -0.01, the smallest loss in two decimals: price 100
 * and cost 100.01 are refused, equal amounts pass. Price, cost and profit have to stay in step
 * with the expressions in the form.
 */
export const products = [
  define({
    name: 'Product',
    label: '产品',
    code: '004',
    id: 'productId',
    nameField: 'productName',
    form: {
      基本信息: [
        text('productName', '产品名称', { req: true }),
        barcode('c__chanpintiaoma', '产品条码'),
        text('c__guige', '规格型号'),
        reference('subjectId', '产品分类', 'Subject', { subjectType: productClasses, selectionFinalLevel: true }),
        picture('c__chanpintupian', '产品图片'),
        picklist('c__danwei', '单位', units),
        picklist('c__zhuangtai', '状态', ['在售', '停售']),
        textarea('description', '产品说明'),
      ],
      价格: [
        money('price', '标准单价', { req: true }),
        money('c__hanshuidanjia', '含税单价', { compute: true, express: '={price}*1.13' }),
        money('c__chengben', '成本价', { clerk: 'nothing' }),
        money('c__maoli', '毛利', { clerk: 'nothing', compute: true, express: '={price}-{c__chengben}' }),
        text('c__tiaojiashuoming', '调价说明'),
      ],
      采购与库存: [
        reference('c__gongyingshang', '供应商', 'e__gys'),
        reference('c__caigouyuan', '采购员', 'User'),
        int('c__kucun', '库存数量', { clerk: 'reads' }),
        picklist('c__guanlifangshi', '库存管理', ['普通', '批号', '序列号'], { defaultValue: '1' }),
      ],
    },
    card: ['productName', 'c__chanpintupian', 'c__guige price', 'c__kucun c__zhuangtai'],
    columns: 'productName c__guige c__danwei price c__chengben c__kucun c__zhuangtai',
    filters: 'productName subjectId c__guige price c__kucun c__zhuangtai',
    search: 'productName c__guige',
    categories: [
      { name: '在售', filters: [['c__zhuangtai', '=', '1']], isDefault: true },
      { name: '缺货或停售', filters: [['c__kucun', '=', '0'], ['c__zhuangtai', '=', '2']], any: true },
    ],
    choices: { c__gongyingshang: { fills: { c__caigouyuan: 'owningUser' } } },
    rules: [
      { type: 0, when: [['c__maoli', '<=', '-0.01']], error: '标准单价不能低于成本价' },
      { type: 0, when: [['c__zhuangtai', '=', '2'], ['description', '=', '$NULL$']], error: '停售的产品须填写产品说明' },
    ],
    flows: productFlows,
    rights: mayRead,
    // A row's position must stay equal to the number given to `priceOf`, because order lines find
    // their product by it.
    records: make => make.list(96, index => {
      const [name] = goods[index % goods.length]!
      // The cost is set at 60% of this, so 1860.00 gives 1116.00 and a profit of 744.00, well
      // clear of the rule against selling below cost.
      const price = priceOf(index)
      // Drawn once and used in both the name and the specification, which therefore agree, for
      // instance HD300-47.
      const model = `${make.one(['YS', 'HD', 'KT'])}${make.between(1, 9)}00-${make.digits(2)}`
      // Rows where `index % 13` is 7 store 0 instead. As there are 13 goods, that is 气动夹爪 in every
      // round, which gives the out-of-stock category something to show.
      const stock = make.between(0, 600)
      // Needs at least twelve suppliers, or reading `c__gysId` would throw. The buyer is the
      // supplier's owner, the same value that `choices` fills in when a supplier is chosen. The
      // first three rows also take in what `submitted` returns; for the others the spread of
      // `false` adds nothing.
      const supplier = make.rows('e__gys')[index % 12]!
      return {
        productName: `${name} ${model}`,
        c__chanpintiaoma: `69${make.digits(11)}`,
        c__guige: model,
        subjectId: make.rows('Subject').find(each => each.name === name)!.treeId!,
        c__chanpintupian: `product/${index % goods.length}.svg`,
        c__danwei: make.option(3),
        price: price.toFixed(2),
        c__chengben: (price * 0.6).toFixed(2),
        c__kucun: String(index % 13 === 7 ? 0 : stock),
        c__guanlifangshi: keptAs[name] ?? '1',
        c__zhuangtai: make.chance(0.9) ? '1' : '2',
        description: `${name}，适用于自动化产线与设备改造。`,
        c__gongyingshang: supplier.c__gysId!,
        c__caigouyuan: supplier.owningUser!,
        ...index < 3 && submitted(make.oid, productFlows[0]!, supplier.owningUser!, '0'),
      }
    }),
  }),
]
