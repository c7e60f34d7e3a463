import { tell } from '@/core/tell.ts'
import { req_advReferenceList, type RelatedKind } from '@/services/event/lookups.ts'

/** A record that an item can be about. */
export interface Candidate extends Record<string, string> {
  id: string
  name: string
  /** The id of its kind. */
  kind: string
  /** What is shown of it, in two lines. */
  first: string
  second: string
}

/** A page of the records of a kind; null once the user was told why they did not come. */
export async function findCandidates(
  { id: kind, entity, entityId, showFields, searchFields }: RelatedKind, keyword = '', page = 1,
): Promise<Candidate[] | null> {
  const searches = (searchFields || showFields).split(',').map(fieldName => ({ fieldName, operator: 'cl' as const, value: keyword }))
  const { success, data, msg } = await req_advReferenceList(entity, showFields, page, keyword ? searches : [])
  if (!success) return tell(msg)
  return data.data.map(record => {
    const texts = showFields.split(',').map(field => String(record[field] ?? '')).filter(Boolean)
    return { id: String(record[entityId] ?? record.id), name: texts.join('|'), kind, first: texts[0] ?? '', second: texts.slice(1).join('　') }
  })
}
