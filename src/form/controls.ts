import { shallowReactive } from 'vue'
import type { FormSection } from './form.ts'
import { wordsOf } from './sameContent.ts'
import { logError } from '@/core/errorLog.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, showField, startField, typeOf } from '@/fields/fieldType.ts'
import { isPending } from '@/fields/files.ts'

/** Each control is reactive by itself, so that a keystroke draws one field anew, and not the form. */
export const createControl = (control: FormControl): FormControl => shallowReactive({ ...control, sentBefore: sentText(control) })

export const newControl = (field: Pick<FormControl, 'name' | 'label' | 'type'> & Partial<FormControl>): FormControl =>
  createControl({ ...startField({ entity: '', ...field }), ...field })

/** A field that cannot be made is left out, and the page shows the others. */
export const eachField = <Field, Made>(fields: readonly Field[], make: (field: Field) => Made): Made[] => fields.flatMap(field => {
  try {
    return [make(field)]
  } catch (error) {
    logError(error)
    return []
  }
})

export const newSection = (title: string, controls: FormControl[]): FormSection =>
  shallowReactive({ id: title, title, isOpen: true, controls })

export const isChanged = (control: FormControl) => !!control.isCorrected || isPending(control) || sentText(control) !== control.sentBefore

/** The user may write it but not read it, and has not written it. */
export const isUnknown = (control: FormControl) => !!control.isUnread && !isChanged(control)

export const isSent = ({ access }: FormControl) => access !== 'locked'

export const valuesOf = (controls: readonly FormControl[], inLine = false): Record<string, string> =>
  Object.fromEntries(controls.map(control => [control.name, sentText(control, inLine)]))

/** By which the user knows an entry again that these hold. */
export const shownWords = (controls: readonly FormControl[]) =>
  wordsOf(controls.map(control => control.hidden ? '' : showField(control).text))

/** The values of lines travel percent-encoded; serial numbers as they are. */
export const sentInLine = (control: FormControl) => [
  [control.name, encodeURI(sentText(control, true))],
  ...control.productId === undefined ? [] : [['serialData', control.serialData ?? '']],
]

/** Why it cannot be saved. With `demandsLocked`, fields that the user only reads may be missing, too: something else has to fill them. */
export function mistakeIn(control: FormControl, demandsLocked: boolean): string | undefined {
  if (control.hidden) return undefined
  const isDemanded = control.req && !isUnknown(control) && (!control.access || demandsLocked && !control.isGenerated)
  return isSent(control) && typeOf(control).mistake?.(control) || (isDemanded && isEmpty(control) ? `“${control.label}”不能为空` : undefined)
}
