import { defineStore } from 'pinia'
import { ref } from 'vue'
import { onSessionReset, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import type { DashboardModule } from '@/utils/tools/dashboard.ts'

/** A user's cards per board; the home board stands under "index", false while it has none. */
export type BoardModules = Record<string, DashboardModule[] | false>

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Each user's own arrangement of the dashboard. */
    module_list: Record<string, BoardModules>
    money_default: boolean
  }
}

/** The cards that a user chose for the dashboard's boards. */
export const useIndexEdit = defineStore('index/edit', () => {
  /** The board that is shown. */
  const state_type = ref('index')
  const module_list = ref<DashboardModule[]>([])
  onSessionReset(() => {
    state_type.value = 'index'
    module_list.value = []
  })

  const storedBoards = () => storage.get('module_list')?.[signedInUser()?.userId ?? '']

  function storeBoards(boards: BoardModules) {
    storage.set('module_list', { ...storage.get('module_list'), [signedInUser()!.userId]: boards })
  }

  /** Takes a board's cards, or with "init" a whole arrangement from the server. */
  function setModuleList({ type, data }: { type: string; data: DashboardModule[] | BoardModules }) {
    if (!signedInUser()) return
    if (type === 'init') return takeArrangement(Array.isArray(data) ? { index: data } : data)
    module_list.value = data as DashboardModule[]
    storeBoards({ index: false, ...storedBoards(), [type]: module_list.value })
  }

  function takeArrangement(boards: BoardModules) {
    if (boards.index) module_list.value = boards[state_type.value] || []
    storeBoards({ ...boards, index: boards.index || false })
  }

  /** Shows the stored cards as they are. */
  function MONEY_DEFAULT() {
    storage.set('money_default', true)
    module_list.value = storedBoards()?.[state_type.value] || []
  }

  return { state_type, module_list, setModuleList, MONEY_DEFAULT }
})
