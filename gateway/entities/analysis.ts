import { date, define, int, mobilephone, money, picklist, reference, text } from '../engine/model.ts'
import type { Values } from '../engine/values.ts'
import { personName } from './customers.ts'

const statementSetting = { isInventory: true, inventoryVersions: 'V1' }
const statementRights = { clerk: { sees: 'own', may: [] } } as const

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
    const partners = make.rows(partner)
    return make.list(24, index => {
      const total = make.between(100, 4000) * 100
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
      ],
    },
    card: ['c__accountName', 'c__lianxiren c__dengji', 'c__shouji'],
    columns: 'c__accountName c__lianxiren c__shouji c__dengji',
    filters: 'c__accountName c__dengji',
    search: 'c__accountName',
    rights: { clerk: { sees: 'all', may: [] } },
    records: make => make.list(36, () => ({
      c__accountName: `${make.one(['常州', '无锡', '东莞', '温州'])}${make.one(['力源', '精工', '华通', '永固', '泰和'])}${
        make.one(['电机厂', '五金制品厂', '轴承有限公司', '电子有限公司'])}`,
      c__lianxiren: personName(make),
      c__shouji: make.mobile(),
      c__dengji: make.option(3),
    })),
  }),
  define({
    name: 'e__xsyb',
    label: '销售月报',
    code: '208',
    id: 'c__xsybId',
    nameField: 'c__yuefen',
    virtual: true,
    form: {
      月报: [
        text('c__yuefen', '月份'),
        reference('c__bumen', '部门', 'BusinessUnit'),
        int('c__dingdanshu', '订单数'),
        money('c__xiaoshoue', '销售额'),
        money('c__huikuane', '回款额'),
      ],
    },
    columns: 'c__yuefen c__bumen c__dingdanshu c__xiaoshoue c__huikuane',
    filters: 'c__yuefen c__bumen c__xiaoshoue',
    search: 'c__yuefen',
    totals: 'c__dingdanshu c__xiaoshoue c__huikuane',
    records: ({ rows }) => monthlyReport(rows('SalesOrder')),
  }),
]

function monthlyReport(orders: Values[]): Values[] {
  const groups = new Map<string, Values[]>()
  for (const order of orders) {
    const key = `${order.orderDate!.slice(0, 7)} ${order.owningBusinessUnit}`
    groups.set(key, [...groups.get(key) ?? [], order])
  }
  return [...groups].map(([key, group]) => {
    const sum = (name: string) => group.reduce((total, order) => total + Number(order[name]), 0).toFixed(2)
    const [month = '', unit = ''] = key.split(' ')
    return {
      c__yuefen: month,
      c__bumen: unit,
      c__dingdanshu: String(group.length),
      c__xiaoshoue: sum('total'),
      c__huikuane: sum('c__yihuikuan'),
    }
  }).sort((a, b) => b.c__yuefen.localeCompare(a.c__yuefen))
}
