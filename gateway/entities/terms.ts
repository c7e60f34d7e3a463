/*
 * Declares the price lists and the contracts. Three price lists are fixed in the code, while
 * contracts are generated from Account rows and take over the owner and business unit of their
 * account, which matters because clerks see only their own.
 */
import { attachment, date, define, mayRead, money, percent, picklist, reference, text } from '../engine/model.ts'

/** What the company agreed upon with its customers: prices and contracts. */
export const terms = [
  define({
    name: 'e__jgb',
    label: '价格表',
    code: '215',
    id: 'c__jgbId',
    nameField: 'c__mingcheng',
    form: { 基本信息: [text('c__mingcheng', '名称', { req: true }), percent('c__youhui', '优惠')] },
    columns: 'c__mingcheng c__youhui',
    search: 'c__mingcheng',
    rights: mayRead,
    // The destructured names double as property names, so each pair must keep the order of name,
    // then discount.
    records: () => [['标准价', '0'], ['协议价', '5'], ['战略价', '12.5']].map(([c__mingcheng, c__youhui]) =>
      ({ c__mingcheng: c__mingcheng!, c__youhui: c__youhui! })),
  }),
  define({
    name: 'e__ht',
    label: '合同',
    code: '216',
    id: 'c__htId',
    nameField: 'c__hetongmingcheng',
    form: {
      基本信息: [
        text('c__hetongmingcheng', '合同名称', { req: true }),
        reference('accountId', '客户', 'Account', { req: true }),
        date('c__qiandingriqi', '签订日期', { req: true }),
        money('c__hetongjine', '合同金额'),
        picklist('c__zhuangtai', '状态', ['执行中', '已结束'], { defaultValue: '1' }),
        attachment('c__fujian', '合同文本'),
      ],
    },
    card: ['c__hetongmingcheng', 'accountId', 'c__hetongjine c__qiandingriqi', 'c__zhuangtai owningUser'],
    columns: 'c__hetongmingcheng accountId c__hetongjine c__qiandingriqi c__zhuangtai',
    filters: 'c__hetongmingcheng accountId c__qiandingriqi c__zhuangtai',
    search: 'c__hetongmingcheng',
    totals: 'c__hetongjine',
    rights: { clerk: { sees: 'own', may: ['create', 'update'] } },
    // Only accounts in stage '4' have contracts. An even index keeps both kinds, an odd one only
    // the second. Position is counted after the slice, so it restarts at 0: account 2 gets offsets
    // 32 and 72 with states '1' and '2', while account 3 gets a single running contract at offset
    // 33.
    records: make => make.rows('Account').filter(account => account.c__genjinjieduan === '4').flatMap((account, index) =>
      ['年度框架合同', '采购合同'].slice(index % 2).map((kind, position) => ({
        c__hetongmingcheng: `${account.shortName}${kind}`,
        accountId: account.accountId!,
        c__qiandingriqi: make.moment(30 + index % 300 + position * 40, 3),
        c__hetongjine: make.amount(200, 9000),
        c__zhuangtai: position ? '2' : '1',
        c__fujian: `document/${account.shortName}${kind}.pdf`,
        owningUser: account.owningUser!,
        owningBusinessUnit: account.owningBusinessUnit!,
      }))),
  }),
]
