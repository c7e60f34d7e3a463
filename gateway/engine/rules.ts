import { filterTest } from './query.ts'
import type { Condition, Effect, Entity, Rule } from './model.ts'
import type { Values } from './values.ts'

export const filtersOf = (conditions: Condition[]) =>
  conditions.map(([fieldName, operator, value]) => ({ fieldName, operator, value }))

/** The rules whose conditions hold for the values of a form; some forms send the texts of choices in place of their values. */
export function firingRules(oid: string, { rules = [], fields }: Entity, values: Values): Rule[] {
  const valueOf = (name: string, text: string) => fields.get(name)?.options?.find(({ label }) => label === text)?.value ?? text
  const chosen = Object.fromEntries(Object.entries(values).map(([name, text]) => [name, valueOf(name, text)]))
  return rules.filter(({ when }) =>
    filterTest({ type: 'AND', filters: filtersOf(when) }, oid, name => fields.get(name)!)(chosen))
}

/** Whether a field must have a value, after all that the rules say of it: hidden fields need none. */
export function isDemanded(name: string, required: boolean, rules: Rule[]) {
  const says = (effect: Effect) => rules.some(rule => rule[effect]?.split(' ').includes(name))
  return !says('hide') && !says('unRequire') && (required || says('require'))
}
