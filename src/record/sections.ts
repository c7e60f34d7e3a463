import type { FormControl } from '@/fields/control.ts'

/** A section of a record page or a form. */
export interface FormSection {
  id: string
  title: string
  isOpen: boolean
  controls: FormControl[]
}
