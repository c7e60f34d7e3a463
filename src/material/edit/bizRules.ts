/*
 * Edits the list of business rules held by a form layout, changing it in place and reporting
 * refusals as result objects instead of throwing. Input for adding or updating passes `refusal`
 * first; then `build` makes a fresh rule from it and adds conditions and actions one at a time.
 * Operations on an existing rule go through `withRule`, which finds it by id and hands it, with
 * its index, to a small callback.
 */
import { type BizRule, bizRule, type BizRuleAction, bizRuleAction, type BizRuleFilter, bizRuleFilter } from '../containers.ts'
import { generateID } from '../gid.ts'
import type { FormLayout } from '../materials.ts'
import { type LayoutResult, setMsg } from '../result.ts'
import { done } from './values.ts'

type BizRuleSet = FormLayout['bizrule']

/**
 * Returns nothing on success, so a result here means a refusal. `values` may be empty but must be
 * an array.
 */
export function addFilter({ filters }: BizRule, filter: Partial<BizRuleFilter>): LayoutResult | void {
  const missing = (['id', 'splicetype', 'opera', 'componentid'] as const).find(key => !filter[key])
  if (missing) return setMsg(`miss param of addFilters：${missing}`)
  if (!Array.isArray(filter.values)) return setMsg(`Error addFilters：typeof values error ${filter.values}`)
  filters.push(bizRuleFilter.read(filter))
}

export function addAction({ actions }: BizRule, action: Partial<BizRuleAction>): LayoutResult | void {
  const missing = (['id', 'type'] as const).find(key => !action[key])
  if (missing) return setMsg(`miss param of addAction：${missing}`)
  if (!Array.isArray(action.values)) return setMsg(`Error addAction：typeof values error ${action.values}`)
  actions.push(bizRuleAction.read(action))
}

export function setUse(rule: BizRule, value: boolean): LayoutResult {
  // Setting the value that the rule already has is refused, so a repeated call does not succeed
  // twice.
  if (Boolean(value) === rule.use) return setMsg('the same of value')
  rule.use = Boolean(value)
  return done()
}

type Given = Pick<BizRule, 'id' | 'name' | 'use'> & {
  filters: Partial<BizRuleFilter>[]
  actions: Partial<BizRuleAction>[]
}

const refusal = ({ id, name, filters, actions }: Given) => {
  if (!id) return 'miss param of addRule：id'
  if (!name) return 'miss param of addRule：name'
  if (!Array.isArray(filters)) return `Error addRule：typeof filters error ${filters}`
  if (!Array.isArray(actions)) return `Error addRule：typeof actions error ${actions}`
}

/** Conditions and actions that lack something are left out. */
function build({ id, name, use, filters, actions }: Given): BizRule {
  const rule = bizRule.read({ id, name, use })
  for (const filter of filters) addFilter(rule, filter)
  for (const action of actions) addAction(rule, action)
  return rule
}

export function addRule({ rules }: BizRuleSet, given: Given): LayoutResult {
  const reason = refusal(given)
  if (reason) return setMsg(reason)
  rules.push(build(given))
  return done()
}

export function upRule({ rules }: BizRuleSet, given: Given): LayoutResult {
  const reason = refusal(given)
  if (reason) return setMsg(reason)
  return withRule(rules, given.id, 'upRule', (_, index) => {
    // The old object is replaced, not changed: a reference to it taken earlier no longer reaches
    // the list.
    rules[index] = build(given)
    return done()
  })
}

export const delRule = ({ rules }: BizRuleSet, id: string) => withRule(rules, id, 'delRule', (_, index) => {
  rules.splice(index, 1)
  return done()
})

/** The copy is switched on. */
export const copyRule = ({ rules }: BizRuleSet, targetId: string) => withRule(rules, targetId, 'copyRule', rule => {
  // The deep clone keeps nested lists of the copy apart from the original; the new id must come
  // after the spread, or the cloned one would win.
  const renewed = <T extends object>(list: T[]) => structuredClone(list).map(item => ({ ...item, id: generateID() }))
  rules.push(build({
    id: generateID(),
    name: `${rule.name}_copy`,
    use: true,
    filters: renewed(rule.filters),
    actions: renewed(rule.actions),
  }))
  return done()
}, 'targetId')

export function setRuleUse({ rules }: BizRuleSet, id: string, value: boolean): LayoutResult {
  // A missing id is left for `withRule` to report, so that message comes before the one about the
  // type.
  if (id && typeof value !== 'boolean') return setMsg(`typeof value error：${typeof value}`)
  return withRule(rules, id, 'setRuleUse', rule => setUse(rule, value))
}

/**
 * Takes the first rule with the id and changes nothing when the id is empty or unknown. `param`
 * only alters the name shown in the message.
 */
function withRule(
  rules: BizRule[], id: string, operation: string, change: (rule: BizRule, index: number) => LayoutResult, param = 'id',
): LayoutResult {
  if (!id) return setMsg(`miss param of ${operation}：${param}`)
  const index = rules.findIndex(rule => rule.id === id)
  return index < 0 ? setMsg(`Error ${operation}：cannot found rule by id ${id}`) : change(rules[index]!, index)
}
