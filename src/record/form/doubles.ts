/*
 * Asks the server whether a draft repeats stored records, and lets the user decide when it does.
 * The check runs on the new values, then for a stored record on its former ones, and only doubles
 * that are new reach the sheet. The answer stops the save, lets it go on, or turns the draft to
 * the record that was picked.
 */
import { adoptRecord } from './adoptRecord.ts'
import type { OpenForm } from './openForm.ts'
import type { SaveCheck } from './saveForm.ts'
import { isLost, type ResponseData } from '@/core/request/types.ts'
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

export const isNoDouble = (of: 'values' | 'changes'): SaveCheck => async (draft, form) => {
  const { page, entity, family } = form
  const { id, idField, [of]: values } = draft
  // For a stored record its id goes along as `recordId`, and under its id field too if the family
  // has `sendsId`.
  const check = (record: Record<string, string>) => whileLoadingAt(page, '正在提交', () =>
    checkRepeat(entity, { ...record, ...id && { ...family.form.sendsId && { [idField]: id }, recordId: id } }))
  function stop({ msg }: ResponseData) {
    void noticeAt(page, msg || '没有查到是否重复，请重试')
    return false
  }

  const found = await check(values)
  if (!found.success) return stop(found)
  if (!found.data.isRepeat) return true
  // Doubles that a stored record had before are no matter of its change.
  const before = id ? await check(asStored(form, draft.values)) : undefined
  // Only a lost answer stops here. After a refusal `known` stays undefined, and all doubles are
  // shown.
  if (before && isLost(before)) return stop(before)
  const known = before?.success && before.data.isRepeat ? doublesIn(before.data) : undefined
  // If the record repeated A before and repeats A and B now, only B is left.
  const doubles = doublesIn(found.data, !id).filter(double => !known?.some(each => each.id === double.id))
  // Set before the next way out, so a draft with none but old doubles is forced as well.
  draft.isForced = true
  if (known && !doubles.length) return true

  const answer = await askAt(page, () =>
    askPart<Double | 'anyway'>(() => import('./DoublesSheet.vue'), { doubles, canSave: !!found.data.save }), '发现重复数据，没有保存')
  if (answer === null) return false
  if (answer !== 'anyway') Object.assign(draft, { id: answer.id, idField: answer.idField })
  // While the user answered, colleagues may have changed the record.
  return !!await adoptRecord(form)
}

/**
 * Puts what was last sent in place of each value; a field without a control keeps the draft's
 * value.
 */
const asStored = ({ control }: OpenForm, values: Record<string, string>) =>
  Object.fromEntries(Object.entries(values).map(([field, value]) => [field, control({ field })?.sentBefore ?? value]))

const doublesIn = ({ repeatData: { title, data } = { title: {}, data: [] }, cover = false }: RepeatCheck, isNew = false): Double[] =>
  data.filter(({ rrb: { fields } }) => fields.length).map(({ rrb: { fields } }) => {
    // The id is the first of all fields, so it is read from `fields`, not from those that the
    // title lets through.
    const shown = fields.filter(({ fieldName }) => fieldName in title)
    return {
      id: fields[0]!.value,
      idField: fields[0]!.fieldName,
      fields: shown.map(({ fieldLabel, label, value }) => ({ label: fieldLabel, value: label || value })),
      covers: cover && isNew,
      isPooled: shown.some(({ fieldName, label, value }) => fieldName === 'owningHighSea' && !!(label || value)),
    }
  })
