/*
 * Answers from storage whether an organization has the newer fields, and asks the metadata only
 * until that is known.
 */
import { moneyKinds } from './kinds.ts'
import { storage } from '@/core/storage.ts'
import { req_metadtaField } from '@/services/metadata.ts'
import type { FieldInfo } from '@/services/types.ts'

const newer = moneyKinds.flatMap(({ fields }) => fields.filter(({ since }) => since === 'newer').map(({ name }) => name))

export const hasNewerFields = () => !!storage.get('getOrganizationIdObj')?.[storage.get('organizationId') ?? '']

/** Finds out whether the company's money records have the newer fields; once they do, that stays known. */
export async function learnNewerFields(): Promise<boolean> {
  if (hasNewerFields()) return true
  // Read before the requests, so the answer is stored under the organization that was current when
  // they began.
  const organization = storage.get('organizationId') ?? ''
  const isThere = async (entity: string) =>
    !!(await req_metadtaField(entity)).data?.some(({ field }: FieldInfo) => newer.includes(field))
  // A reply without data counts as no; false is not stored, so the next call asks again.
  if (!await isThere('ReturnMoneyRecord') && !await isThere('e__fkjl')) return false
  storage.set('getOrganizationIdObj', { ...storage.get('getOrganizationIdObj'), [organization]: true })
  return true
}
