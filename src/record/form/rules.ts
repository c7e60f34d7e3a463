import { nextTick, watch } from 'vue'
import { layoutRules } from '../entity/entities.ts'
import type { RecordForm } from '../family.ts'
import type { OpenForm } from './openForm.ts'
import { isLost } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText, typeOf } from '@/fields/fieldType.ts'
import { isBlank } from '@/form/lines.ts'
import { toast } from '@/platform/index.ts'
import type { EntityLayout } from '@/services/universal/entities.ts'
import { type LayoutRule, req_layoutRules_verify, type RuleAction } from '@/services/universal/forms.ts'

/** What is asked while a record is saved is 0, while it is typed 1; rules of type 2 count for both. */
type Moment = 0 | 1

const isFor = (moment: Moment) => ({ type }: LayoutRule) => type === moment || type === 2

/** How long the user has to pause in typing before the rules are checked. */
const pause = 500

/** What the rules did to forms and lines, by layout and what they read there; to new ones they most likely do what they did to the last. */
const answers = new Map<string, readonly RuleAction[]>()
onSessionReset(() => answers.clear())

interface FormRules {
  /** Asks for them, once, and returns their layouts; a form need not wait until it has its record. */
  read(layout: EntityLayout): string[]
  /** Settles once the form looks as the rules want it. */
  opened(): Promise<void>
  /** Whether they let the user save. It comes first, because some rules say what is demanded. */
  agree(): Promise<boolean>
}

/** What administrators made the form do: the server says which rules hold, the form does what they say. */
export function followRules(form: OpenForm): FormRules {
  const { effects, values } = form.family.form.rules

  const layoutOf = (line?: string) => (line === undefined ? form.layout?.layoutId : form.layout?.detailLayoutId) ?? ''
  const rulesAt = (line?: string) => layoutRules.known[layoutOf(line)] ?? []
  /** The form itself, and its lines. */
  const places = () => [undefined, ...form.lines.list.map(({ key }) => key)]
  const checkAll = () => places().forEach(line => check(line))
  /** What was done before the server said so, and how it is taken back, by place. */
  const guesses = new Map<string | undefined, () => void>()

  /** What the server is being asked. */
  const questions = new Map<string, ReturnType<typeof req_layoutRules_verify>>()

  /** Whether others came than those that were known, by layout. */
  const renewals = new Map<string, Promise<boolean>>()

  function read({ layoutId, detailLayoutId }: EntityLayout) {
    const ids = [layoutId, detailLayoutId].flatMap(id => id || [])
    for (const id of ids) {
      if (!renewals.has(id)) renewals.set(id, id in layoutRules.known ? layoutRules.renew(id) : layoutRules.of(id).then(() => false))
    }
    return ids
  }

  // Known rules are checked at once, while they are asked for again: they may hide what the form shows already.
  watch(() => form.layout, async layout => {
    if (!layout) return
    const ids = read(layout)
    guess()
    form.plan('rules of the layout', 0, async () => {
      const replies = await Promise.all(ids.map(layoutRules.of))
      return replies.some(isLost) ? null : checkAll
    })
    const changed = await Promise.all(ids.map(id => renewals.get(id)))
    if (changed.includes(true)) checkAll()
  })

  watch(places, (present, before) => {
    for (const line of present) {
      if (before.includes(line)) continue
      guess(line)
      check(line)
    }
  })

  form.onChange(({ field, line, cause }) => {
    if (fieldsRead(1, line).has(field)) check(line, cause === 'entered' ? pause : 0)
  })

  const fieldsRead = (moment: Moment, line?: string) =>
    new Set(rulesAt(line).filter(isFor(moment)).flatMap(({ conditions }) => conditions.filters.map(({ fieldName }) => fieldName)))

  /** Nobody has put anything into it. */
  function isNew(line?: string) {
    const typed = form.lines.list.find(({ key }) => key === line) ?? { id: form.id, controls: form.controls() }
    return form.purpose !== 'copy' && isBlank(typed)
  }

  function stateOf(line?: string): string {
    if (isNew(line)) return layoutOf(line)
    const read = fieldsRead(1, line)
    return JSON.stringify([layoutOf(line), comparedValues(form.controls(line).filter(({ name }) => read.has(name)), values)])
  }

  function guess(line?: string) {
    const actions = answers.get(stateOf(line))
    if (!actions) return
    const reached = form.controls(line).filter(({ name }) => actions.some(({ impactFields }) => impactFields?.includes(name)))
    const before = reached.map(looksOf)
    obey(actions, line)
    const guessed = reached.map(looksOf)
    guesses.set(line, () => reached.forEach((control, index) => {
      // What something else has changed since stays.
      for (const look of looks) if (control[look] === guessed[index]![look]) Object.assign(control, { [look]: before[index]![look] })
    }))
  }

  function check(line?: string, delay = 0) {
    // Once the rules have come, all is checked.
    if (!layoutRules.known[layoutOf(line)]) return
    form.plan(`rules ${line}`, delay, async () => {
      const state = stateOf(line)
      const actions = await ask(1, line)
      return actions && (() => {
        answers.set(state, actions)
        guesses.get(line)?.()
        guesses.delete(line)
        toast(obey(actions, line), 2500)
      })
    })
  }

  async function opened() {
    // What has to be asked is planned by then.
    await nextTick()
    const seen = [undefined, ...form.lines.list.flatMap(({ key, isOpen }) => isOpen ? key : [])]
    if (seen.every(line => !layoutOf(line) || answers.has(stateOf(line)))) return
    await form.answered('rules of the layout')
    await Promise.all(seen.map(line => form.answered(`rules ${line}`)))
  }

  /** Null when no answer came. */
  async function ask(moment: Moment, line?: string): Promise<RuleAction[] | null> {
    const rules = rulesAt(line)
    if (!rules.some(isFor(moment))) return []
    const reply = await verify(moment, line)
    if (isLost(reply)) return null
    return reply.success ? reply.data.flatMap(id => rules.find(({ layoutRuleId }) => layoutRuleId === id)?.actions ?? []) : []
  }

  /** One question will do for all lines that look the same to the rules. */
  function verify(moment: Moment, line?: string) {
    const query = { layoutId: layoutOf(line), type: moment }
    const compared = comparedValues(form.controls(line), values)
    // What a line does not have, only the server can find for it.
    const read = [...fieldsRead(moment, line)].map(field => field in compared ? compared[field] : { line })
    const question = JSON.stringify([query, read])
    const asked = questions.get(question)
    if (asked) return asked
    const reply = req_layoutRules_verify(query, compared)
    questions.set(question, reply)
    // The answer also counts for those lines whose turn is still to come.
    void reply.then(() => setTimeout(() => questions.delete(question)))
    return reply
  }

  const obey = (actions: readonly RuleAction[], line?: string) =>
    applyRules(actions, form.controls(line), effects, line === undefined ? form.sections[0]?.controls : undefined)

  async function agree() {
    const asked = places()
    const actions = await Promise.all(asked.map(line => ask(0, line)))
    const [own, ...ofLines] = actions.map((fired, index) => obey(fired ?? [], asked[index]))
    const message = own || ofLines.map((text, index) => text && `第${index + 1}条明细：${text} `).join('')
    toast(message, 2500)
    return !message
  }

  return { read, opened, agree }
}

export const comparedValues = (controls: readonly FormControl[], values: RecordForm['rules']['values']) =>
  Object.fromEntries(controls.map(control => {
    const { name, g_value, g_fieldValue } = control
    const { comparesStored } = typeOf(control)
    const isStored = comparesStored === 'always' || comparesStored === 'usually' && values === 'stored'
    return [name, isStored ? g_fieldValue : typeof g_value === 'string' ? g_value : sentText(control)]
  }))

/** What rules can change. */
const looks = ['access', 'hidden', 'req'] as const
const looksOf = ({ access, hidden, req }: FormControl) => ({ access, hidden, req })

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
