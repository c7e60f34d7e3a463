import { nextTick, watch } from 'vue'
import { layoutRules } from '../entity/entities.ts'
import type { RecordForm } from '../family.ts'
import type { OpenForm } from './openForm.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { isLost } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText, typeOf } from '@/fields/fieldType.ts'
import { isThere, tellAt } from '@/form/atPage.ts'
import { isBlank } from '@/form/lines.ts'
import { toast } from '@/platform/index.ts'
import type { EntityLayout } from '@/services/universal/entities.ts'
import { type LayoutRule, req_layoutRules_verify, type RuleAction } from '@/services/universal/forms.ts'

/** 0 while a record is saved, 1 while it is typed. Rules of type 2 are for both. */
type Moment = 0 | 1

const isFor = (moment: Moment) => ({ type }: LayoutRule) => type === moment || type === 2

/** In milliseconds without a keystroke, after which rules are checked. */
const pause = 500

/** What rules did before to a form or line with the same values. New forms look right at once with what the last one got. */
const answers = new Map<string, readonly RuleAction[]>()
onSessionReset(() => answers.clear())

const conditionsIn = ({ filters, children = [] }: LayoutRule['conditions']): FilterCondition[] => [...filters, ...children.flatMap(conditionsIn)]

interface FormRules {
  /** Asks for the rules, once, and returns the ids of their layouts. This need not wait for the record. */
  read(layout: EntityLayout): string[]
  /** Settles once the rules have been applied for the first time. */
  opened(): Promise<void>
  /** Whether the rules allow a save. Asked before mistakes are looked for, as rules may demand fields. */
  agree(): Promise<boolean>
}

/** Administrators write the rules. The server says which of them hold, and the form does what they say. */
export function followRules(form: OpenForm): FormRules {
  const { effects, values } = form.family.form.rules

  const layoutOf = (line?: string) => (line === undefined ? form.layout?.layoutId : form.layout?.detailLayoutId) ?? ''
  const rulesAt = (line?: string) => layoutRules.known[layoutOf(line)] ?? []
  /** `undefined` is the form itself; all others are the keys of its lines, as soon as their fields are there. */
  const places = () => [undefined, ...form.lines.list.flatMap(({ key, isComing }) => isComing ? [] : key)]
  const checkAll = () => places().forEach(line => check(line))
  /** Takes back, by place, what was done on the guess that the answer will be the same as before. */
  const guesses = new Map<string | undefined, () => void>()

  /** By what is asked, while no answer has come. */
  const questions = new Map<string, ReturnType<typeof req_layoutRules_verify>>()

  /** By layout: whether its rules have changed since they were read last. */
  const renewals = new Map<string, Promise<boolean>>()

  function read({ layoutId, detailLayoutId }: EntityLayout) {
    const ids = [layoutId, detailLayoutId].flatMap(id => id || [])
    for (const id of ids) {
      if (!renewals.has(id)) renewals.set(id, id in layoutRules.known ? layoutRules.renew(id) : layoutRules.of(id).then(() => false))
    }
    return ids
  }

  // Rules that are known are applied at once, and read again meanwhile: they may hide fields that are on the screen.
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

  const conditionsAt = (moment: Moment, line?: string) =>
    rulesAt(line).filter(isFor(moment)).flatMap(({ conditions }) => conditionsIn(conditions))
  const fieldsRead = (moment: Moment, line?: string) => new Set(conditionsAt(moment, line).map(({ fieldName }) => fieldName))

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
      // Something else may have changed the field since: that stays.
      for (const look of looks) if (control[look] === guessed[index]![look]) Object.assign(control, { [look]: before[index]![look] })
    }))
  }

  function check(line?: string, delay = 0) {
    // Without its rules, nothing can be checked; once they come, all is.
    if (!layoutRules.known[layoutOf(line)]) return
    form.plan(`rules ${line}`, delay, async () => {
      const state = stateOf(line)
      const actions = await ask(1, line)
      return actions && (() => {
        answers.set(state, actions)
        guesses.get(line)?.()
        guesses.delete(line)
        const message = obey(actions, line)
        // A save that it keeps back says so itself.
        if (isThere(form.page)) toast(message, 2500)
      })
    })
  }

  async function opened() {
    // By then, all questions are planned.
    await nextTick()
    const seen = [undefined, ...form.lines.list.flatMap(({ key, isOpen }) => isOpen ? key : [])]
    if (seen.every(line => !layoutOf(line) || answers.has(stateOf(line)))) return
    await form.answered('rules of the layout')
    await Promise.all(seen.map(line => form.answered(`rules ${line}`)))
  }

  async function ask(moment: Moment, line?: string): Promise<RuleAction[] | null> {
    const rules = rulesAt(line)
    if (!rules.some(isFor(moment))) return []
    const reply = await verify(moment, line)
    if (isLost(reply)) return null
    return reply.success ? reply.data.flatMap(id => rules.find(({ layoutRuleId }) => layoutRuleId === id)?.actions ?? []) : []
  }

  function verify(moment: Moment, line?: string) {
    const query = { layoutId: layoutOf(line), type: moment }
    const compared = comparedValues(form.controls(line), values)
    const conditions = JSON.stringify(conditionsAt(moment, line))
    // Conditions may compare one field with another.
    const read = Object.entries(compared).filter(([name]) => conditions.includes(name))
    // Values that the line does not have are found by the server, for each line its own.
    const isAlone = [...fieldsRead(moment, line)].some(field => !(field in compared))
    const question = JSON.stringify([query, read, isAlone && line])
    const asked = questions.get(question)
    if (asked) return asked
    const reply = req_layoutRules_verify(query, compared)
    questions.set(question, reply)
    // A moment later, so that lines whose turn comes now can share the answer.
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
    return !message || !!tellAt(form.page, message, 2500)
  }

  return { read, opened, agree }
}

export const comparedValues = (controls: readonly FormControl[], values: RecordForm['rules']['values']) =>
  Object.fromEntries(controls.map(control => {
    const { name, g_value } = control
    const { comparesStored } = typeOf(control)
    const isStored = comparesStored === 'always' || comparesStored === 'usually' && values === 'stored'
    return [name, !isStored && typeof g_value === 'string' ? g_value : sentText(control)]
  }))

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

/** Returns the messages of the rules. */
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
