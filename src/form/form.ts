import { computed, inject, type InjectionKey, onScopeDispose, reactive, shallowRef, type ShallowUnwrapRef } from 'vue'
import { type Cause, causes } from './causes.ts'
import { createFollowUps, type Effect, type FollowUps } from './followUps.ts'
import type { LineGroup } from './lines.ts'
import { contentOf, type FieldValue, type FormControl } from '@/fields/control.ts'
import { enterText, sentText } from '@/fields/fieldType.ts'
import { findPage, type Page } from '@/platform/index.ts'
import type { MappingEntry } from '@/services/universal/forms.ts'

/** Formulas, scripts and mappings may set off one another without end. */
const longestChain = 20

/** `line` is the key of a line, whichever group that is in; without one, the field stands outside of lines. */
export interface Place {
  field: string
  line?: string
}

export interface Change extends Place {
  control: FormControl
  cause: Cause
  before: FieldValue
  /** How many changes led to this one, each setting off the next. */
  chain: number
  /** What follows from it leaves these fields as they are: the user has entered them before it came, or they count more. */
  kept?: ReadonlySet<FormControl>
  isTyped?: boolean
  /** All that came with it, where a chosen record brought the line. */
  mapping?: readonly MappingEntry[]
}

/** What a change has to know of the one that set it off. */
export type Trigger = Pick<Change, 'chain'> & Partial<Pick<Change, 'control' | 'kept'>>

/** Never `async`: what it changed after a pause would count as typed. What needs an answer is `plan`ned. */
type Listener = (change: Change) => void | { then?: never }

export interface FormSection {
  id: string
  title: string
  isOpen: boolean
  controls: FormControl[]
}

export interface Form extends FollowUps {
  /** Where it is filled in. */
  readonly page?: Page
  /** What it holds is on its way: until the server has answered, nobody changes that. */
  isOut: boolean
  /** A line is about to be copied as it stands: until then, nobody changes that. */
  isHeld: boolean
  /** Its page is gone, with all that was begun there: somebody else may be signed in by now. */
  readonly isGone: boolean
  sections: readonly FormSection[]
  groups: readonly LineGroup[]
  /** Whether the record, or the line with that key, is stored already: what is filled in by default is then a change to send. */
  isStored(line?: string): boolean
  /** Those of the line with that key, or else those outside of lines. */
  controls(line?: string): readonly FormControl[]
  control(place: Place): FormControl | undefined
  /**
   * The one way in for every change. A text enters as if it had been typed; pickers hand over all that the field holds.
   * The same value again changes nothing, and is reported only when the user chose it.
   * What listeners change, at once or with an answer that they `plan`, follows from what they heard of, unless `after` names
   * something else; null means the user.
   */
  change(place: Place, value: FieldValue | string, how?: Partial<Pick<Change, 'cause' | 'isTyped' | 'mapping'>> & { after?: Trigger | null }): void
  start(controls: readonly FormControl[], cause: Cause, line?: string, kept?: Change['kept']): void
  onChange(react: Listener): void
  /** Like `onChange`, but of a text that is typed it hears only once the field was left. */
  onEntered(react: Listener): void
  leaveField(): void
}

export function createForm(isRecordStored = () => false): Form {
  const sections = shallowRef<readonly FormSection[]>([])
  const groups = shallowRef<readonly LineGroup[]>([])
  const listeners = new Set<Listener>()
  const patientListeners = new Set<Listener>()
  /** Typed changes of which `onEntered` has not heard yet, by place. */
  const typed = new Map<string, Change>()
  const { plan, answered, askAgain, settle, outdated } = createFollowUps()
  /** What is being reacted to. Whatever did not follow from it would count as typed, and replace what a colleague has stored. */
  let present: Trigger | undefined
  let isGone = false
  onScopeDispose(() => { isGone = true })

  const ownControls = computed(() => sections.value.flatMap(section => section.controls))
  const lineControls = computed(() =>
    new Map(groups.value.flatMap(({ list }) => list.map(({ key, controls: inLine }) => [key, inLine] as const))))
  const controls = (line?: string): readonly FormControl[] =>
    (line === undefined ? ownControls.value : lineControls.value.get(line)) ?? []

  const isStored = (line?: string): boolean => line === undefined ? isRecordStored()
    : groups.value.some(({ list }) => list.some(({ key, id }) => key === line && id))

  const ownByName = computed(() => new Map(ownControls.value.toReversed().map(each => [each.name, each])))
  const control = ({ field, line }: Place) =>
    line === undefined ? ownByName.value.get(field) : controls(line).find(({ name }) => name === field)

  const change: Form['change'] = (place, value, { cause = 'entered', after = present, ...how } = {}) => {
    const changed = control(place)
    if (!changed || isGone || after?.kept?.has(changed)) return
    const [chain, source] = [after ? after.chain + 1 : 0, after?.control]
    const filledBy = source === changed ? undefined : source?.type === 'reference' ? source : source?.filledBy
    changed.isCorrected = !after && !!causes[cause].isEntered && isStored(place.line) && !!(changed.filledBy || changed.isCorrected)
    changed.filledBy = filledBy
    const before = contentOf(changed)
    const next = typeof value === 'string' ? enterText(changed, value) : value
    if (holds(before, next) && cause !== 'chosen') return
    if (chain > longestChain) return console.error('Endless changes', place)
    Object.assign(changed, { topId: undefined, serialData: undefined }, next, { mistake: undefined })
    if (causes[cause].isStart && !isStored(place.line)) changed.sentBefore = sentText(changed)
    // What follows from the parent never replaces it.
    const kept = causes[cause].isParent ? new Set([changed, ...after?.kept ?? []]) : after?.kept
    report({ ...place, control: changed, cause, before, chain, kept, ...how })
  }

  function reactTo(trigger: Trigger | undefined, react: () => void | null) {
    const outer = present
    present = trigger
    try {
      return react()
    } finally {
      present = outer
    }
  }

  const tell = (reacts: typeof listeners, happened: Change) => reactTo(happened, () => reacts.forEach(react => react(happened)))

  function report(happened: Change) {
    const place = `${happened.line} ${happened.field}`
    const begun = typed.get(place)
    typed.delete(place)
    tell(listeners, happened)
    if (happened.isTyped) typed.set(place, { ...happened, before: begun?.before ?? happened.before })
    else tell(patientListeners, happened)
  }

  function leaveField() {
    const left = [...typed.values()].filter(control)
    typed.clear()
    for (const happened of left) tell(patientListeners, happened)
  }

  return reactive({
    page: findPage(),
    isOut: false,
    isHeld: false,
    get isGone() { return isGone },
    sections, groups, isStored, controls, control, change, answered, askAgain, outdated, leaveField,
    plan(key: string, delay: number, ask: () => Promise<Effect | null>, chosen?: string) {
      const trigger = present
      plan(key, delay, async () => {
        const effect = await ask()
        return effect && (() => reactTo(trigger, effect))
      }, chosen)
    },
    start(started: readonly FormControl[], cause: Cause, line?: string, kept?: Change['kept']) {
      for (const each of started) {
        if (each.g_fieldValue) report({ field: each.name, line, control: each, cause, before: {}, chain: 0, kept })
      }
    },
    onChange: (react: Listener) => void listeners.add(react),
    onEntered: (react: Listener) => void patientListeners.add(react),
    settle() {
      leaveField()
      return settle()
    },
  } satisfies { [Key in keyof Form]: unknown })
}

const holds = (value: FieldValue, next: FieldValue) =>
  Object.entries(next).every(([slot, content]) => value[slot as keyof FieldValue] === content)

/** Adds to a form what its kind has besides; refs become values, as in `reactive`. */
export const extendForm = <More extends object>(form: Form, more: More) => Object.assign(form, more) as Form & ShallowUnwrapRef<More>

export const formKey: InjectionKey<Form> = Symbol('form')

export function useForm(): Form {
  const form = inject(formKey)
  if (!form) throw new Error('There is no form around this part')
  return form
}
