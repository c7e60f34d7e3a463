import type { FieldInfo } from './types.ts'
import { get } from '@/core/request/service.ts'

export const req_metadtaField = (entity: string) => get<FieldInfo[]>('/gw/metadata/field', { entity })
