import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { tableOf } from '../engine/records.ts'
import { demandRight, openEntity, visibleRecord, visibleRecords } from '../engine/rights.ts'
import { addRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

const kinds: Record<string, string> = { CUSTOMER: 'e__khdzd', SUPPLIER: 'e__gysdzd' }

export const statements: Endpoints = {
  'GET /gw/inventory/accountStatement/findContainsNoComplete': ({ query, user }) => {
    const open = ordersOf(user, query).filter(order => !['4', '5'].includes(order.c__dingdanzhuangtai!))
    return open.length ? { confirmMsg: `截止日期前还有${open.length}张订单未完成，是否继续生成对账单？` } : {}
  },

  'POST /gw/inventory/accountStatementGenerate': ({ body, user }) => {
    const orders = ordersOf(user, body)
    const sum = (name: string) => orders.reduce((total, order) => total + Number(order[name]), 0)
    const [total, paid] = [sum('total'), sum('c__yihuikuan')]
    const date = demand(body, 'date').slice(0, 10)
    const statement = statementOf(body)
    addRecord(user, statement, {
      c__danhao: `DZ${date.replaceAll('-', '')}${String(tableOf(user.oid, statement).size + 1).padStart(3, '0')}`,
      c__duixiang: demand(body, 'targetId'),
      c__jiezhiriqi: date,
      c__yingfuzonge: total.toFixed(2),
      c__yifuzonge: paid.toFixed(2),
      c__weifuzonge: (total - paid).toFixed(2),
      c__zhuangtai: '1',
    })
    return {}
  },
}

function statementOf(args: Arguments<unknown>) {
  const type = demand(args, 'type')
  if (!kinds[type]) throw new Refusal(`不支持的对账单类型 ${type}`)
  return entityNamed(kinds[type])
}

/** The counterpart's orders up to the day of the statement; suppliers have none in the sample. */
function ordersOf(user: User, args: Arguments<unknown>) {
  const [date, target] = [demand(args, 'date'), demand(args, 'targetId')]
  const statement = statementOf(args)
  demandRight(user, statement, 'create')
  visibleRecord(user, entityNamed(statement.fields.get('c__duixiang')!.to!), target)
  return visibleRecords(user, openEntity(user, 'SalesOrder'))
    .filter(order => order.accountId === target && order.orderDate! <= date.slice(0, 10))
}
