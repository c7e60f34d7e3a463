import { mistakeIn } from './controls.ts'
import type { Form } from './form.ts'
import type { FormControl } from '@/fields/control.ts'

/** With `demandsLocked`, fields outside of lines that the user only reads are demanded, too. */
export const findMistakes = (form: Form, demandsLocked = false): string[] => [
  ...mark(form.controls(), demandsLocked),
  ...form.groups.filter(({ isFixed }) => !isFixed).flatMap(({ title, list }) => list.flatMap((line, index) => {
    const name = form.groups.length > 1 ? `${title}第${index + 1}条` : `第${index + 1}条明细`
    return mark(line.controls, true).map(text => `${name}：${text}`)
  })),
]

function mark(controls: readonly FormControl[], demandsLocked: boolean): string[] {
  for (const control of controls) control.mistake = mistakeIn(control, demandsLocked)
  return controls.flatMap(({ mistake }) => mistake ?? [])
}
