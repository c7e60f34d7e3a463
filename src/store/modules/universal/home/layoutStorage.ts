import { signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import type { ColumnSort } from '@/record/listQuery.ts'
import type { CardLayoutArea, ColumnRecord } from '@/services/universal/lists.ts'

/** "from" are cards, "card" is the table. */
export type LayoutMode = 'from' | 'card'

interface Kept {
  fromLayout: { from: CardLayoutArea[]; card: ColumnRecord[] }
  column: { from: ColumnSort; card: ColumnSort }
}

type Slot = keyof Kept

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Layouts of lists by user, entity and mode; a sign-in asks for them anew. */
    fromLayout: Record<string, Kept['fromLayout'][LayoutMode]>
    /** The columns that lists are sorted by. */
    column: Record<string, ColumnSort>
  }
}

const keyOf = (entity: string, mode: LayoutMode) => `${signedInUser()?.userId} ${entity} ${mode}`

const readAll = (slot: Slot): Record<string, unknown> => storage.get(slot) ?? {}
const writeAll = (slot: Slot, values: Record<string, unknown>) => storage.set(slot, values as never)

/** Layouts and sort columns that each user keeps for each entity. */
export const layoutStorage = {
  keep<S extends Slot, M extends LayoutMode>(entity: string, mode: M, slot: S, value: Kept[S][M]) {
    writeAll(slot, { ...readAll(slot), [keyOf(entity, mode)]: value })
  },
  read<S extends Slot, M extends LayoutMode>(entity: string, mode: M, slot: S) {
    return readAll(slot)[keyOf(entity, mode)] as Kept[S][M] | undefined
  },
}

export const layoutMode = (formType: number): LayoutMode => formType === 2 ? 'card' : 'from'
