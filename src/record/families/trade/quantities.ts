import type { OpenForm } from '../../form/openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { causeAfter } from '@/form/causes.ts'
import type { Change } from '@/form/form.ts'
import { causeIn } from '@/form/lines.ts'
import { amountIn, rounded } from '@/utils/tools/numbers.ts'

/** The fields for how many pieces are made, and for how much of a part they take. */
const whole = 'c__shuliang'
const parts = ['c__lingliaoshuliang', 'c__rukushuliang']

/**
 * When more pieces are made, the lines that a chosen record brought need more of each part. `needs` holds what each line says,
 * and for how many pieces: those of the record that brought it, or those that the form had when the user typed it, or when its
 * document was copied.
 */
export function scaleLines(form: OpenForm) {
  const needs = new WeakMap<FormControl, { quantity: number; pieces: number }>()
  let isScaling = false

  form.onChange(change => {
    const { field, line, control, mapping } = change
    const isCopy = change.cause === 'copied' && form.purpose === 'copy'
    const made = form.control({ field: whole })
    if (!made || isScaling) return
    const pieces = piecesIn(made.g_fieldValue)
    if (control === made) {
      for (const { key, controls } of form.lines.list) for (const part of controls) scale(part, key, pieces, change)
    }
    const quantity = Number(control.g_fieldValue)
    if (line === undefined || !parts.includes(field) || !quantity) return
    if (mapping) {
      needs.set(control, { quantity, pieces: piecesIn(mapping.find(({ destName }) => destName === whole)?.destValue) })
      scale(control, line, pieces, change)
    } else if (needs.has(control) || isCopy) needs.set(control, { quantity, pieces })
  })

  function scale(part: FormControl, line: string, pieces: number, change: Change) {
    const need = needs.get(part)
    if (!need) return
    const quantity = rounded(need.quantity * pieces / need.pieces, 6)
    isScaling = true
    form.change({ field: part.name, line }, String(quantity), { cause: causeIn(form, line, causeAfter(change.cause, 'entered')) })
    isScaling = false
  }
}

const piecesIn = (text?: string) => amountIn(text) || 1
