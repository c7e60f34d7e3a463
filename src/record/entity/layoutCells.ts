import type { LayoutArea } from '@/services/universal/entities.ts'

/** A row has room for two. */
export const cellsOf = ({ rows }: LayoutArea) => rows.flatMap(({ cells }) => cells.slice(0, 2))
