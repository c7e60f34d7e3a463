import { type CSSProperties, shallowReactive } from 'vue'
import type { Cause } from './causes.ts'
import { isChanged, mistakeIn } from './controls.ts'
import type { Form } from './form.ts'
import type { FormControl } from '@/fields/control.ts'
import { copyField } from '@/fields/fieldType.ts'

/** A line that is typed. */
export interface FormLine {
  /** Stays the same wherever the line moves. */
  readonly key: string
  /** Its record; empty until the line is saved. */
  id: string
  readonly controls: readonly FormControl[]
  isOpen: boolean
  /** A record brought it, and what it holds counts, whoever may change that. */
  readonly isBrought?: boolean
}

/** Lines of one kind. */
export interface LineGroup {
  readonly title: string
  /** As the company's designer wants it to look. */
  readonly titleStyle?: CSSProperties
  readonly list: readonly FormLine[]
  /** None is added, copied or deleted by the user. */
  readonly isFixed?: boolean
  /** None is added or copied by the user, but what is there can be deleted; or the other way round. */
  readonly isFull?: boolean
  readonly isKept?: boolean | 'stored'
  /** Returns the new line, as does `copy`. */
  add(isBrought?: boolean): FormLine
  copy(line: FormLine): FormLine
  /** Out of the form, without a question. */
  remove(line: FormLine): void
  /** What a tap on "删除" asks first; without it, whether the user means it. */
  mayDelete?(line: FormLine): Promise<boolean>
}

interface LineWays extends Pick<LineGroup, 'title' | 'titleStyle' | 'isFixed' | 'isFull' | 'isKept' | 'mayDelete'> {
  /** What a new line consists of. */
  newControls(): readonly FormControl[]
  /** Hears of every line that is added or copied; without it, its values are reported as those of a new form are. */
  started?(line: FormLine, isCopy: boolean): void
  /** Lines that are there from the start. */
  stored?: readonly Pick<FormLine, 'id' | 'controls'>[]
}

let lastKey = 0

export function createLines(form: Form, { newControls, started, stored = [], ...group }: LineWays): LineGroup {
  const lineOf = (id: string, isOpen: boolean, controls: readonly FormControl[], isBrought?: boolean): FormLine =>
    shallowReactive({ key: String(++lastKey), id, isOpen, controls, isBrought })

  // Several lines are an overview first.
  const list = shallowReactive(stored.map(({ id, controls }) => lineOf(id, stored.length === 1, controls)))

  /** Lines that are complete make room for the new one. */
  function append(controls: readonly FormControl[], isCopy: boolean, isBrought?: boolean): FormLine {
    for (const line of list) line.isOpen &&= line.controls.some(control => mistakeIn(control, true))
    const line = lineOf('', true, controls, isBrought)
    list.push(line)
    if (started) started(line, isCopy)
    else form.start(controls, isCopy ? 'copied' : 'default', line.key)
    return line
  }

  return {
    ...group,
    list,
    add: isBrought => append(newControls(), false, isBrought),
    copy: ({ controls, isBrought }) => append(controls.map(copyOf), true, isBrought),
    // It may be gone by now: the user was asked first, and records take back what they brought.
    remove: line => void (list.includes(line) && list.splice(list.indexOf(line), 1)),
  }
}

/** A new line into which nobody has put anything. */
export const isBlank = ({ id, controls, isBrought }: Pick<FormLine, 'id' | 'controls' | 'isBrought'>) =>
  !id && !isBrought && !controls.some(control => !control.access && !control.hidden && isChanged(control))

/** What follows from the rest of the form is no reason to save a line: there it counts as what the line starts with. */
export const causeIn = ({ groups }: Form, line: string | undefined, cause: Cause): Cause =>
  groups.some(({ list }) => list.some(each => each.key === line && isBlank(each))) ? 'mapped' : cause

const copyOf = (control: FormControl): FormControl =>
  shallowReactive({ ...copyField(control), sentBefore: '', sentInVain: undefined, isUnread: undefined, mistake: undefined })
