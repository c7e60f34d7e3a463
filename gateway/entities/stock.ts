/*
 * Defines warehouses, delivery notes with their lines, batches and serial numbers, each with its
 * form and generated records. The records build on one another through make.rows: delivered orders
 * become notes, order lines become note lines, and the serial numbers issued there return as
 * entries of the serial register. Ids such as c__ckjlId are not set here but read back from those
 * rows. The value compared with keptBy decides whether a product gets batches, serial numbers or
 * neither.
 */
import { autonumber, date, decimal, define, mayRead, picklist, picture, reference, text, textarea } from '../engine/model.ts'
import type { Values } from '../engine/values.ts'
import { units } from './products.ts'

/** How a product is kept: what counts as "序列号" leaves the house by its numbers. */
export const keptBy = { batch: '2', serial: '3' }

/** A serial number as lines of stock documents hold it. */
const serialEntry = (serialName: string) =>
  ({ serialName, remark: '', isEditSerial: 'false', isEditDesc: 'false', state: '1' })

export const stock = [
  define({
    name: 'e__ck',
    label: '仓库',
    code: '217',
    id: 'c__ckId',
    nameField: 'c__mingcheng',
    form: { 基本信息: [text('c__mingcheng', '仓库名称', { req: true })] },
    columns: 'c__mingcheng',
    search: 'c__mingcheng',
    rights: mayRead,
    records: () => ['成品仓', '配件仓', '退货仓'].map(c__mingcheng => ({ c__mingcheng })),
  }),
  define({
    name: 'e__ckjl',
    label: '出库单',
    code: '218',
    id: 'c__ckjlId',
    nameField: 'c__danhao',
    form: {
      基本信息: [
        autonumber('c__danhao', '出库单号', 'CK'),
        date('c__chukuriqi', '出库日期', { req: true }),
        reference('c__dingdan', '销售订单', 'SalesOrder', {
          wide: true,
          script: {
            on: 'open',
            text: 'setCondition({ type: "AND", filters: [{ fieldName: "c__dingdanzhuangtai", operator: "=", value: "1,2" }] })',
          },
        }),
        reference('c__kehu', '客户', 'Account', { req: true, wide: true }),
        textarea('c__beizhu', '备注'),
      ],
    },
    card: ['c__danhao', 'c__kehu', 'c__dingdan c__chukuriqi'],
    columns: 'c__danhao c__kehu c__dingdan c__chukuriqi owningUser',
    filters: 'c__danhao c__kehu c__chukuriqi',
    search: 'c__danhao c__kehu',
    lines: { entity: 'e__ckjlmx', reference: 'c__ckjlId' },
    choices: {
      c__kehu: { narrows: { c__dingdan: 'accountId' } },
      c__dingdan: {
        fills: { c__kehu: 'accountId' },
        fillsLines: {
          c__chanpin: 'productId', c__shuliang: 'c__shuliang', c__danwei: 'c__danwei', c__tupian: 'productId.c__chanpintupian',
        },
      },
    },
    rights: { clerk: { sees: 'own', may: ['create', 'update'] } },
    setting: { isInventory: true, inventoryVersions: 'V2' },
    // Only orders in state '3' get a note, under the order's own number with XS swapped for CK.
    // The index counts after the filter, so the first delivered order gets moment 0 whatever its
    // place among all orders.
    records: make => make.rows('SalesOrder')
      .filter(order => order.c__dingdanzhuangtai === '3')
      .map((order, index) => ({
        c__danhao: order.c__NOM!.replace('XS', 'CK'),
        c__chukuriqi: make.moment(index, 3),
        c__dingdan: order.orderId!,
        c__kehu: order.accountId!,
        createdOn: make.moment(index),
        owningUser: order.owningUser!,
        owningBusinessUnit: order.owningBusinessUnit!,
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
        reference('c__chanpin', '产品', 'Product', {
          req: true, wide: true, script: { on: 'change', text: 'productInventory()' },
        }),
        reference('c__cangku', '仓库', 'e__ck'),
        reference('c__pihao', '批号', 'e__kcmx'),
        decimal('c__shuliang', '数量', { req: true }),
        picklist('c__danwei', '单位', units),
        picture('c__tupian', '产品图片'),
        reference('c__ckjlId', '出库单', 'e__ckjl', { readOnly: true }),
      ],
    },
    unseen: [text('serialData', '序列号')],
    columns: 'c__chanpin c__cangku c__pihao c__shuliang c__danwei',
    filters: 'c__chanpin c__shuliang',
    search: 'c__chanpin',
    totals: 'c__shuliang',
    choices: {
      c__chanpin: { narrows: { c__pihao: 'c__chanpin' }, fills: { c__danwei: 'c__danwei', c__tupian: 'c__chanpintupian' } },
    },
    records: make => {
      const [products, lines] = [make.rows('Product'), make.rows('SalesOrderDetail')]
      // The sales order joins both sides: a note takes the lines whose orderId is its c__dingdan.
      // Position restarts at 0 for each note, as the filter runs before the map.
      return make.rows('e__ckjl').flatMap(document => lines
        .filter(line => line.orderId === document.c__dingdan)
        .map(({ productId, c__shuliang, c__danwei }, position) => {
          // A line whose product cannot be found fails here, since destructuring undefined throws.
          const { c__guige, c__guanlifangshi } = products.find(product => product.productId === productId)!
          // One number per piece: specification, last four characters of the note's number,
          // position of the line, count from 01. For specification A1, a note ending in 0012 and
          // three pieces on its second line, these are A1-0012101 to A1-0012103. The position
          // keeps lines with the same specification apart.
          const numbers = Array.from({ length: Number(c__shuliang) }, (_, index) =>
            serialEntry(`${c__guige}-${document.c__danhao!.slice(-4)}${position}${String(index + 1).padStart(2, '0')}`))
          // Only products kept by serial number store the list, as JSON text; the others get an
          // empty string, which the serial register below reads as no entries.
          return {
            c__chanpin: productId!,
            c__shuliang: c__shuliang!,
            c__danwei: c__danwei!,
            c__ckjlId: document.c__ckjlId!,
            serialData: c__guanlifangshi === keptBy.serial ? JSON.stringify(numbers) : '',
            owningUser: document.owningUser!,
            owningBusinessUnit: document.owningBusinessUnit!,
          }
        }))
    },
  }),
  define({
    name: 'e__kcmx',
    label: '库存批次',
    code: '220',
    id: 'c__kcmxId',
    nameField: 'c__pihao',
    form: {
      基本信息: [
        text('c__pihao', '批号', { req: true }),
        reference('c__chanpin', '产品', 'Product', { req: true }),
        date('c__rukuriqi', '入库日期'),
      ],
    },
    columns: 'c__pihao c__chanpin c__rukuriqi',
    search: 'c__pihao',
    rights: mayRead,
    // Two batches for each product kept by batch, at 12 and 70 plus its index: the second product
    // has 13 and 71. Code and date come from the same moment, so a batch code repeats its date of
    // receipt.
    records: make => make.rows('Product').filter(({ c__guanlifangshi }) => c__guanlifangshi === keptBy.batch)
      .flatMap((product, index) => [12, 70].map(age => ({
        c__pihao: `P${make.moment(age + index, 3).replaceAll('-', '')}`,
        c__chanpin: product.productId!,
        c__rukuriqi: make.moment(age + index, 3),
      }))),
  }),
  define({
    name: 'e__xlh',
    label: '序列号',
    code: '221',
    id: 'c__xlhId',
    nameField: 'c__xuliehao',
    form: {
      基本信息: [
        text('c__xuliehao', '序列号', { req: true }),
        reference('c__chanpin', '产品', 'Product', { req: true }),
        picklist('c__zhuangtai', '状态', ['在库', '已出库']),
      ],
    },
    columns: 'c__xuliehao c__chanpin c__zhuangtai',
    filters: 'c__xuliehao c__chanpin c__zhuangtai',
    search: 'c__xuliehao',
    rights: mayRead,
    // Numbers in stock come first with state '1', then those on delivery lines with '2'. The
    // former end in four digits, as in A1-0030, the latter in seven characters or more, so the two
    // groups do not clash within a specification. Empty serialData becomes '[]' because JSON.parse
    // throws on an empty string.
    records: make => [
      ...make.rows('Product').filter(({ c__guanlifangshi }) => c__guanlifangshi === keptBy.serial).flatMap(product =>
        Array.from({ length: 30 }, (_, index) =>
          serial(`${product.c__guige}-${String(index + 1).padStart(4, '0')}`, product.productId!, '1'))),
      ...make.rows('e__ckjlmx').flatMap(({ c__chanpin, serialData }) =>
        (JSON.parse(serialData || '[]') as { serialName: string }[]).map(({ serialName }) => serial(serialName, c__chanpin!, '2'))),
    ],
  }),
]

/**
 * Declared after stock, so records may call it only once the module has loaded.
 */
const serial = (c__xuliehao: string, c__chanpin: string, c__zhuangtai: string): Values => ({ c__xuliehao, c__chanpin, c__zhuangtai })
