import { get } from '@/core/request/service.ts'

/** The options of a choice field. */
export interface Picklist {
  field: string
  values: { label: string; value: string }[]
}

export const rq_picklist = (entity: string, fields: string) =>
  get<Picklist[]>('/gw/metadata/picklist', { entity, fields })
