import type { SaveCheck } from './saveForm.ts'
import { askAt, noticeAt, whileLoadingAt } from '@/form/atPage.ts'
import { askPart } from '@/platform/index.ts'
import { checkRepeat, type RepeatCheck } from '@/services/universal/records.ts'

export interface Double {
  id: string
  idField: string
  fields: { label: string; value: string }[]
  covers: boolean
  isPooled: boolean
}

export const isNoDouble = (of: 'values' | 'changes'): SaveCheck => async (draft, { page, entity, family }) => {
  const { id, idField, [of]: values } = draft
  const record = { ...values, ...id && { ...family.form.sendsId && { [idField]: id }, recordId: id } }
  const { success, data, msg } = await whileLoadingAt(page, '正在提交', () => checkRepeat(entity, record))
  if (!success || !data) {
    void noticeAt(page, msg || '没有查到是否重复，请重试')
    return false
  }
  if (data.isRepeat === false) return true
  const answer = await askAt(page, () =>
    askPart<Double | 'anyway'>(() => import('./DoublesSheet.vue'), { doubles: doublesIn(data), canSave: !!data.save }), '发现重复数据，没有保存')
  if (answer === null) return false
  if (answer !== 'anyway') Object.assign(draft, { id: answer.id, idField: answer.idField })
  draft.isForced = true
  return true
}

const doublesIn = ({ repeatData: { title, data } = { title: {}, data: [] }, cover = false }: RepeatCheck): Double[] =>
  data.filter(({ rrb: { fields } }) => fields.length).map(({ rrb: { fields } }) => {
    const shown = fields.filter(({ fieldName }) => fieldName in title)
    return {
      id: fields[0]!.value,
      idField: fields[0]!.fieldName,
      fields: shown.map(({ fieldLabel, label, value }) => ({ label: fieldLabel, value: label || value })),
      covers: cover,
      isPooled: shown.some(({ fieldName, label, value }) => fieldName === 'owningHighSea' && !!(label || value)),
    }
  })
