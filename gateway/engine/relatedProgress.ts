import { entityOfRecord } from '../entities/index.ts'
import type { Values } from './values.ts'

/** What a follow-up can be about besides a customer, and how far it has come then. */
const relations: Record<string, string[]> = {
  SalesOrder: ['下单', '备货', '发货', '验收'],
  e__ht: ['起草', '会签', '签订', '履行'],
}

export const relatedKinds = Object.keys(relations)

export const stepsOf = (entity: string) => (relations[entity] ?? []).map((label, index) => ({ label, value: String(index), default: !index }))

/** The progress of a follow-up that counts the steps of its related record, with all that it can be. */
export function progressCells({ relateEntityTrackProgress: value, relateId = '' }: Values): Record<string, string> {
  const steps = value ? stepsOf(entityOfRecord(relateId)?.name ?? '') : []
  const step = steps.find(each => each.value === value)
  return !step ? { relateEntityTrackProgressConfig: '[]' } : {
    trackProgress: step.label,
    'trackProgress-value': step.value,
    relateEntityTrackProgressConfig: JSON.stringify({ trackProgressList: steps }),
  }
}
