import { catchUp } from './catchUp.ts'
import { lineIdsOf } from '../page/storedLines.ts'
import { allSent, lostRecord, newLines, settleLost } from './lostSave.ts'
import type { OpenForm } from './openForm.ts'
import { sentControls, sentInLine, valuesOf } from './sentValues.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { tell } from '@/core/tell.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty } from '@/fields/fieldType.ts'
import { isChanged } from '@/form/controls.ts'
import { findMistakes } from '@/form/mistakes.ts'
import { isOnline, whileLoading } from '@/platform/index.ts'
import { req_add, req_addWithDetail, req_universalEntityUpdate, req_updateWithDetail } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

export interface SavedForm {
  id: string
  how: 'created' | 'updated'
}

/** False ends the save, and the user knows why. */
export type SaveCheck = (draft: Draft, form: OpenForm) => Promise<boolean>

/** What is about to be sent. */
export interface Draft {
  /** The record that changes; empty for a new one. The user may choose one that is alike, which the form then overwrites. */
  id: string
  /** The field that holds it. */
  idField: string
  /** All that the form holds, also what did not change. */
  values: Record<string, string>
  /** What is new in it: for a new record, all of these. */
  changes: Record<string, string>
  /** The user saw which records are alike, and saves all the same. */
  isForced?: boolean
}

/** Saves what the form holds; null once the user knows why it was not saved. */
export async function saveForm(form: OpenForm, checks: readonly SaveCheck[]): Promise<SavedForm | null> {
  const { entity, family, step, purpose } = form
  const { demands } = step ? family.step : family.form
  const [mistake] = findMistakes(form, demands === 'all' || demands === 'new' && purpose !== 'edit')
  if (mistake) return tell(mistake)
  const settled = form.unanswered && await settleLost(form, form.unanswered)
  if (settled !== undefined) return settled
  const before = await catchUp(form)
  if (!before) return null
  form.unanswered = undefined

  const saved = sentControls(form, form.controls(), false)
  const [id, values] = [form.storedId, valuesOf(saved)]
  const draft: Draft = { id, idField: form.idField, values, changes: id ? valuesOf(saved.filter(isChanged)) : values }
  for (const check of checks) if (!await check(draft, form)) return null

  const isOther = draft.id !== form.storedId
  const known = isOther && form.lines.entity ? await lineIdsOf(entity, draft.id) : before
  if (!known) return null

  const how = draft.id && (purpose === 'edit' || isOther || form.overwrites) ? 'updated' : 'created'
  const other = isOther ? { storedId: draft.id, idField: draft.idField } : undefined
  const sent = { values: draft.values, lines: newLines(form, isOther), before: known, other, content: allSent(form), at: Date.now() }
  const wasOnline = isOnline()
  const { success, data, reason, msg } = await whileLoading('正在提交', () => send(form, draft))
  if (!success) {
    if (wasOnline && reason !== 'refused') form.unanswered = sent
    void communalModalBox(form.unanswered && reason !== 'http' ? unsure : { title: draft.id || step ? '更新数据失败' : '创建数据失败', content: msg, showCancel: false })
    return null
  }
  const savedId = data.record_id || draft.id || (step ? '' : await lostRecord(entity, sent) ?? '')
  recordChanged({ entity, id: savedId || undefined, how })
  return { id: savedId, how }
}

/** What the user reads when nobody knows whether a new record is stored. */
export const unsure = { title: '不确定是否已保存', content: '没有收到服务器的答复。再次保存时会先核对，不会重复保存。', showCancel: false }

function send(form: OpenForm, { id, idField, values, changes, isForced }: Draft) {
  const { entity, family, lines, step } = form
  const isOther = id !== form.storedId
  const lineValues = (controls: readonly FormControl[]) => Object.fromEntries(sentControls(form, controls, true).flatMap(sentInLine))
  // What a step only shows is stored already.
  const detailData = lines.list.filter(line => family.hasLines || !line.id)
    .map(line => ({ ...lineValues(line.controls), ...id && { id: isOther ? '' : line.id } }))
  if (step) return step.send(changes, detailData)

  // Another record keeps what the user did not fill in here.
  const filled = () => valuesOf(sentControls(form, form.controls(), false).filter(control => isChanged(control) && !isEmpty(control)))
  const record = {
    ...isOther ? filled() : lines.entity && family.form.sendsAll ? values : changes,
    ...id && family.form.sendsId && { [idField]: id },
  }
  if (lines.entity) {
    const document = { entityData: record, detailData }
    return id ? req_updateWithDetail(entity, id, document) : req_addWithDetail(entity, document)
  }
  if (family.form.store) return family.form.store(record, id)
  return id ? req_universalEntityUpdate(entity, id, record, isForced) : req_add(entity, record, isForced)
}
