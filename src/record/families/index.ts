import type { RecordFamily } from '../family.ts'
import { customer } from './customer.ts'
import { trade } from './trade/index.ts'
import { universal } from './universal.ts'
import type { EntitySetting } from '@/services/universal/entities.ts'

/** Stock and trade documents have pages of their own, except those of the newer inventory. */
const isTradeDocument = ({ isInventory, inventoryVersions }: EntitySetting) => !!isInventory && inventoryVersions !== 'V2'

/** Whose pages show the records of an entity, and make new ones. */
export function familyOf(entity: string, setting: EntitySetting): RecordFamily {
  if (entity === 'Account') return customer
  return isTradeDocument(setting) ? trade : universal
}
