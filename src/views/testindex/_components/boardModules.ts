import type { Page } from '@/platform/index.ts'
import { useIndexEdit } from '@/store/modules/index/edit/index.ts'
import { deepClone } from '@/utils/deepClone.ts'
import type { DashboardModule } from '@/utils/tools/dashboard.ts'

/** A page on which the user arranges a board holds its cards here, until they are saved. */
export interface BoardFields { modules: DashboardModule[] }

/** Starts with the cards that the board has now. */
export function startArranging({ fields }: Page<BoardFields>, board: string) {
  fields.modules ??= deepClone(useIndexEdit().modulesOf(board))
}
