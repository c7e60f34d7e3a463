import { onScopeDispose } from 'vue'
import type { OpenForm, Place } from '../family.ts'
import { req_formulaExecute } from '@/services/universal/forms.ts'
import { regGetField } from '@/utils/tools/serverTexts.ts'

/** How long the user has to pause before anything is worked out. */
const pause = 500

/** Fields that the server works out follow the fields that their formulas read. */
export function runFormulas(form: OpenForm) {
  /** The latest run of each formula: answers to earlier ones are out of date. */
  const runs = new Map<string, ReturnType<typeof setTimeout>>()
  onScopeDispose(() => runs.forEach(clearTimeout))

  form.onChange(({ field, line, cause, chain }) => {
    // In a workflow step, the formulas of its lines alone count.
    if (cause === 'stored' || form.step && line === undefined) return
    for (const { name, type, express } of form.controls(line)) {
      // Its `express` says what to look up, and is no formula.
      if (type !== 'queryAssignment' && regGetField(express).includes(field)) schedule({ field: name, line }, chain + 1)
    }
  })

  function schedule(place: Place, chain: number) {
    const key = `${place.line} ${place.field}`
    clearTimeout(runs.get(key))
    const run = setTimeout(async () => {
      const value = await calculate(place)
      if (value !== null && runs.get(key) === run) form.change(place, value, { chain })
    }, pause)
    runs.set(key, run)
  }

  async function calculate(place: Place): Promise<string | null> {
    const control = form.control(place)
    if (!control) return null
    const { name, entity, express = '' } = control
    const params = Object.fromEntries(regGetField(express).map(field =>
      [field, form.control({ field, line: place.line })?.g_fieldValue ?? '']))
    const { success, data } = await req_formulaExecute({ fieldName: name, formula: express.replace(/[{}]/g, ''), params, entityName: entity })
    return success ? data.value : null
  }
}
