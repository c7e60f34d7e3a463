/*
 * Adds, removes and changes the rules in a material's expression list, in place. A rule goes
 * through expressionItem.read before it is stored, and a refused call answers with a message and
 * leaves the list as it was. Rules are looked up by id or by type.
 */
import { generateID } from '../gid.ts'
import type { MaterialOf } from '../materials.ts'
import { type ExpressionItem, expressionItem } from '../parts.ts'
import { type LayoutResult, setMsg } from '../result.ts'
import { done } from './values.ts'

/**
 * Serves both as the type Checked and as the run-time test in addExpression, so a name added here
 * changes both.
 */
const checked = [
  'ConfigInput', 'ConfigPercent', 'ConfigNumber', 'ConfigMoney', 'ConfigRichtext', 'ConfigEMail', 'ConfigMobileNo',
  'ConfigLocation', 'ConfigArea', 'ConfigBizEq', 'ConfigSignatureHand', 'ConfigIFrame',
] as const

/** Their rules can be changed, and lengths in them are checked. */
type Checked = MaterialOf<typeof checked[number]>

type WithRules = Checked | MaterialOf<
  | 'ConfigTextarea' | 'ConfigDate' | 'ConfigTime' | 'ConfigPeriod' | 'ConfigChoice' | 'ConfigSelect' | 'ConfigMulti'
  | 'ConfigRadio' | 'ConfigCheckbox' | 'ConfigSubject' | 'ConfigDepartment' | 'ConfigEmployee' | 'ConfigReferenceMulti'
  | 'ConfigReference' | 'ConfigPicture' | 'ConfigAttachment'
>

const isLength = (type?: string) => type === 'minlength' || type === 'maxlength'

export function addExpression({ type, expression }: WithRules, rule: Partial<ExpressionItem>): LayoutResult {
  const item = expressionItem.read(rule)
  item.id ||= generateID()
  if (!item.type) return setMsg('miss params type')
  // An empty value is tested apart because Number('') is 0 and would pass. '3' and '0' pass, 'abc'
  // does not, and a number 3 has already become '' in the read above.
  const isWrong = isLength(item.type) && (!item.value || Number.isNaN(Number(item.value)))
  if (isWrong && (checked as readonly string[]).includes(type)) return setMsg('value is not valid')
  expression.push(item)
  return done()
}

export function delExpression({ expression }: WithRules, id: string, type = ''): LayoutResult {
  if (!id && !type) return setMsg('miss params id or type')
  // An id wins over a type. By type, just the first match is removed.
  const [key, value] = id ? ['id', id] as const : ['type', type] as const
  const index = expression.findIndex(item => item[key] === value)
  if (index < 0) return setMsg(`can not find expressionItem by ${key}：${value}`)
  expression.splice(index, 1)
  return done()
}

/** The rule keeps its id and type. */
export function upExpression({ expression }: Checked, rule: Partial<ExpressionItem>): LayoutResult {
  const { id = '', type = '' } = rule
  if (!id && !type) return setMsg('miss params id or type')
  if (isLength(type) && Number.isNaN(Number(rule.value))) return setMsg('value is not valid')
  const found = expression.find(item => (id && item.id === id) || (type && item.type === type))
  if (!found) return setMsg(`can not find expressionItem by params：id=${id} type=${type}`)
  // The found id and type go over the given ones, so a change looked up by type alone cannot blank
  // the id.
  Object.assign(found, expressionItem.read({ ...rule, id: found.id, type: found.type }))
  return done()
}
