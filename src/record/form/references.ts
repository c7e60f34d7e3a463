/*
 * Supplies the shared reference-following code with what it needs from an open record form, above
 * all which questions each cause raises.
 */
import type { OpenForm } from './openForm.ts'
import { followReferences } from '@/form/references.ts'

export function followRecordReferences(form: OpenForm) {
  const { family, step, purpose, parent } = form
  // Where a family has lines, these keep the form's questions even during a step; the form itself
  // takes the step's.
  const asksIn = (line?: string) => (step && (line === undefined || !family.hasLines) ? family.step : family.form).asks

  followReferences(form, {
    action: purpose === 'edit' ? 'update' : 'create',
    questions({ line, cause, mapping }) {
      const isLast = line !== undefined && cause === 'cascadedByChoice' && !mapping && !family.lines.cascadesOn
      return isLast ? [] : asksIn(line)[cause] ?? []
    },
    lines: () => form.lines.entity ? form.lines : undefined,
    parent,
  })
}
