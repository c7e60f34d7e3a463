import type { FilterKind } from './filters.ts'

/** What is particular to a type of field. The folder has the server's name of the type. */
export interface FieldType {
  /** How a value of a list reads; without any of these three, as it is. */
  read?(value: string): string
  tags?(value: string): string[]
  /** Addresses. */
  pictures?(value: string): string[]
  /** How lists are narrowed by such fields; without it, they are not. */
  filter?: FilterKind
}

const folders = import.meta.glob<FieldType>('./*/index.ts', { eager: true, import: 'default' })

/** A type without a folder is plain text. */
export const fieldType = (name: string | undefined): FieldType => folders[`./${name}/index.ts`] ?? {}
