import { computed } from 'vue'
import type { OpenForm } from './openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { causeAfter, causes } from '@/form/causes.ts'
import { isChanged, isUnknown } from '@/form/controls.ts'
import type { Effect } from '@/form/followUps.ts'
import type { Change, Place } from '@/form/form.ts'
import { causeIn } from '@/form/lines.ts'
import { req_formulaExecute } from '@/services/universal/forms.ts'
import { regGetField } from '@/utils/tools/serverTexts.ts'

/** In milliseconds without a keystroke. */
const pause = 500

/** A field that the server works out. Its formula `reads` these fields, and has names of its own for them. */
interface Formula extends Place {
  reads: readonly (Place & { name: string })[]
}

export function runFormulas(form: OpenForm) {
  // In a step, only the formulas of lines count.
  const formulas = computed(() => [...form.step ? [] : [undefined], ...form.lines.list.map(({ key }) => key)].flatMap(line =>
    form.controls(line).filter(isWorkedOut).map((control): Formula => ({ field: control.name, line, reads: readsOf(form, control, line) }))))

  form.onChange(change => {
    const { cause, chain } = change
    if (cause === 'stored') return
    const isThis = ({ field, line }: Place) => field === change.field && line === change.line
    for (const formula of formulas.value) {
      const plan = (delay: number, ask: () => Promise<Effect | null>) => form.plan(`formula ${formula.line} ${formula.field}`, delay, ask)
      // A colleague's result does not go with what this user has put into the formula.
      if (formula.reads.some(isThis) || cause === 'adopted' && isThis(formula)) plan(pause, () => calculate(formula, change))
      // What the user types into the field replaces an answer that is on its way.
      else if (causes[cause].isEntered && !chain && isThis(formula)) plan(0, async () => undefined)
    }
  })

  async function calculate({ field, line, reads }: Formula, change: Change): Promise<Effect | null> {
    if (line !== undefined && !await form.hasRead(line)) return null
    const control = form.control({ field, line })
    if (!control) return undefined
    // What others have stored is worked out already, unless this user changed a part of it.
    if (change.cause === 'adopted' && !reads.flatMap(read => form.control(read) ?? []).some(isChanged)) return undefined
    // It counts with all that stands there now, however late the change came.
    const set = (text: string) =>
      form.change({ field, line }, text, { cause: causeIn(form, line, causeAfter(change.cause, 'entered')), after: { ...change, kept: undefined } })
    if (!reads.every(read => isKnown(read, line))) return () => {
      if (control.access !== 'locked') return
      set('')
      Object.assign(control, { isGenerated: true, desc: '保存后自动生成' })
    }
    const params = Object.fromEntries(reads.map(read => [read.name, form.control(read)?.g_fieldValue ?? '']))
    const formula = form.family.formula(control.express!, line !== undefined)
    const { success, data, reason } = await req_formulaExecute({ fieldName: field, formula, params, entityName: control.entity })
    if (!success) return reason === 'refused' ? undefined : null
    return () => set(String(data.value ?? ''))
  }

  /** Whether the form knows what the formula reads. Otherwise, only the server can work it out. */
  function isKnown(read: Formula['reads'][number], line?: string): boolean {
    const control = form.control(read)
    // A name with a point is a field of the form, which may be stored although the line is new.
    return control ? !isUnknown(control) : !form.isStored(read.name.includes('.') ? undefined : line)
  }
}

/** Some formulas are for browsers only: on the phone, their fields are typed. */
const isWorkedOut = ({ express, onlyWebExpression }: FormControl) => !!express && !onlyWebExpression

/**
 * Formulas of lines also read the form around them: the fields that a line does not have, and those with a point in their name,
 * such as `orderId.c__youhui`.
 */
function readsOf(form: OpenForm, { type, express = '' }: FormControl, line?: string): Formula['reads'] {
  // The `express` of such a field says what to look up, and is no formula.
  if (type === 'queryAssignment') return []
  return regGetField(express).map(field => {
    const [owner = '', ownersField] = express.split(/[^\w.]+/).find(word => word.endsWith(`Id.${field}`))?.split('.') ?? []
    if (line !== undefined && ownersField && !form.control({ field: owner, line })) return { field, name: `${owner}.${field}` }
    return { field, line: form.control({ field, line }) && line, name: field }
  })
}
