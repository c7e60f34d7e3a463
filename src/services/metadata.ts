/*
 * Reads the fields of an entity and the options of its choice fields; the two option requests
 * differ only in the address they ask.
 */
import type { FieldInfo, Picklist } from './types.ts'
import { get } from '@/core/request/service.ts'

export const req_metadtaField = (entity: string) => get<FieldInfo[]>('/gw/metadata/field', { entity }, [])

/** Several fields are joined by ",". */
export const rq_picklist = (entity: string, fields: string) => get<Picklist[]>('/gw/metadata/picklist', { entity, fields }, [{ values: [] }])

export const rq_multilist = (entity: string, fields: string) => get<Picklist[]>('/gw/metadata/multi', { entity, fields }, [{ values: [] }])
