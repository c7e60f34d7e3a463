import type { LayoutArea } from '@/services/universal/entities.ts'

/** A phone has room for two in a row. */
export const cellsOf = ({ rows }: LayoutArea) => rows.flatMap(({ cells }) => cells.slice(0, 2))
