import type { OpenForm } from '../../family.ts'
import { causeAfter } from '../../form/followUps.ts'
import type { FormControl } from '@/fields/control.ts'

/** How many are made, and what of each part that takes. */
const whole = 'c__shuliang'
const parts = ['c__lingliaoshuliang', 'c__rukushuliang']

/** So much of a part for so many pieces. */
interface Need {
  quantity: number
  pieces: number
}

/**
 * Lines that a chosen record brought need more when more is made. They came with what one piece needs, or as many as the
 * record put into the form.
 */
export function scaleLines(form: OpenForm) {
  const needs = new Map<FormControl, Need>()
  let isScaling = false

  form.onChange(({ field, line, control, cause, chain, mapping }) => {
    const pieces = numberIn(form.control({ field: whole })?.g_fieldValue)
    if (line === undefined && field === whole) {
      for (const { key, controls } of form.lines.list) for (const part of controls) scale(key, part)
    }
    if (line === undefined || !parts.includes(field) || isScaling) return
    if (mapping) {
      needs.set(control, { quantity: Number(control.g_fieldValue), pieces: numberIn(mapping.find(({ destName }) => destName === whole)?.destValue) })
      scale(line, control)
    } else if (needs.has(control)) needs.set(control, { quantity: Number(control.g_fieldValue), pieces })

    function scale(key: string, part: FormControl) {
      const need = needs.get(part)
      if (!need) return
      const quantity = String(Number((need.quantity * pieces / need.pieces).toFixed(6)))
      isScaling = true
      form.change({ field: part.name, line: key }, quantity, { cause: causeAfter(cause, 'entered'), chain: chain + 1 })
      isScaling = false
    }
  })
}

/** Nothing counts as one. */
const numberIn = (text = '') => Number(text) || 1
