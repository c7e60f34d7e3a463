import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { isVoid } from '../engine/movements.ts'
import { tableOf } from '../engine/records.ts'
import { demandRight, openEntity, visibleRecord, visibleRecords } from '../engine/rights.ts'
import { addRecord } from '../engine/writing.ts'
import { entities, entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

/** Whose orders a statement adds up, by the names of their fields. */
interface Kind {
  statement: string
  orders: string
  partner: string
  date: string
  total: string
  paid: string
  state: string
  /** The states in which an order is finished. */
  finished: string[]
}

const kinds: Record<string, Kind> = {
  CUSTOMER: {
    statement: 'e__khdzd', orders: 'SalesOrder', partner: 'accountId', date: 'orderDate', total: 'total', paid: 'c__yihuikuan',
    state: 'c__dingdanzhuangtai', finished: ['4', '5'],
  },
  SUPPLIER: {
    statement: 'e__gysdzd', orders: 'e__cgdd', partner: 'c__gongyingshang', date: 'c__caigouriqi', total: 'c__zongjine',
    paid: 'c__yifukuan', state: 'c__shouhuozhuangtai', finished: ['3', '4'],
  },
}

export const statements: Endpoints = {
  'GET /gw/inventory/accountStatement/findContainsNoComplete': ({ query, user }) => {
    const { state, finished } = kindOf(query)
    const open = ordersOf(user, query).filter(order => !finished.includes(order[state]!))
    return open.length ? { confirmMsg: `截止日期前还有${open.length}张订单未完成，是否继续生成对账单？` } : {}
  },

  'POST /gw/inventory/accountStatementGenerate': ({ body, user }) => {
    const orders = ordersOf(user, body)
    const sum = (name: string) => orders.reduce((total, order) => total + Number(order[name]), 0)
    const kind = kindOf(body)
    const [total, paid] = [sum(kind.total), sum(kind.paid)]
    const date = demand(body, 'date').slice(0, 10)
    const statement = entityNamed(kind.statement)
    const isMade = [...tableOf(user.oid, statement).values()].some(made =>
      made.c__duixiang === body.targetId && made.c__jiezhiriqi === date && !isVoid(made))
    if (isMade) return { info: `截至${date}的对账单已经生成` }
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

function kindOf(args: Arguments<unknown>): Kind {
  const kind = kinds[demand(args, 'type')]
  if (!kind) throw new Refusal(`不支持的对账单类型 ${String(args.type)}`)
  return kind
}

/** The partner's orders up to the day of the statement; not every company keeps its purchases here. */
function ordersOf(user: User, args: Arguments<unknown>) {
  const [day, target] = [demand(args, 'date').slice(0, 10), demand(args, 'targetId')]
  const { statement: name, orders, partner, date } = kindOf(args)
  const statement = entityNamed(name)
  demandRight(user, statement, 'create')
  visibleRecord(user, entityNamed(statement.fields.get('c__duixiang')!.to!), target)
  if (!entities().has(orders)) return []
  return visibleRecords(user, openEntity(user, orders)).filter(order => order[partner] === target && order[date]! <= day)
}
