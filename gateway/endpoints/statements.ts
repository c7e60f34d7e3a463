/*
 * Makes statements of what was ordered and paid between the company and a customer or supplier up
 * to a day. One call counts the orders still open, so that the client can ask whether to go on;
 * the other adds up totals and payments and stores the result. Both choose field names through
 * kindOf and orders through ordersOf, which also checks rights, so a further kind needs only an
 * entry in the table.
 */
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { asMoney } from '../engine/figures.ts'
import { isCancelled, isVoid } from '../engine/movements.ts'
import { tableOf } from '../engine/records.ts'
import { demandRight, openEntity, visibleRecord, visibleRecords } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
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
  /**
   * Either a sum over payment records or a plain amount on the order; paidBy finds out which.
   */
  paid: string
  state: string
  /** The state in which an order is finished. */
  finished: string
}

const kinds: Record<string, Kind> = {
  CUSTOMER: {
    statement: 'e__khdzd', orders: 'SalesOrder', partner: 'accountId', date: 'orderDate', total: 'total', paid: 'c__yihuikuan',
    state: 'c__dingdanzhuangtai', finished: '4',
  },
  SUPPLIER: {
    statement: 'e__gysdzd', orders: 'e__cgdd', partner: 'c__gongyingshang', date: 'c__caigouriqi', total: 'c__zongjine',
    paid: 'c__yifukuan', state: 'c__shouhuozhuangtai', finished: '3',
  },
}

export const statements: Endpoints = {
  'GET /gw/inventory/accountStatement/findContainsNoComplete': ({ query, user }) => {
    const { state, finished } = kindOf(query)
    // An order without a state counts as unfinished too.
    const open = ordersOf(user, query).filter(order => order[state] !== finished)
    return open.length ? { confirmMsg: `截止日期前还有${open.length}张订单未完成，是否继续生成对账单？` } : {}
  },

  'POST /gw/inventory/accountStatementGenerate': ({ body, user }) => {
    // Comes first because it demands the day and the partner and checks rights before anything is
    // added up or stored.
    const orders = ordersOf(user, body)
    const sum = (amountOf: (order: Values) => number) => orders.reduce((total, order) => total + amountOf(order), 0)
    const kind = kindOf(body)
    const date = demand(body, 'date').slice(0, 10)
    const [total, paid] = [sum(order => Number(order[kind.total] || 0)), sum(order => paidBy(user, kind, order, date))]
    const statement = entityNamed(kind.statement)
    // A void statement does not block a new one for the same partner and day.
    const isMade = [...tableOf(user.oid, statement).values()].some(made =>
      made.c__duixiang === body.targetId && made.c__jiezhiriqi === date && !isVoid(made))
    if (isMade) return { info: `截至${date}的对账单已经生成` }
    // The number counts all stored statements, not those of the day: with 6 stored, 2024-05-31
    // gives DZ20240531007.
    addRecord(user, statement, {
      c__danhao: `DZ${date.replaceAll('-', '')}${String(tableOf(user.oid, statement).size + 1).padStart(3, '0')}`,
      c__duixiang: demand(body, 'targetId'),
      c__jiezhiriqi: date,
      c__yingfuzonge: asMoney(total),
      c__yifuzonge: asMoney(paid),
      c__weifuzonge: asMoney(total - paid),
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

/** What was paid for an order up to a day; where payments are not written down one by one, all of it. */
function paidBy({ oid }: User, { orders, paid }: Kind, order: Values, day: string): number {
  const entity = entityNamed(orders)
  const sum = entity.sums?.find(({ field }) => field === paid)
  // Here the day plays no part: the amount counts in full, or as 0 when empty.
  if (!sum) return Number(order[paid] || 0)
  const payments = entityNamed(sum.entity)
  // Later payments are left out even if the order itself is older: 300 paid by that day and 200
  // after it count as 300.
  return [...tableOf(oid, payments).values()]
    .filter(payment => payment[sum.reference] === order[entity.id] && payment[payments.pays!.date]! <= day)
    .reduce((total, payment) => total + Number(payment[sum.of]), 0)
}

/** The partner's orders up to the day of the statement, less those that were cancelled; not every company keeps its purchases here. */
function ordersOf(user: User, args: Arguments<unknown>) {
  const [day, target] = [demand(args, 'date').slice(0, 10), demand(args, 'targetId')]
  const { statement: name, orders, partner, date } = kindOf(args)
  const statement = entityNamed(name)
  demandRight(user, statement, 'create')
  // The partner's entity comes from the reference field of the statement, so both kinds share this
  // line; the record itself is not used.
  visibleRecord(user, entityNamed(statement.fields.get('c__duixiang')!.to!), target)
  if (!entities().has(orders)) return []
  return visibleRecords(user, openEntity(user, orders)).filter(order => order[partner] === target && order[date]! <= day && !isCancelled(order))
}
