/*
 * Remembers the order a user chose for a list, as entries of one stored record, `listOrders`.
 */
import type { ListMode } from './layout.ts'
import { signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'

export interface Order {
  name: string
  ascending: boolean
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    listOrders: Record<string, Order>
  }
}

/**
 * The user is part of the key, so two users of one device keep separate orders; without a
 * signed-in user it begins with "undefined".
 */
const keyOf = (entity: string, mode: ListMode) => `${signedInUser()?.userId} ${entity} ${mode}`

export const keptOrder = (entity: string, mode: ListMode): Order | undefined =>
  storage.get('listOrders')?.[keyOf(entity, mode)]

/**
 * Spreads the stored entries in first, since the new object takes the place of the whole record.
 */
export const keepOrder = (entity: string, mode: ListMode, order: Order) =>
  storage.set('listOrders', { ...storage.get('listOrders'), [keyOf(entity, mode)]: order })
