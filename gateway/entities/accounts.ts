/*
 * Defines a company's money accounts, its monthly profit rows, its business partners, and the
 * transfers and counts of money, each with a function that makes its first records. Balances are
 * not made up here: they are figured from the rows of e__szmx. Transfers and counts name, under
 * pays, the fields that hold their amount, date, note and accounts. Accounts are known by their
 * position in one list and profit rows by their position among the last months, so the records
 * that refer to them must work out ids in the same way.
 */
import { figuresOf, transferred } from '../engine/ledger.ts'
import { date, define, mayRead, money, picture, reference, text, textarea } from '../engine/model.ts'
import type { Maker } from '../engine/maker.ts'
import { accountAt, idOf } from '../organisation/people.ts'

/**
 * The order matters: a position here is the index that accountAt turns into an id. The transfers
 * below count on 0 for 对公账户, 3 for 微信 and 4 for 支付宝, so a new name belongs at the end.
 */
const names = ['对公账户', '现金', '个人银行', '微信', '支付宝']

/** An account that things are paid from or into, the first ones more often. */
export const someAccount = (make: Maker) => accountAt(make.oid, Number(make.option(names.length)) - 1)

const monthCount = 30

/** The profit row of a month; months long ago have none. */
export function monthOf(make: Maker, day: string): string {
  // The text is cut to year and month, so 2025-03-17 looks for 2025-03. A month outside the list
  // gives an empty reference. The id is made from the same code and index as in the records of
  // e__lrb, and both must change together.
  const index = months().indexOf(day.slice(0, 7))
  return index < 0 ? '' : idOf('262', make.oid, index)
}

/** The last months, the present one at the end. */
function months(): string[] {
  const now = new Date()
  return Array.from({ length: monthCount }, (_, index) => {
    // Without a day the date falls on the first, so a long month cannot spill over into the next
    // one. Negative months roll back into earlier years: in March 2025 index 0 gives month 2 - 30
    // + 1 = -27, which is October 2022, and index 29 gives March 2025 itself.
    const month = new Date(now.getFullYear(), now.getMonth() - monthCount + 1 + index)
    return `${month.getFullYear()}-${String(month.getMonth() + 1).padStart(2, '0')}`
  })
}

/**
 * Shared by transfers and counts: a clerk works with their own and cannot delete them. Roles
 * without an entry get every right from rightsOn.
 */
export const rights = { clerk: { sees: 'own', may: ['create', 'update'] } } as const

/** Where a company's money is, and what moves it there without being earned or spent. */
export const accounts = [
  define({
    name: 'e__yhzh',
    label: '资金账户',
    code: '261',
    id: 'c__yhzhId',
    nameField: 'c__zhanghumingcheng',
    form: {
      基本信息: [
        text('c__zhanghumingcheng', '账户名称', { req: true }),
        money('c__zhanghuyue', '账户余额', { readOnly: true }),
        money('c__shourujine', '收入金额', { readOnly: true }),
        money('c__zhichujine', '支出金额', { readOnly: true }),
        money('c__huirujine', '汇入金额', { readOnly: true }),
        money('c__huichujine', '汇出金额', { readOnly: true }),
      ],
    },
    columns: 'c__zhanghumingcheng c__zhanghuyue c__shourujine c__zhichujine',
    search: 'c__zhanghumingcheng',
    totals: 'c__zhanghuyue',
    rights: mayRead,
    records(make) {
      // The rows of e__szmx are fetched once for all accounts; figuresOf then works out the
      // figures of each account from them by its id.
      const statement = make.rows('e__szmx')
      return names.map((c__zhanghumingcheng, index) => {
        const id = accountAt(make.oid, index)
        // The server lists the newest first.
        return { c__yhzhId: id, c__zhanghumingcheng, createdOn: make.moment(900 + index), ...figuresOf(id, statement) }
      })
    },
  }),
  define({
    name: 'e__lrb',
    label: '利润表',
    code: '262',
    id: 'c__lrbId',
    nameField: 'c__yuefen',
    form: { 基本信息: [text('c__yuefen', '月份', { req: true })] },
    columns: 'c__yuefen',
    search: 'c__yuefen',
    rights: { clerk: { sees: 'all', may: ['create'] } },
    // The index goes into the id, so the order of months() must stay as it is for monthOf to find
    // the row of a month.
    records: make => months().map((c__yuefen, index) =>
      ({ c__lrbId: idOf('262', make.oid, index), c__yuefen, createdOn: `${c__yuefen}-01 08:00:00` })),
  }),
  define({
    name: 'e__wldw',
    label: '往来单位',
    code: '263',
    id: 'c__wldwId',
    nameField: 'c__wanglaidanweimingcheng',
    form: { 基本信息: [text('c__wanglaidanweimingcheng', '往来单位名称', { req: true })] },
    columns: 'c__wanglaidanweimingcheng',
    search: 'c__wanglaidanweimingcheng',
    rights: { clerk: { sees: 'all', may: ['create'] } },
    // The first 40 customers come before all suppliers. Just their names are taken over, as plain
    // text, so these rows hold no reference back to either.
    records: make => [...make.rows('Account').slice(0, 40).map(({ accountName }) => accountName!), ...make.rows('e__gys').map(({ c__accountName }) => c__accountName!)]
      .map(c__wanglaidanweimingcheng => ({ c__wanglaidanweimingcheng })),
  }),
  define({
    name: 'e__zjtb',
    label: '资金调拨',
    code: '264',
    id: 'c__zjtbId',
    nameField: 'c__beizhu',
    form: {
      基本信息: [
        reference('c__huichuzhanghu', '汇出账户', 'e__yhzh', { req: true }),
        reference('c__huiruzhanghu', '汇入账户', 'e__yhzh', { req: true }),
        money('c__tiaobojine', '调拨金额', { req: true }),
        date('c__tiaoboriqi', '调拨日期'),
        picture('c__tupian', '凭证图片'),
        textarea('c__beizhu', '备注'),
      ],
    },
    columns: 'c__beizhu c__huichuzhanghu c__huiruzhanghu c__tiaobojine c__tiaoboriqi',
    search: 'c__beizhu',
    totals: 'c__tiaobojine',
    choices: { owningUser: { fills: { c__huichuzhanghu: 'c__morenzhanghu' } } },
    pays: {
      kind: transferred, amount: 'c__tiaobojine', date: 'c__tiaoboriqi', note: 'c__beizhu', into: 'c__huiruzhanghu', from: 'c__huichuzhanghu',
    },
    rights,
    records: make => make.list(24, index => {
      // The moment is made once, so that the transfer date is the day on which the record was
      // created. Index 0 asks for moment 2, index 1 for 11, and so on. The parity of the index
      // picks both the source account and the note, which therefore agree: odd ones leave 微信, even
      // ones 支付宝, and all arrive in the first account.
      const createdOn = make.moment(index * 9 + 2)
      return {
        c__huichuzhanghu: accountAt(make.oid, index % 2 ? 3 : 4),
        c__huiruzhanghu: accountAt(make.oid, 0),
        c__tiaobojine: make.amount(5, 30),
        c__tiaoboriqi: createdOn.slice(0, 10),
        c__beizhu: index % 2 ? '微信提现' : '支付宝提现',
        createdOn,
      }
    }),
  }),
  define({
    name: 'e__zjpd',
    label: '资金盘点',
    code: '265',
    id: 'c__zjpdId',
    nameField: 'c__beizhu',
    form: {
      基本信息: [
        reference('c__guanlianzijinzhanghu', '资金账户', 'e__yhzh', { req: true }),
        money('c__shijizhanghujine', '实际账户金额', { req: true }),
        date('c__pandianriqi', '盘点日期'),
        reference('c__guanlianlirunbiao', '利润表', 'e__lrb'),
        picture('c__tupian', '凭证图片'),
        textarea('c__beizhu', '备注'),
      ],
    },
    columns: 'c__beizhu c__guanlianzijinzhanghu c__shijizhanghujine c__pandianriqi',
    search: 'c__beizhu',
    choices: { owningUser: { fills: { c__guanlianzijinzhanghu: 'c__morenzhanghu' } } },
    pays: { kind: '盘点', amount: 'c__shijizhanghujine', date: 'c__pandianriqi', note: 'c__beizhu', counted: 'c__guanlianzijinzhanghu' },
    rights,
    /** What was there when the books were opened. */
    records: make => names.slice(0, make.count(names.length)).map((_, index) => {
      // All opening counts share one argument for their moment. The first account opens with
      // 480000.00 and each other one with 60000.00, which makes 720000.00 when all five are
      // counted.
      const createdOn = make.moment(800)
      return {
        c__guanlianzijinzhanghu: accountAt(make.oid, index),
        c__shijizhanghujine: index ? '60000.00' : '480000.00',
        c__pandianriqi: createdOn.slice(0, 10),
        c__beizhu: '期初盘点',
        createdOn,
      }
    }),
  }),
]
