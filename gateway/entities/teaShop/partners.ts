/*
 * Adapts the usual customers and suppliers to the shop and draws up statements of what was ordered
 * and paid. One function serves both sides by taking entity and field names as arguments. Supplier
 * rows keep the order of the suppliers list, and purchases.ts picks them by position.
 */
import { asMoney } from '../../engine/figures.ts'
import { define, picklist } from '../../engine/model.ts'
import { isCancelled } from '../../engine/movements.ts'
import { usual } from './usual.ts'

/**
 * Position plus one is the stored value, so reordering changes what '1' to '6' mean.
 */
const kinds = ['酒店', '茶楼', '礼品商行', '民宿', '连锁超市', '会所']

const suppliers = ['苏州东山碧螺春合作社', '武夷山岩上茶业有限公司', '宜兴锡美制罐厂', '苏州锦盒包装有限公司', '黄山祁红茶厂', '安溪铁山茶叶合作社']

const [account, supplier] = [usual('Account'), usual('e__gys')]

/** What the orders of a customer or supplier came to by a day. */
const statement = (name: string, orders: string, partner: string, date: string, total: string, settled: string) => define({
  ...usual(name),
  records(make) {
    const counted = make.rows(orders).filter(order => !isCancelled(order))
    const ids = [...new Set(counted.map(order => order[partner]!))]
    return ids.slice(0, 12).map((c__duixiang, index) => {
      const day = make.moment(index * 3, 3)
      // Dates are compared as text, which needs the year first; orders of the day itself count.
      const theirs = counted.filter(order => order[partner] === c__duixiang && order[date]! <= day)
      const sum = (field: string) => theirs.reduce((amount, order) => amount + Number(order[field]), 0)
      const [owed, paid] = [sum(total), sum(settled)]
      // Numbers count down from all partners, not just the 12 kept: with 20 they run from 020 to
      // 009. A partner with no orders by that day owes 0, has paid 0 and so gets '2'.
      return {
        c__danhao: `DZ${day.replaceAll('-', '')}${String(ids.length - index).padStart(3, '0')}`,
        c__duixiang,
        c__jiezhiriqi: day,
        c__yingfuzonge: asMoney(owed),
        c__yifuzonge: asMoney(paid),
        c__weifuzonge: asMoney(owed - paid),
        c__zhuangtai: paid === owed ? '2' : '1',
      }
    })
  },
})

/** With whom the shop deals. */
export const partners = [
  define({
    ...account,
    form: {
      ...account.form,
      基本信息: account.form.基本信息!.map(field => field.name === 'c__suoshuhangye' ? picklist(field.name, field.label, kinds) : field),
    },
    records: make => account.records!(make).map((customer, index) => {
      const kind = index % kinds.length
      return {
        ...customer,
        accountName: customer.accountName!.slice(0, 2) + customer.shortName + kinds[kind],
        c__suoshuhangye: String(kind + 1),
        c__leijichengjiao: (Number(customer.c__leijichengjiao) / 100).toFixed(2),
        description: make.one(['', '', '节前集中采购', '喜欢新茶，清明前联系', '要求礼盒定制']),
      }
    }),
  }),
  define({
    ...supplier,
    // Cutting to the length of the list keeps suppliers[index] defined.
    records: make => supplier.records!(make).slice(0, suppliers.length)
      .map((values, index) => ({ ...values, c__accountName: suppliers[index]! })),
  }),
  statement('e__khdzd', 'SalesOrder', 'accountId', 'orderDate', 'total', 'c__yihuikuan'),
  statement('e__gysdzd', 'e__cgdd', 'c__gongyingshang', 'c__caigouriqi', 'c__zongjine', 'c__yifukuan'),
]
