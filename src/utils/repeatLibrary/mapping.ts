import type { FilterGroup } from '@/core/condition.ts'

/** Fills a further field (`mainField`), or restricts what a reference field offers (`associateField`). */
export interface CascadeItem {
  mainField?: string
  result?: { id?: string; name?: string }[]
  associateField?: string
  relationField?: string
  cascade?: Cascade | CascadeItem[]
}

export interface Cascade {
  value?: string
  cascade?: CascadeItem[]
}

export interface MappingEntry {
  destName: string
  destLabel?: string
  destValue?: string
  cascade?: Cascade | CascadeItem[]
}

export interface MappedField {
  fieldName: string
  label?: string
  fieldValue?: string
  value?: string
  mainField?: string
}

/** Adds an entry of a detail row to the row's fields, and its restrictions to the filters of the row's references. */
export function disposeMapDetailData(
  entry: MappingEntry, { value = '', cascade = [] }: Cascade,
  fields: Record<string, MappedField>, filters: Record<string, FilterGroup>,
) {
  const { destName, destLabel, destValue = '' } = entry
  for (const { mainField, result, associateField, relationField = '' } of cascade) {
    if (mainField) {
      const [first] = result ?? []
      fields[mainField] = {
        fieldName: mainField, mainField, value, ...first && { label: first.name ?? '', fieldValue: first.id ?? '' },
      }
    } else if (associateField) {
      const filter = { fieldName: relationField, operator: '=', value: destValue } as const
      filters[associateField] = { type: 'AND', filters: [filter], children: [] }
    }
  }
  fields[destName] = { fieldName: destName, label: destLabel || destValue, fieldValue: destValue }
}

/** The further entries that a chosen record's mapping implies. */
export const searchingLoop = (entries: readonly MappingEntry[]): MappingEntry[] =>
  entries.flatMap(entry => cascadeItems(entry.cascade)).flatMap(({ mainField, result }) => {
    const [first] = result ?? []
    return mainField && first ? [{ destName: mainField, destLabel: first.name, destValue: first.id }] : []
  })

function cascadeItems(cascade: Cascade | CascadeItem[] = []): CascadeItem[] {
  const items = Array.isArray(cascade) ? cascade : cascade.cascade ?? []
  return items.flatMap(item => [item, ...cascadeItems(item.cascade)])
}
