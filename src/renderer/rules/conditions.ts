import type { BizRuleAction, BizRuleFilter, FormLayout } from '@/material/index.ts'

export type Rule = FormLayout['bizrule']['rules'][number]

/** What each operator asks of a value and of those that it is compared with. */
const operators: Record<string, (value: string, others: readonly string[]) => boolean> = {
  '=': (value, others) => others.some(other => compare(value, other) === 0),
  '<>': (value, others) => others.every(other => compare(value, other) !== 0),
  'not in': (value, others) => others.every(other => compare(value, other) !== 0),
  '<': (value, others) => !!value && others.some(other => compare(value, other) < 0),
  '>': (value, others) => !!value && others.some(other => compare(value, other) > 0),
  '<=': (value, others) => !!value && others.some(other => compare(value, other) <= 0),
  '>=': (value, others) => !!value && others.some(other => compare(value, other) >= 0),
  'cl': (value, others) => others.some(other => value.includes(other)),
}

/** Numbers by their size; anything else as text, which serves dates as well. */
function compare(value: string, other: string): number {
  const difference = value && other ? Number(value) - Number(other) : Number.NaN
  if (!Number.isNaN(difference)) return difference
  return value === other ? 0 : value < other ? -1 : 1
}

const actionTypes = ['show', 'hide', 'readonly', 'unReadonly', 'require', 'unRequire', 'setValue']

/** A rule with a condition or an action that this client does not know is left out as a whole: half of it could mean the opposite. */
export const isInForce = ({ use, filters, actions }: Rule) => use && filters.length > 0
  && filters.every(({ opera }) => Object.hasOwn(operators, opera)) && actions.every(({ type }) => actionTypes.includes(type))

/** Whether conditions hold, joined from the first to the last. Elements are known by their gids; one that is missing meets none. */
export const holds = (filters: readonly BizRuleFilter[], valueOf: (gid: string) => string | undefined): boolean =>
  filters.reduce((before, { componentid, opera, valuetype, values, splicetype }, index) => {
    const value = valueOf(componentid)
    const others = values.map(other => valuetype === 'component' ? valueOf(String(other)) ?? '' : String(other))
    const now = value !== undefined && operators[opera]!(value, others)
    if (!index) return now
    return splicetype === 'OR' ? before || now : before && now
  }, false)

/** What rules say about one element; of several, the last one counts. */
export interface Order {
  isShown?: boolean
  isLocked?: boolean
  isDemanded?: boolean
}

const orders: Record<string, Order> = {
  show: { isShown: true },
  hide: { isShown: false },
  readonly: { isLocked: true },
  unReadonly: { isLocked: false },
  require: { isDemanded: true },
  unRequire: { isDemanded: false },
}

export function ordersOf(actions: readonly BizRuleAction[]): ReadonlyMap<string, Order> {
  const told = new Map<string, Order>()
  for (const { type, values } of actions) {
    for (const gid of values) told.set(gid, { ...told.get(gid), ...orders[type] })
  }
  return told
}
