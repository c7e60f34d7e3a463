import { logError } from '@/core/errorLog.ts'
import type { LayoutArea, LayoutCell } from '@/services/universal/entities.ts'

/** A row has room for two. */
export const cellsOf = ({ rows }: LayoutArea) => rows.flatMap(({ cells }) => cells.slice(0, 2))

/** What nobody can make anything of is missing by itself, and the page shows the other fields. */
export const eachCell = <Made>(cells: readonly LayoutCell[], make: (cell: LayoutCell) => Made): Made[] => cells.flatMap(cell => {
  try {
    return [make(cell)]
  } catch (error) {
    logError(error, cell.name)
    return []
  }
})
