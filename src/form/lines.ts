import { type CSSProperties, shallowReactive } from 'vue'
import type { Cause } from './causes.ts'
import { isChanged, mistakeIn } from './controls.ts'
import type { Change, Form } from './form.ts'
import type { FormControl } from '@/fields/control.ts'
import { copyField } from '@/fields/fieldType.ts'

export interface FormLine {
  readonly key: string
  /** Its record; empty until the line is saved. */
  id: string
  controls: readonly FormControl[]
  isOpen: boolean
  /** It is stored, and most of its fields are still on their way. Until then, nobody changes it. */
  isComing?: boolean
  /** The choice of the record with which it came. It counts as filled in although nobody typed in it. */
  readonly source?: Change
}

export interface LineGroup {
  readonly title: string
  readonly titleStyle?: CSSProperties
  readonly list: readonly FormLine[]
  /** The user neither adds, copies nor deletes any. */
  readonly isFixed?: boolean
  /** The user adds and copies none. */
  readonly isFull?: boolean
  /** The user deletes none, or none that is stored. */
  readonly isKept?: boolean | 'stored'
  newControls(): readonly FormControl[]
  add(source?: Change): FormLine
  copy(line: FormLine): FormLine
  remove(line: FormLine): void
  /** Asks whether a line may go, in place of the usual question. */
  mayDelete?(line: FormLine): Promise<boolean>
}

interface LineWays extends Pick<LineGroup, 'title' | 'titleStyle' | 'isFixed' | 'isFull' | 'isKept' | 'newControls' | 'mayDelete'> {
  /** Hears of every line that is added or copied; without it, what the line starts with is reported as in a new form. */
  started?(line: FormLine, isCopy: boolean): void
  stored?: readonly Pick<FormLine, 'id' | 'controls'>[]
}

let lastKey = 0

export function createLines(form: Form, { newControls, started, stored = [], ...group }: LineWays): LineGroup {
  const lineOf = (id: string, isOpen: boolean, controls: readonly FormControl[], source?: Change): FormLine =>
    shallowReactive({ key: String(++lastKey), id, isOpen, controls, source })

  // Several lines start as an overview.
  const list = shallowReactive(stored.map(({ id, controls }) => lineOf(id, stored.length === 1, controls)))

  /** Folds the lines that are complete, to make room for the new one. */
  function append(controls: readonly FormControl[], isCopy: boolean, source?: Change): FormLine {
    for (const line of list) line.isOpen &&= line.controls.some(control => mistakeInLine(line, control))
    const line = lineOf('', true, controls, source)
    list.push(line)
    if (started) started(line, isCopy)
    else form.start(controls, isCopy ? 'copied' : 'default', line.key)
    return line
  }

  return {
    ...group,
    newControls,
    list,
    add: source => append(newControls(), false, source),
    copy: ({ controls, source }) => append(controls.map(copyOf), true, source),
    // It may be gone by now: the user was asked first, and records take back what they brought.
    remove: line => void (list.includes(line) && list.splice(list.indexOf(line), 1)),
  }
}

/** What its user only reads may be missing in a stored line as it was before. Another product has to fill it. */
export const mistakeInLine = ({ id, controls }: FormLine, control: FormControl) =>
  mistakeIn(control, !id || controls.some(each => (each === control || each.to === 'Product') && isChanged(each)))

export const isBlank = ({ id, controls, source }: Pick<FormLine, 'id' | 'controls' | 'source'>) =>
  !id && !source && !controls.some(control => !control.access && !control.hidden && isChanged(control))

/** What the rest of the form fills in leaves a blank line blank: that is not saved. */
export const causeIn = ({ groups }: Form, line: string | undefined, cause: Cause): Cause =>
  groups.some(({ list }) => list.some(each => each.key === line && isBlank(each))) ? 'mapped' : cause

const copyOf = (control: FormControl): FormControl =>
  shallowReactive({ ...copyField(control), sentBefore: '', sentInVain: undefined, filledBy: undefined, isCorrected: undefined, isUnread: undefined, mistake: undefined })
