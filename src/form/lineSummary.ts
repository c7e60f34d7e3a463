/*
 * Condenses the controls of a line into a name, a total and labelled figures for display, passing
 * over hidden fields and, except for the total, empty ones.
 */
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, showField, typeOf } from '@/fields/fieldType.ts'

export interface LineSummary {
  /** What the line is about: the first record that it names. */
  name: string
  total: string
  figures: { label: string; text: string }[]
}

export function lineSummary(controls: readonly FormControl[]): LineSummary {
  // The last visible money field counts even when empty, so an earlier price does not pass for the
  // total.
  const total = controls.findLast(({ type, hidden }) => type === 'money' && !hidden)
  const filled = controls.filter(control => !control.hidden && !isEmpty(control))
  const textOf = (control?: FormControl) => control && showField(control).text || ''
  return {
    name: textOf(filled.find(({ type }) => type === 'reference') ?? filled.find(({ type }) => type === 'text')),
    total: textOf(total),
    figures: filled.filter(control => control !== total && typeOf(control).isNumber)
      .map(control => ({ label: control.label, text: textOf(control) })),
  }
}
