import type { OpenForm } from './openForm.ts'
import { followReferences, type RecordAnswers } from '@/form/references.ts'
import {
  req_GetEntityCascade, req_GetEntityFieldMappingManager, req_initEntityDetailData, req_initEntityMainData,
} from '@/services/universal/forms.ts'

export const recordAnswers = (action: 'create' | 'update'): RecordAnswers => ({
  cascade: (id, { entity, name }) => req_GetEntityCascade(id, entity, name),
  mapping: (id, { entity, name }) => req_GetEntityFieldMappingManager(id, entity, name, action),
  mainData: (id, { entity, name }) => req_initEntityMainData(id, entity, name, action),
  lines: (id, { entity, name }) => req_initEntityDetailData(id, entity, name, action),
})

export function followRecordReferences(form: OpenForm) {
  const { family, step, purpose } = form
  const asksIn = (line?: string) => (step && (line === undefined || !family.hasLines) ? family.step : family.form).asks

  followReferences(form, {
    answers: recordAnswers(purpose === 'edit' ? 'update' : 'create'),
    questions({ line, cause, mapping }) {
      const isLast = line !== undefined && cause === 'cascadedByChoice' && !mapping && !family.lines.cascadesOn
      return isLast ? [] : asksIn(line)[cause] ?? []
    },
    lines: () => form.lines.entity ? form.lines : undefined,
  })
}
