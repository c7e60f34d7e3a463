import type { EntitySetting } from '@/services/universal/entities.ts'

/** Stock and trade documents have pages of their own, except those of the newer inventory. */
export const isTradeDocument = (setting: EntitySetting | undefined) =>
  !!setting?.isInventory && setting.inventoryVersions !== 'V2'

/** The page that shows a record of an entity, or makes a new one. */
export function recordRoute(entity: string, setting: EntitySetting | undefined, page: 'detail' | 'create'): string {
  const isDetail = page === 'detail'
  if (entity === 'Account') return isDetail ? '/views/customer/customer-detail' : '/views/customer/customer-control'
  const area = isTradeDocument(setting) ? 'EIMS' : 'universal'
  return `/views/${area}/detail/${isDetail ? 'universal-detail' : 'universal-control'}`
}
