/*
 * Describes money received, the profit on orders and money paid out, and makes sample rows for
 * them. Receipts and profits are computed from the rows of SalesOrder, while payments are made up
 * on their own. The last entity, e__skjl, shows the receipts a second time under other field
 * names, so whatever changes in the receipt rows shows there too.
 */
import { autonumber, date, define, int, money as amount, picklist, picture, reference, text, textarea } from '../engine/model.ts'
import { monthOf, someAccount } from './accounts.ts'
import { weeksPaid } from './sales.ts'

/**
 * One field object stands in the forms of both receipts and payments, so a change here reaches
 * both.
 */
const counterparty = reference('c__wanglaidanwei', '往来单位', 'e__wldw')

/**
 * The field helper is imported as amount because this constant takes the name money. In pays, both
 * entities name their fields for amount, date and note; receipts give the account under into,
 * payments under from.
 */
export const money = [
  define({
    name: 'ReturnMoneyRecord',
    label: '回款记录',
    code: '007',
    id: 'returnMoneyRecordId',
    nameField: 'c__danhao',
    form: {
      基本信息: [
        amount('actualAmount', '回款金额', { req: true }),
        date('receivedDate', '回款日期'),
        reference('accountId', '客户', 'Account'),
        reference('orderId', '销售订单', 'SalesOrder'),
        autonumber('c__danhao', '回款单号', 'HK'),
        picklist('paymentMethod', '付款方式', ['银行转账', '支付宝', '微信', '现金', '承兑汇票']),
        picklist('returnMoneyPhase', '回款期次', ['首付款', '进度款', '尾款', '全款']),
        picklist('c__shoukuanleixing', '收款类型', ['销售收款', '预收款', '其他收入']),
        reference('c__shoukuanzhanghu', '收款账户', 'e__yhzh'),
        counterparty,
        picklist('c__shijishoukuan', '实际收款', ['已到账', '在途']),
        reference('c__guanlianlirunfenxibiao', '利润表', 'e__lrb'),
        picture('c__tupian', '凭证图片'),
        textarea('remark', '备注'),
      ],
    },
    shortForm: 'accountId orderId actualAmount receivedDate',
    choices: {
      accountId: { narrows: { orderId: 'accountId' } },
      orderId: { fills: { accountId: 'accountId' } },
      owningUser: { fills: { c__shoukuanzhanghu: 'c__morenzhanghu' } },
    },
    pays: { kind: '回款', amount: 'actualAmount', date: 'receivedDate', note: 'remark', into: 'c__shoukuanzhanghu' },
    card: ['c__danhao', 'accountId', 'actualAmount receivedDate', 'paymentMethod returnMoneyPhase'],
    columns: 'c__danhao receivedDate actualAmount accountId orderId paymentMethod returnMoneyPhase owningUser',
    filters: 'accountId actualAmount receivedDate paymentMethod returnMoneyPhase owningUser',
    search: 'c__danhao accountId',
    totals: 'actualAmount',
    categories: [{ name: '本月回款', filters: [['receivedDate', '=', '$THIS_MONTH$']] }],
    rights: { clerk: { sees: 'own', may: ['create'] } },
    // Orders with nothing paid yield no receipt: '0.00', an empty text and a missing value all
    // count as false after Number.
    records: make => make.rows('SalesOrder').filter(order => Number(order.c__yihuikuan)).flatMap(order => {
      // Settlement type 4 is paid week by week. Such an order yields weeksPaid receipts, any other
      // paid order exactly one, dated like the order.
      const isWeekly = order.c__jiesuanfangshi === '4'
      const count = isWeekly ? weeksPaid : 1
      // Week 0 is the latest, so the suffix counts down: with three weeks, the receipt of today
      // ends in -03 and the one from 14 days ago in -01. The paid sum is shared out evenly, 1200
      // over three weeks giving 400.00 each. Full payment is found by comparing text, so paid sum
      // and total must be written with the same decimals. Every row sets createdOn, since e__skjl
      // parses it to sort by.
      return Array.from({ length: count }, (_, week) => ({
        c__guanlianlirunfenxibiao: monthOf(make, isWeekly ? make.moment(week * 7) : order.orderDate!),
        c__danhao: order.c__NOM!.replace('XS', 'HK') + (isWeekly ? `-${String(count - week).padStart(2, '0')}` : ''),
        accountId: order.accountId!,
        orderId: order.orderId!,
        actualAmount: (Number(order.c__yihuikuan) / count).toFixed(2),
        receivedDate: isWeekly ? make.moment(week * 7, 3) : order.orderDate!,
        createdOn: isWeekly ? make.moment(week * 7) : order.createdOn!,
        paymentMethod: make.option(5),
        returnMoneyPhase: isWeekly ? '2' : order.c__yihuikuan === order.total ? '4' : '1',
        c__shoukuanleixing: '1',
        c__shoukuanzhanghu: someAccount(make),
        c__shijishoukuan: '1',
        owningUser: order.owningUser!,
        owningBusinessUnit: order.owningBusinessUnit!,
      }))
    }),
  }),
  define({
    name: 'e__ddlr',
    label: '订单利润',
    code: '209',
    id: 'c__ddlrId',
    nameField: 'orderId',
    form: {
      基本信息: [
        reference('orderId', '销售订单', 'SalesOrder', { req: true }),
        amount('c__shouru', '收入', { req: true }),
        amount('c__chengben', '成本', { req: true }),
        amount('c__maoli', '毛利', { compute: true, express: '={c__shouru}-{c__chengben}' }),
      ],
    },
    columns: 'orderId c__shouru c__chengben c__maoli',
    filters: 'orderId c__maoli',
    search: 'orderId',
    totals: 'c__maoli',
    rights: { clerk: { sees: 'nothing', may: [] } },
    setting: { isSecondPwd: true },
    records: make => make.rows('SalesOrder').map(order => {
      // The cost is a share of 58 to 74 percent of the order total. With a total of 1000 and a
      // draw of 60, the row holds income 1000.00, cost 600.00 and profit 400.00, in line with the
      // formula of the profit field.
      const [income, share] = [Number(order.total), make.between(58, 74) / 100]
      return {
        orderId: order.orderId!,
        c__shouru: income.toFixed(2),
        c__chengben: (income * share).toFixed(2),
        c__maoli: (income - income * share).toFixed(2),
        createdOn: order.createdOn!,
      }
    }),
  }),
  define({
    name: 'e__fkjl',
    label: '付款记录',
    code: '203',
    id: 'c__fkjlId',
    nameField: 'c__zhaiyao',
    form: {
      基本信息: [
        text('c__zhaiyao', '摘要', { req: true }),
        amount('c__zhichujine', '支出金额', { req: true }),
        date('c__zhichuriqi', '支出日期'),
        picklist('c__zhichuleixing', '支出类型', ['采购付款', '差旅费', '办公费', '工资', '房租水电']),
        reference('c__zhanghu', '付款账户', 'e__yhzh'),
        counterparty,
        picklist('c__shijifukuan', '实际付款', ['已付', '未付']),
        int('c__fukuanqici', '付款期次'),
        picklist('c__yikaipiao', '已开票', ['0:否', '1:是']),
        amount('c__weikaipiao', '未开票金额'),
        reference('c__lirunbiao', '利润表', 'e__lrb'),
        picture('c__tupian', '凭证图片'),
      ],
    },
    card: ['c__zhaiyao', 'c__zhichujine c__zhichuriqi', 'c__zhichuleixing c__zhanghu'],
    columns: 'c__zhaiyao c__zhichujine c__zhichuriqi c__zhichuleixing c__zhanghu',
    filters: 'c__zhaiyao c__zhichujine c__zhichuriqi c__zhichuleixing',
    search: 'c__zhaiyao',
    totals: 'c__zhichujine',
    choices: { owningUser: { fills: { c__zhanghu: 'c__morenzhanghu' } } },
    pays: { kind: '付款', amount: 'c__zhichujine', date: 'c__zhichuriqi', note: 'c__zhaiyao', from: 'c__zhanghu' },
    rights: { clerk: { sees: 'own', may: ['create'] } },
    records: make => make.list(90, index => {
      // Serves as the stored type and, less one, as the position of the summary, so those texts
      // must keep the order of the options: type 4 is wages in both.
      const type = make.between(1, 5)
      // Payments lie three days apart, from now back to day 267.
      const createdOn = make.moment(index * 3)
      // The date part alone, cut from the creation time, so that payment date, profit month and
      // creation agree; row 10 has all three from 30 days ago.
      const day = createdOn.slice(0, 10)
      return {
        c__zhaiyao: ['支付供应商货款', '客户拜访差旅报销', '办公用品采购', '员工工资发放', '办公室租金'][type - 1]!,
        c__zhichujine: make.amount(2, 800),
        c__zhichuriqi: day,
        c__lirunbiao: monthOf(make, day),
        c__zhichuleixing: String(type),
        c__zhanghu: someAccount(make),
        c__shijifukuan: '1',
        c__fukuanqici: '1',
        c__yikaipiao: '0',
        createdOn,
      }
    }),
  }),
  define({
    name: 'e__skjl',
    label: '收款记录',
    code: '267',
    id: 'c__skjlId',
    nameField: 'c__zhaiyao',
    ofReceiptsApart: true,
    form: {
      基本信息: [
        text('c__zhaiyao', '摘要', { req: true }),
        amount('c__shoukuanjine', '收款金额', { req: true }),
        date('c__shoukuanriqi', '收款日期'),
        reference('c__zhanghu', '收款账户', 'e__yhzh'),
      ],
    },
    columns: 'c__zhaiyao c__shoukuanjine c__shoukuanriqi c__zhanghu',
    filters: 'c__zhaiyao c__shoukuanjine c__shoukuanriqi',
    search: 'c__zhaiyao',
    totals: 'c__shoukuanjine',
    virtual: true,
    // The same money once more, whoever wrote it down; the newest comes first.
    records: make => make.rows('ReturnMoneyRecord')
      .toSorted((one, other) => Date.parse(other.createdOn!) - Date.parse(one.createdOn!))
      .map(receipt => ({
        c__zhaiyao: receipt.c__danhao!,
        c__shoukuanjine: receipt.actualAmount!,
        c__shoukuanriqi: receipt.receivedDate!,
        c__zhanghu: receipt.c__shoukuanzhanghu!,
      })),
  }),
]
