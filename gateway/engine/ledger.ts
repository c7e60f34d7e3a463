import { asMoney } from './figures.ts'
import type { Entity } from './model.ts'
import type { Values } from './values.ts'

/** The kind of what moves between accounts, and is neither income nor expense. */
export const transferred = '转账'

interface Posting {
  account: string
  amount: number
  /** The account was found to hold the amount; otherwise it changed by it. */
  isCount?: boolean
}

function postingsOf({ into = '', from = '', counted = '', amount }: NonNullable<Entity['pays']>, record: Values): Posting[] {
  const sum = Number(record[amount] || 0)
  return [
    { account: record[from]!, amount: -sum },
    { account: record[into]!, amount: sum },
    { account: record[counted]!, amount: sum, isCount: true },
  ].filter(({ account }) => account)
}

/**
 * A line for each change of an account, with what was left in it. Records count in the order in which they were written
 * down; the newest line comes first.
 */
export function writeStatement(entities: readonly Entity[], rows: (entity: string) => readonly Values[]): Values[] {
  const records = entities.flatMap(({ name, pays }) => rows(name).map(record => ({ pays: pays!, record })))
  const left = new Map<string, number>()
  return records
    .sort(({ record: one }, { record: other }) => Date.parse(one.createdOn!) - Date.parse(other.createdOn!))
    .flatMap(({ pays, record }) => postingsOf(pays, record).map(posting => ({ pays, record, ...posting })))
    .map(({ pays, record, account, amount, isCount}, index) => {
      const before = left.get(account) ?? 0
      const after = isCount ? amount : before + amount
      left.set(account, after)
      const change = asMoney(Math.abs(after - before))
      return {
        c__NO: `SZ${String(index + 1).padStart(6, '0')}`,
        c__zhanghu: account,
        [after < before ? 'c__fukuanjine' : 'c__shoukuanjine']: change,
        c__zhanghuyue: asMoney(after),
        c__shouzhileixing: pays.kind,
        c__zhaiyao: record[pays.note] || pays.kind,
        c__OperateTime: `${record[pays.date]} ${record.createdOn!.slice(11)}`,
      }
    })
    .reverse()
}

/** What an account holds, and what came in and went out. */
export function figuresOf(account: string, statement: readonly Values[]): Values {
  const lines = statement.filter(line => line.c__zhanghu === account)
  const sum = (field: string, isTransfer = false) => asMoney(lines
    .filter(({ c__shouzhileixing: kind }) => (kind === transferred) === isTransfer)
    .reduce((total, line) => total + Number(line[field] ?? 0), 0))
  return {
    c__zhanghuyue: lines[0]?.c__zhanghuyue ?? '0.00',
    c__shourujine: sum('c__shoukuanjine'),
    c__zhichujine: sum('c__fukuanjine'),
    c__huirujine: sum('c__shoukuanjine', true),
    c__huichujine: sum('c__fukuanjine', true),
  }
}
