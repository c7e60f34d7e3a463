import { watch } from 'vue'
import { layoutRules } from '../entity/entities.ts'
import type { RecordForm } from '../family.ts'
import type { OpenForm } from './openForm.ts'
import type { ResponseData } from '@/core/request/types.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText, typeOf } from '@/fields/fieldType.ts'
import { toast } from '@/platform/index.ts'
import { type LayoutRule, req_layoutRules_verify, type RuleAction } from '@/services/universal/forms.ts'

/** What is asked while a record is saved is 0, while it is typed 1; rules of type 2 count for both. */
type Moment = 0 | 1

const isFor = (moment: Moment) => ({ type }: LayoutRule) => type === moment || type === 2

/** What got lost is asked again, at the latest before the form is saved. */
const isLost = ({ success, reason }: ResponseData) => !success && reason !== 'refused'

/** How long the user has to pause in typing before the rules are checked. */
const pause = 500

/**
 * What administrators made the form do: the server says which rules hold, the form does what they say. Returns the
 * question whether they let the user save; it comes first, because some rules say what is demanded.
 */
export function followRules(form: OpenForm): () => Promise<boolean> {
  const { effects, values } = form.family.form.rules

  const layoutOf = (line?: string) => (line === undefined ? form.layout?.layoutId : form.layout?.detailLayoutId) ?? ''
  const rulesAt = (line?: string) => layoutRules.known[layoutOf(line)] ?? []
  /** The form itself, and its lines. */
  const places = () => [undefined, ...form.lines.list.map(({ key }) => key)]
  const checkAll = () => places().forEach(line => check(line))

  // Known rules are checked at once, while they are asked for again: they may hide what the form shows already.
  watch(() => form.layout, async layout => {
    const ids = [layout?.layoutId, layout?.detailLayoutId].flatMap(id => id || [])
    const known = ids.filter(id => layoutRules.known[id])
    form.plan('rules of the layout', 0, async () => {
      const replies = await Promise.all(ids.map(layoutRules.of))
      return replies.some(isLost) ? null : checkAll
    })
    const changed = await Promise.all(known.map(layoutRules.renew))
    if (changed.includes(true)) checkAll()
  })

  watch(places, (present, before) => {
    for (const line of present) if (!before.includes(line)) check(line)
  })

  form.onChange(({ field, line, cause }) => {
    const isRead = rulesAt(line).filter(isFor(1)).some(({ conditions }) => conditions.filters.some(({ fieldName }) => fieldName === field))
    if (isRead) check(line, cause === 'entered' ? pause : 0)
  })

  function check(line?: string, delay = 0) {
    form.plan(`rules ${line}`, delay, async () => {
      const actions = await ask(1, line)
      return actions && (() => toast(obey(actions, line), 2500))
    })
  }

  /** Null when no answer came. */
  async function ask(moment: Moment, line?: string): Promise<RuleAction[] | null> {
    const rules = rulesAt(line)
    if (!rules.some(isFor(moment))) return []
    const query = { layoutId: layoutOf(line), type: moment }
    const reply = await req_layoutRules_verify(query, comparedValues(form.controls(line), values))
    if (isLost(reply)) return null
    return reply.success ? reply.data.flatMap(id => rules.find(({ layoutRuleId }) => layoutRuleId === id)?.actions ?? []) : []
  }

  const obey = (actions: readonly RuleAction[], line?: string) =>
    applyRules(actions, form.controls(line), effects, line === undefined ? form.sections[0]?.controls : undefined)

  return async () => {
    const asked = places()
    const actions = await Promise.all(asked.map(line => ask(0, line)))
    const [own, ...ofLines] = actions.map((fired, index) => obey(fired ?? [], asked[index]))
    const message = own || ofLines.map((text, index) => text && `第${index + 1}条明细：${text} `).join('')
    toast(message, 2500)
    return !message
  }
}

export const comparedValues = (controls: readonly FormControl[], values: RecordForm['rules']['values']) =>
  Object.fromEntries(controls.map(control => {
    const { name, g_value, g_fieldValue } = control
    const { comparesStored } = typeOf(control)
    const isStored = comparesStored === 'always' || comparesStored === 'usually' && values === 'stored'
    return [name, isStored ? g_fieldValue : typeof g_value === 'string' ? g_value : sentText(control)]
  }))

const changes: Partial<Record<RuleAction['type'], Partial<FormControl>>> = {
  readonly: { access: 'settled' },
  unReadonly: { access: undefined },
  hide: { hidden: true },
  show: { hidden: false },
  require: { req: true },
  unRequire: { req: false },
}

/** Changes the controls as the rules say, and returns what they have to say themselves. */
export function applyRules(
  actions: readonly RuleAction[], controls: readonly FormControl[], effects: RecordForm['rules']['effects'],
  first: readonly FormControl[] = controls,
): string {
  for (const { type, impactFields = [] } of effects === 'messages' ? [] : actions) {
    const reached = effects === 'everywhere' || type === 'hide' || type === 'show' ? controls : first
    for (const control of reached) {
      const isReadOnly = type === 'readonly' && control.access
      if (impactFields.includes(control.name) && !isReadOnly) Object.assign(control, changes[type])
    }
  }
  return actions.flatMap(({ type, additionalContent }) => type === 'error' ? additionalContent?.errorMessage ?? [] : []).join('\n')
}
