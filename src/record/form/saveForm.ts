import { recordChanged } from '../changes.ts'
import type { OpenForm, SavedForm } from '../family.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { tell } from '@/core/tell.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, typeOf } from '@/fields/fieldType.ts'
import { whileLoading } from '@/platform/index.ts'
import {
  req_add, req_addWithDetail, req_universalEntityUpdate, req_updateWithDetail, User,
} from '@/services/universal/records.ts'

/** Saves what the form holds; null once the user knows why it was not saved. */
export async function saveForm(form: OpenForm): Promise<SavedForm | null> {
  const mistake = findMistake([form.controls(), ...form.lines.list.map(({ controls }) => controls)].flat())
  if (mistake) return tell(mistake)

  const how = form.purpose === 'edit' ? 'updated' : 'created'
  const { success, data, msg } = await whileLoading('正在提交', () => send(form))
  if (!success) {
    void communalModalBox({ title: how === 'created' ? '创建数据失败' : '更新数据失败', content: msg, showCancel: false })
    return null
  }
  recordChanged({ entity: form.entity, id: data.record_id, how })
  return { id: data.record_id, how }
}

function send(form: OpenForm) {
  const { entity, purpose, id, lines } = form
  const isUpdate = purpose === 'edit'
  const saved = form.controls().filter(isSaved)
  if (lines.entity) {
    const detailData = lines.list.map(line => ({ ...lineValues(line.controls), ...(isUpdate && { id: line.id }) }))
    const document = { entityData: valuesOf(saved), detailData }
    return isUpdate ? req_updateWithDetail(entity, id, document) : req_addWithDetail(entity, document)
  }
  const values = valuesOf(isUpdate ? saved.filter(isChanged) : saved)
  if (entity === 'User') return User(isUpdate ? { ...values, userId: id } : values)
  return isUpdate ? req_universalEntityUpdate(entity, id, values) : req_add(entity, values)
}

const valuesOf = (controls: readonly FormControl[]) =>
  Object.fromEntries(controls.map(control => [control.name, sentText(control)]))

/** The values of lines travel percent-encoded. */
const lineValues = (controls: readonly FormControl[]) =>
  Object.fromEntries(controls.filter(isSaved).map(control => [control.name, encodeURI(sentText(control, true))]))

export const isChanged = (control: FormControl) => sentText(control) !== control.sentBefore

/** What a rule locked is saved all the same, and so is a position that the phone filled in. */
const isSaved = ({ g_denyEdit, verify_denyEdit, autoLocation }: FormControl) => !g_denyEdit || verify_denyEdit || autoLocation

/** Marks whatever cannot be saved, and returns what is wrong with the first. */
function findMistake(controls: readonly FormControl[]): string | undefined {
  for (const control of controls) control.mistake = mistakeIn(control)
  return controls.find(({ mistake }) => mistake)?.mistake
}

function mistakeIn(control: FormControl): string | undefined {
  if (control.hidden || !isSaved(control)) return undefined
  const isMissing = control.req && !control.g_denyEdit && isEmpty(control)
  return typeOf(control).mistake?.(control) ?? (isMissing ? `“${control.label}”不能为空` : undefined)
}
