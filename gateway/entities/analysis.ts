/*
 * Defines statements of account for customers and suppliers, the suppliers themselves, and monthly
 * reports on orders. Two functions build the pairs that differ just in name, code and the entity
 * they refer to. Statements and suppliers get made-up first records, while the reports are
 * calculated from the orders. The statement function is a constant and has to stand above the list
 * that calls it; monthlyReport is a function declaration and may follow.
 */
import {
  date, datetime, define, type Field, int, mayRead, mobilephone, money, picklist, reference, text,
} from '../engine/model.ts'
import type { Values } from '../engine/values.ts'
import { personName } from './customers.ts'

const statementSetting = { isInventory: true, inventoryVersions: 'V1' }
/**
 * Clerks look at their own statements but cannot create, change or delete them.
 */
const statementRights = { clerk: { sees: 'own', may: [] } } as const

/**
 * The name must begin with a prefix of three characters, which the id field replaces: e__khdzd
 * gets c__khdzdId. The partner entity also decides which id field the records read, so a third
 * kind of partner needs its own case there.
 */
const statement = (name: string, label: string, code: string, partner: string, partnerLabel: string) => define({
  name,
  label,
  code,
  id: `c__${name.slice(3)}Id`,
  nameField: 'c__danhao',
  form: {
    基本信息: [
      text('c__danhao', '对账单号', { readOnly: true }),
      reference('c__duixiang', partnerLabel, partner, { req: true }),
      date('c__jiezhiriqi', '截止日期', { req: true }),
      money('c__yingfuzonge', '往来总额'),
      money('c__yifuzonge', '已结金额'),
      money('c__weifuzonge', '未结金额'),
      picklist('c__zhuangtai', '状态', ['待确认', '已确认', '已作废']),
    ],
  },
  card: ['c__danhao', 'c__duixiang', 'c__jiezhiriqi c__zhuangtai', 'c__weifuzonge c__yingfuzonge'],
  columns: 'c__danhao c__duixiang c__jiezhiriqi c__yingfuzonge c__yifuzonge c__weifuzonge c__zhuangtai',
  filters: 'c__danhao c__duixiang c__jiezhiriqi c__weifuzonge c__zhuangtai',
  search: 'c__danhao c__duixiang',
  totals: 'c__weifuzonge',
  rights: statementRights,
  setting: statementSetting,
  records: make => {
    // Partners are dealt out in turn, starting again after the last, so there must be at least one
    // when statements are made.
    const partners = make.rows(partner)
    return make.list(24, index => {
      const total = make.between(100, 4000) * 100
      // Nothing, half, four fifths or all of the total is settled. With a total of 250000 and a
      // share of 0.8, 200000 is paid and 50000 stays open, so the three amounts agree. The state
      // depends on whether anything is left.
      const paid = Math.round(total * make.one([0, 0.5, 0.8, 1]))
      const day = make.moment(index * 9, 3)
      return {
        c__danhao: `DZ${day.replaceAll('-', '')}${make.digits(3)}`,
        c__duixiang: partners[index % partners.length]![partner === 'Account' ? 'accountId' : 'c__gysId']!,
        c__jiezhiriqi: day,
        c__yingfuzonge: total.toFixed(2),
        c__yifuzonge: paid.toFixed(2),
        c__weifuzonge: (total - paid).toFixed(2),
        c__zhuangtai: paid === total ? '2' : '1',
      }
    })
  },
})

export const analysis = [
  statement('e__khdzd', '客户对账单', '205', 'Account', '客户'),
  statement('e__gysdzd', '供应商对账单', '206', 'e__gys', '供应商'),
  define({
    name: 'e__gys',
    label: '供应商',
    code: '207',
    id: 'c__gysId',
    nameField: 'c__accountName',
    form: {
      基本信息: [
        text('c__accountName', '供应商名称', { req: true }),
        text('c__lianxiren', '联系人'),
        mobilephone('c__shouji', '手机'),
        picklist('c__dengji', '等级', ['A级', 'B级', 'C级']),
        datetime('c__tuisongshijian', '推送时间', { readOnly: true }),
      ],
    },
    card: ['c__accountName', 'c__lianxiren c__dengji', 'c__shouji'],
    columns: 'c__accountName c__lianxiren c__shouji c__dengji',
    filters: 'c__accountName c__dengji',
    search: 'c__accountName',
    pushedOn: 'c__tuisongshijian',
    rights: mayRead,
    records: make => make.list(36, () => ({
      c__accountName: `${make.one(['常州', '无锡', '东莞', '温州'])}${make.one(['力源', '精工', '华通', '永固', '泰和'])}${
        make.one(['电机厂', '五金制品厂', '轴承有限公司', '电子有限公司'])}`,
      c__lianxiren: personName(make),
      c__shouji: make.mobile(),
      c__dengji: make.option(3),
    })),
  }),
  monthlyReport('e__xsyb', '销售月报', '208', reference('c__bumen', '部门', 'BusinessUnit'), 'owningBusinessUnit'),
  monthlyReport('e__khyb', '客户月报', '213', reference('c__kehu', '客户', 'Account'), 'accountId'),
]

/** What orders came to, by month and by one of their references. */
function monthlyReport(name: string, label: string, code: string, by: Field, orderField: string) {
  // Being virtual, the report refuses every operation in may(), even to roles that have all
  // rights. The field passed as by names the column, while orderField is where an order keeps the
  // same id: owningBusinessUnit fills c__bumen, for instance.
  return define({
    name,
    label,
    code,
    id: `c__${name.slice(3)}Id`,
    nameField: 'c__yuefen',
    virtual: true,
    form: {
      月报: [
        text('c__yuefen', '月份'),
        by,
        int('c__dingdanshu', '订单数'),
        money('c__xiaoshoue', '销售额'),
        money('c__huikuane', '回款额'),
      ],
    },
    columns: `c__yuefen ${by.name} c__dingdanshu c__xiaoshoue c__huikuane`,
    filters: `c__yuefen ${by.name} c__xiaoshoue`,
    search: 'c__yuefen',
    totals: 'c__dingdanshu c__xiaoshoue c__huikuane',
    rights: { clerk: { sees: 'nothing', may: [] } },
    records({ rows }) {
      const groups = new Map<string, Values[]>()
      for (const order of rows('SalesOrder')) {
        // Month and id are joined by a space and split there again below, so neither may contain
        // one.
        const key = `${order.orderDate!.slice(0, 7)} ${order[orderField]}`
        groups.set(key, [...groups.get(key) ?? [], order])
      }
      // Each group becomes one row. The newest month comes first, as year-month texts sort in the
      // order of time.
      return [...groups].map(([key, orders]) => {
        // Missing amounts count as zero: 1200.5, nothing and 300 give 1500.50.
        const sum = (field: string) => orders.reduce((total, order) => total + Number(order[field] || 0), 0).toFixed(2)
        const [month = '', id = ''] = key.split(' ')
        return {
          c__yuefen: month,
          [by.name]: id,
          c__dingdanshu: String(orders.length),
          c__xiaoshoue: sum('total'),
          c__huikuane: sum('c__yihuikuan'),
        }
      }).sort((a, b) => b.c__yuefen.localeCompare(a.c__yuefen))
    },
  })
}
