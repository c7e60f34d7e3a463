import { lackingText } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { asReference, type FormControl, plainText } from '@/fields/control.ts'
import type { LayoutCell, PickListOption } from '@/services/universal/entities.ts'
import { getMultiSelectOptions } from '@/services/universal/records.ts'
import { batchUpdateRuleChangeField, type BatchUpdateField } from '@/services/universal/trade.ts'
import { readJson } from '@/utils/readJson.ts'

/** The server says what can be chosen for these, and may say how exact numbers are. */
const chosen = ['picklist', 'reference', 'referencelist', 'conferenceReference']
const described = [...chosen, 'percent', 'int', 'decimal', 'money']

/** An empty control for the new content of a field; null when the user was told why there is none. */
export async function contentControl(entity: string, { name, type }: BatchUpdateField): Promise<FormControl | null> {
  const control: FormControl = { name, type, entity, label: '修改内容', desc: '请填写', ...plainText() }
  if (type === 'multi') {
    const { success, data, msg } = await getMultiSelectOptions({ entity, fields: name })
    if (!success) return tell(msg)
    return { ...control, g_multiOptions: data.flatMap(({ values }) => values.map(({ label }) => label)) }
  }
  // The server reads a period out of its name.
  if (type === 'accountingPeriod') return { ...control, type: 'text' }
  if (!described.includes(type)) return control
  const { success, data, msg } = await batchUpdateRuleChangeField({ entity, field: name, type })
  if (!success) return tell(msg)
  const cell = readJson<LayoutCell & { options?: PickListOption[] }>(data?.replace(/&(?:quot|guot);/g, '"'))
  if (!cell && chosen.includes(type)) return tell(lackingText)
  return asReference({ ...cell, ...control, g_pickListOptions: cell?.options ?? [] })
}
