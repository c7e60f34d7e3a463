import { shallowReactive } from 'vue'
import type { FormSection } from './form.ts'
import { logError } from '@/core/errorLog.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, startField, typeOf } from '@/fields/fieldType.ts'

/** A control of a form. It changes by itself: a keystroke draws one line anew. What it holds by now is not sent as a change. */
export const createControl = (control: FormControl): FormControl => shallowReactive({ ...control, sentBefore: sentText(control) })

/** A control that belongs to no record. It starts as its type does, unless `field` says what it holds. */
export const newControl = (field: Pick<FormControl, 'name' | 'label' | 'type'> & Partial<FormControl>): FormControl =>
  createControl({ ...startField({ entity: '', ...field }), ...field })

/** What nobody can make anything of is missing by itself, and the page shows the other fields. */
export const eachField = <Field, Made>(fields: readonly Field[], make: (field: Field) => Made): Made[] => fields.flatMap(field => {
  try {
    return [make(field)]
  } catch (error) {
    logError(error)
    return []
  }
})

/** A section that is open. */
export const newSection = (title: string, controls: FormControl[]): FormSection =>
  shallowReactive({ id: title, title, isOpen: true, controls })

export const isChanged = (control: FormControl) => sentText(control) !== control.sentBefore

/** Nobody here knows what is stored in it, and the user put nothing in its place. */
export const isUnknown = (control: FormControl) => !!control.isUnread && !isChanged(control)

export const isSent = ({ access }: FormControl) => access !== 'locked'

export const valuesOf = (controls: readonly FormControl[], inLine = false): Record<string, string> =>
  Object.fromEntries(controls.map(control => [control.name, sentText(control, inLine)]))

/** The values of lines travel percent-encoded; serial numbers as they are. */
export const sentInLine = (control: FormControl) => [
  [control.name, encodeURI(sentText(control, true))],
  ...control.productId === undefined ? [] : [['serialData', control.serialData ?? '']],
]

/** Why it cannot be saved. What the user cannot type can still be missing, where something else has to bring it. */
export function mistakeIn(control: FormControl, demandsLocked: boolean): string | undefined {
  if (control.hidden) return undefined
  const isDemanded = control.req && !isUnknown(control) && (!control.access || demandsLocked && !control.isGenerated)
  return isSent(control) && typeOf(control).mistake?.(control) || (isDemanded && isEmpty(control) ? `“${control.label}”不能为空` : undefined)
}
