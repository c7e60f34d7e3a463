import type { Change, OpenForm, Place } from '../family.ts'
import { causeAfter, type Effect, type FollowUps } from './followUps.ts'
import type { FormControl } from '@/fields/control.ts'
import { req_formulaExecute } from '@/services/universal/forms.ts'
import { regGetField } from '@/utils/tools/serverTexts.ts'

/** How long the user has to pause before anything is worked out. */
const pause = 500

/** Fields that the server works out follow the fields that their formulas read. */
export function runFormulas(form: OpenForm, followUps: FollowUps) {
  form.onChange(change => {
    const { line, cause } = change
    if (cause === 'stored') return
    // In a workflow step, the formulas of its lines alone count.
    if (!form.step || line !== undefined) planReaders(change, line)
    if (line === undefined) for (const { key } of form.lines.list) planReaders(change, key)
  })

  /** Those in the form itself, or in that line. */
  function planReaders(changed: Change, line?: string) {
    for (const control of form.controls(line)) {
      const isReader = control.express && readsOf(form, control, line).some(({ field, line: at }) => field === changed.field && at === changed.line)
      if (!isReader) continue
      const place = { field: control.name, line }
      followUps.plan(`formula ${line} ${control.name}`, pause, () => calculate(place, changed))
    }
  }

  async function calculate(place: Place, { cause, chain }: Change): Promise<Effect> {
    const control = form.control(place)
    if (!control) return undefined
    const { name, entity, express = '' } = control
    const params = Object.fromEntries(readsOf(form, control, place.line).map(read => [read.name, form.control(read)?.g_fieldValue ?? '']))
    const { success, data } = await req_formulaExecute({ fieldName: name, formula: express.replace(/[{}]/g, ''), params, entityName: entity })
    return success ? () => form.change(place, data.value, { cause: causeAfter(cause, 'entered'), chain: chain + 1 }) : undefined
  }
}

/**
 * The places that a formula reads, and what it calls them. Lines also read the form that they belong to: what they lack
 * themselves, and what is named as one of its fields, as in `orderId.c__youhui`.
 */
function readsOf(form: OpenForm, { type, express }: FormControl, line?: string): (Place & { name: string })[] {
  // Its `express` says what to look up, and is no formula.
  if (type === 'queryAssignment') return []
  return regGetField(express).map(field => {
    const [owner = '', ownersField] = express!.split(/[^\w.]+/).find(word => word.endsWith(`Id.${field}`))?.split('.') ?? []
    if (line !== undefined && ownersField && !form.control({ field: owner, line })) return { field, name: `${owner}.${field}` }
    return { field, line: form.control({ field, line }) && line, name: field }
  })
}
