import type { MoneyKind } from './kinds.ts'
import type { PicklistKey } from '../../login/picklists.ts'
import { storage } from '@/core/storage.ts'
import type { FieldFile, FormControl } from '@/fields/control.ts'
import { mergeField } from '@/fields/fieldType.ts'
import { addPictures } from '@/fields/uploads.ts'
import { createControl } from '@/form/controls.ts'
import { toast } from '@/platform/index.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { today, weekdayOf } from '@/utils/periods.ts'

export const pictureField = 'c__tupian'
export const mostPictures = 6

/** Further pictures, already on their way to the store, as far as there is room for them. */
export async function addVouchers(present: readonly FieldFile[] = []) {
  const added = await addPictures()
  if (present.length + added.length > mostPictures) toast(`最多 ${mostPictures} 张`)
  return added.slice(0, mostPictures - present.length)
}

export const optionsOf = (key?: PicklistKey) => (key && storage.get(key) || []).map(({ label, value }) => ({ lable: label, value }))

/** The controls of a kind in the order in which they are asked, empty or with what the record has. */
export function moneyControls(kind: MoneyKind, stored: readonly EntityField[] = []): FormControl[] {
  const control = (name: string, label: string, type: string, more: Partial<FormControl> = {}) => {
    const blank: FormControl = { entity: kind.entity, name, label, type, g_value: type === 'picture' ? [] : '', g_fieldValue: '', ...more }
    const field = stored.find(({ fieldName }) => fieldName === name)
    return createControl(field ? mergeField(blank, field) : blank)
  }
  const readOnly = (name: string, label: string, type: string) => control(name, label, type, { access: 'locked' })
  const [reason, ...others] = kind.fields.map(({ choices, since: _since, name, label, type, ...more }) =>
    control(name, label, type, { ...more, desc: '请选择', g_pickListOptions: optionsOf(choices) }))
  const hasOwner = stored.some(({ fieldName, fieldValue }) => fieldName === 'owningUser' && fieldValue)
  return [
    control(kind.amount, '金额', 'money', { desc: '0.00' }),
    control(pictureField, `${kind.title}凭证`, 'picture'),
    ...reason ? [reason] : [],
    // Where money goes stands above where it comes from.
    ...Object.entries(kind.accounts).reverse().map(([name, label]) => control(name, label, 'picklist')),
    ...kind.balance ? [readOnly('balance', kind.balance, 'money')] : [],
    ...kind.type === 'pandian' ? [readOnly('difference', '盘点差额', 'money')] : [],
    control(kind.date, '时间', 'date', { length: 3 }),
    ...others,
    ...hasOwner ? [readOnly('owningUser', '所属用户', 'text')] : [],
    control(kind.note, '摘要', 'textarea', { desc: '填写摘要' }),
  ]
}

/** A day as the form names it; without one, today. */
export function dayText(day = ''): string {
  const [year = '', month, date] = (day || today.value).split('-')
  return `${!day || day === today.value ? '今天' : `${year}年`}${month}月${date}日 (${weekdayOf(day || today.value)})`
}
