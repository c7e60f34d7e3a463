import type { Branch, FieldValue, FormControl } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import reference from '../reference/index.ts'
import { tell } from '@/core/tell.ts'
import { askPart } from '@/platform/index.ts'
import { root, subarea, subjectData } from '@/services/universal/records.ts'

/** Between the names of a branch and of what it lies in. Anything else is known by its own name. */
const separators: Partial<Record<string, string>> = { Area: '.', Subject: '>' }

/** References to what lies in trees. */
export default {
  ...reference,
  async choose(control): Promise<FieldValue | null> {
    const { to = '' } = control
    const way = await askWay(control)
    const separator = separators[to]
    return way && {
      g_value: separator ? way.map(({ name }) => name).join(separator) : way.at(-1)?.name ?? '',
      g_fieldValue: way.at(-1)?.id ?? '',
      topId: to === 'Subject' && way[0]?.id || '',
    }
  },
} satisfies FieldType

/** What the user chooses, and all that lies above it, the uppermost first. */
export function askWay(control: FormControl): Promise<Branch[] | null> {
  const { label: title, to, selectionFinalLevel: toEnd, branches } = control
  const load = branches ?? (to === 'Area' ? areasIn : (id: string) => subjectsIn(control, id))
  return askPart(() => import('@/components/pickers/LevelSheet.vue'), { title, load, toEnd })
}

async function subjectsIn({ subjectType = '' }: FormControl, parent: string): Promise<Branch[] | null> {
  const { success, data, msg } = await subjectData(subjectType, parent)
  // Where a branch ends, some servers answer without a list.
  return success ? (data ?? []).map(({ subject_id, subject_name }) => ({ id: subject_id, name: subject_name })) : tell(msg)
}

/** The country itself is not offered. */
async function areasIn(parent: string): Promise<Branch[] | null> {
  if (!parent) {
    const { success, data, msg } = await root()
    if (!success) return tell(msg)
    return data[0] ? areasIn(data[0].area_id) : []
  }
  const { success, data, msg } = await subarea(parent)
  return success ? (data ?? []).map(({ area_id, area_name }) => ({ id: area_id, name: area_name })) : tell(msg)
}
