import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { onSessionReset, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { type DashboardModule, shapeModule } from '@/utils/tools/dashboard.ts'

/** A user's cards per board; the home board stands under "index", false while it has none. */
export type BoardModules = Record<string, DashboardModule[] | false>

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Each user's own arrangement of the dashboard. */
    module_list: Record<string, BoardModules>
  }
}

/** The cards that a user chose for the dashboard's boards. */
export const useIndexEdit = defineStore('index/edit', () => {
  /** What the phone keeps counts until somebody arranges anew. */
  const arranged = shallowRef<BoardModules>()
  onSessionReset(() => { arranged.value = undefined })

  const boards = (): BoardModules => arranged.value ?? storage.get('module_list')?.[signedInUser()?.userId ?? ''] ?? {}

  /** Users of the bookkeeping edition start with their income and expense. */
  function modulesOf(board: string): DashboardModule[] {
    const isBookkeeping = board === 'index' && signedInUser()?.versionSystem === 'LST'
    return boards()[board] || (isBookkeeping ? [shapeModule({ cid: 'incomeDetails', name: '收支详情' })] : [])
  }

  /** Takes a board's cards, or with "init" a whole arrangement from the server. */
  function setModuleList({ type, data }: { type: string; data: DashboardModule[] | BoardModules }) {
    const user = signedInUser()
    if (!user) return
    const changed = type !== 'init' ? { ...boards(), [type]: data as DashboardModule[] } : Array.isArray(data) ? { index: data } : data
    const next: BoardModules = { index: false, ...changed }
    // Cards that stay as they are are not drawn again.
    if (JSON.stringify(next) === JSON.stringify(boards())) return
    arranged.value = next
    storage.set('module_list', { ...storage.get('module_list'), [user.userId]: next })
  }

  return { modulesOf, setModuleList }
})
