import type { CardLayoutArea, ColumnRecord, ColumnSort } from '@/core/records.ts'
import { signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'

/** "from" are cards, "card" is the table. */
export type LayoutMode = 'from' | 'card'

interface Kept {
  from: { fromLayout: CardLayoutArea[]; column: ColumnSort }
  card: { fromLayout: ColumnRecord[]; column: ColumnSort }
}

declare module '@/core/storage.ts' {
  interface StoredValues {
    [key: `list.${string}`]: unknown
  }
}

const keyOf = (entity: string, mode: LayoutMode, slot: string) =>
  `list.${signedInUser()?.userId}.${entity}.${mode}.${slot}` as const

/** Layouts and sort columns that each user keeps for each entity. */
export const layoutStorage = {
  keep<M extends LayoutMode, S extends keyof Kept[M] & string>(entity: string, mode: M, slot: S, value: Kept[M][S]) {
    storage.set(keyOf(entity, mode, slot), value)
  },
  read<M extends LayoutMode, S extends keyof Kept[M] & string>(entity: string, mode: M, slot: S) {
    return storage.get(keyOf(entity, mode, slot)) as Kept[M][S] | undefined
  },
  forget(entity: string, mode: LayoutMode, slot: 'fromLayout' | 'column') {
    storage.remove(keyOf(entity, mode, slot))
  },
}

export const layoutMode = (formType: number): LayoutMode => formType === 2 ? 'card' : 'from'
