import type { FormControl } from '@/fields/control.ts'
import type { LayoutArea } from '@/services/universal/entities.ts'

/** A section of a record page or a form. */
export interface FormSection {
  id: string
  title: string
  isOpen: boolean
  controls: FormControl[]
}

/** A row has room for two. */
export const cellsOf = ({ rows }: LayoutArea) => rows.flatMap(({ cells }) => cells.slice(0, 2))
