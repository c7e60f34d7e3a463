/*
 * Picks the controls whose values are sent and turns them into text: by name for a whole set of
 * controls, or as pairs for a line.
 */
import type { OpenForm } from './openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText } from '@/fields/fieldType.ts'
import { isSent } from '@/form/controls.ts'

/**
 * Without `sendsLocked` in the family, `isSent` alone decides.
 */
export const sentControls = ({ family, purpose }: OpenForm, controls: readonly FormControl[], inLine: boolean) =>
  controls.filter(control => isSent(control) || family.form.sendsLocked?.(control, purpose, inLine))

/**
 * Of two controls with the same name, the later one wins.
 */
export const valuesOf = (controls: readonly FormControl[], inLine = false): Record<string, string> =>
  Object.fromEntries(controls.map(control => [control.name, sentText(control, inLine)]))

/** The values of lines travel percent-encoded; serial numbers as they are. */
export const sentInLine = (control: FormControl) => [
  [control.name, encodeURI(sentText(control, true))],
  ...control.productId === undefined ? [] : [['serialData', control.serialData ?? '']],
]
