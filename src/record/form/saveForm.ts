import { recordChanged } from '../changes.ts'
import type { OpenForm } from '../family.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { tell } from '@/core/tell.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, typeOf } from '@/fields/fieldType.ts'
import { whileLoading } from '@/platform/index.ts'
import { req_add, req_universalEntityUpdate, User } from '@/services/universal/records.ts'

/** Saves what the form holds. The id of the record, or null once the user knows why there is none. */
export async function saveForm(form: OpenForm): Promise<string | null> {
  const controls = form.sections.flatMap(section => section.controls)
  for (const control of controls) control.mistake = mistakeIn(control)
  const mistake = controls.find(control => control.mistake)?.mistake
  if (mistake) return tell(mistake)

  const isNew = form.purpose !== 'edit'
  const sent = controls.filter(control => isSaved(control) && (isNew || isChanged(control)))
  const values = Object.fromEntries(sent.map(control => [control.name, sentText(control)]))
  const { success, data, msg } = await whileLoading('正在提交', () => send(form, values))
  if (!success) {
    void communalModalBox({ title: isNew ? '创建数据失败' : '更新数据失败', content: msg, showCancel: false })
    return null
  }
  recordChanged({ entity: form.entity, id: data.record_id, how: isNew ? 'created' : 'updated' })
  return data.record_id
}

function send({ entity, purpose, id }: OpenForm, values: Record<string, string>) {
  if (entity === 'User') return User(purpose === 'edit' ? { ...values, userId: id } : values)
  return purpose === 'edit' ? req_universalEntityUpdate(entity, id, values) : req_add(entity, values)
}

export const isChanged = (control: FormControl) => sentText(control) !== control.sentBefore

/** What a rule locked is saved all the same, and so is a position that the phone filled in. */
const isSaved = ({ g_denyEdit, verify_denyEdit, autoLocation }: FormControl) => !g_denyEdit || verify_denyEdit || autoLocation

function mistakeIn(control: FormControl): string | undefined {
  if (control.hidden || !isSaved(control)) return undefined
  const isMissing = control.req && !control.g_denyEdit && isEmpty(control)
  return typeOf(control).mistake?.(control) ?? (isMissing ? `“${control.label}”不能为空` : undefined)
}
