import { ref } from 'vue'
import { isFilledIn, isList, partsOf, patternMistake } from './items.ts'
import type { HeldForm } from './openSharedForm.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { isVisit } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, typeOf } from '@/fields/fieldType.ts'
import { isChanged, isSent } from '@/form/controls.ts'
import { findSaved, type SentRecord } from '@/form/findSaved.ts'
import { isBlank } from '@/form/lines.ts'
import { isOnline, messengerApp } from '@/platform/index.ts'
import { sentInLine, valuesOf } from '@/record/form/sentValues.ts'
import { lineId } from '@/record/page/storedLines.ts'
import {
  req_addWithDetail, req_GetEntityData, req_getOperateLog, req_SubmitAdd, req_SubmitPay, req_SubmitUpdate, req_updateWithDetail,
} from '@/services/shareForm.ts'
import type { SavedRecord } from '@/services/types.ts'
import { useBusy } from '@/utils/busy.ts'
import { recordChanged } from '@/utils/changes.ts'

const isFilled = (control: FormControl) => !isEmpty(control)

/** Checks a shared form, sends it once, and takes the payment that belongs to it. */
export function submission(shared: HeldForm, beforeSubmit: (next: () => void) => void) {
  const { address, author, use, form, items, recordId, record, state, notice, layout } = shared
  /** What went out last, while nobody knows what became of it. */
  let unanswered: SentRecord | undefined
  const isSaved = ref(false)
  const isPaid = ref(false)

  const payButton = () => items.value.flatMap(item => [item, ...partsOf(item)]).find(({ __config__ }) => __config__.button_type === 'pay')

  const stored = (name = '') => record.value?.entityMessage.find(({ fieldName }) => fieldName === name)?.fieldValue

  /** The record said so when it opened. */
  function wasPaid(): boolean {
    const { __updateModel__: field, __updateValue__: value } = payButton() ?? {}
    return !!value && stored(field) === value
  }

  /** What is to be paid; nothing where that was done, or where there is no such button. */
  function amountDue(): string | undefined {
    const button = payButton()
    if (!button || wasPaid()) return undefined
    const amount = stored(button.__vModel__) || button.__field__
    return Number(amount) === 0 ? undefined : amount
  }

  function mistakeOf(control: FormControl): string | undefined {
    const item = items.value.flatMap(each => isList(each) ? [] : [each, ...partsOf(each)]).find(({ __vModel__ }) => __vModel__ === control.name)
    if (control.hidden || control.access === 'locked') return undefined
    const isMissing = isEmpty(control) || control.type === 'decimal' && Number(sentText(control)) === 0
    if (isMissing) return control.req ? `请填写或选择${control.label}` : undefined
    return typeOf(control).mistake?.(control) ?? (item && patternMistake(item, sentText(control)))
  }

  /** Fields of lines may also stand outside of them, to be read. */
  const ownControls = () => form.controls().filter(({ entity }) => !entity || entity === address.entity)

  const typedLines = () => form.groups.flatMap(({ isFixed, list }) => isFixed ? [] : list.filter(line => !isBlank(line)))

  /** Whether all is as it has to be; otherwise the reader knows what is wrong. */
  function check(): boolean {
    const controls = [form.controls(), ...typedLines().map(line => line.controls)].flat()
    for (const control of controls) control.mistake = mistakeOf(control)
    const mistake = controls.find(control => control.mistake)?.mistake
    return !mistake || !!tell(mistake)
  }

  /** All that the form holds, for scripts. */
  const extract = () => check() ? {
    data_obj: valuesOf(ownControls().filter(isFilled)),
    mx_data: form.groups.flatMap(({ list }) => list).map(({ id, controls }) => ({ ...valuesOf(controls.filter(isFilled)), ...id && { id } })),
  } : undefined

  /** Whoever corrects something may also empty it; what they left alone stays as it is stored by now. */
  const draftOf = (isNew: boolean) => ({
    entityData: valuesOf(ownControls().filter(control => isSent(control) && (isNew ? isFilled(control) : isChanged(control)))),
    detailData: typedLines().filter(({ id, controls }) => !id || controls.some(isChanged)).map(({ id, controls }) =>
      ({ id: id || undefined, ...Object.fromEntries(controls.filter(isSent).flatMap(sentInLine)) })),
  })

  function send(document: ReturnType<typeof draftOf>): Promise<ResponseData<SavedRecord>> {
    const [{ entity }, record_id, { entityData: data }] = [address, recordId.value, document]
    if (document.detailData.length) return record_id ? req_updateWithDetail(document, entity, record_id, author) : req_addWithDetail(document, entity, author)
    return record_id ? req_SubmitUpdate({ data, entity, record_id, ...author }) : req_SubmitAdd({ data, entity, ...author })
  }

  /** The record that came of an attempt without an answer; empty when none did, null when nobody can say now. */
  async function findEntry(sent: SentRecord): Promise<string | null> {
    const { entity, entityId } = address
    if (!isVisit()) return findSaved(entity, sent)
    const { success, data, reason, msg } = await req_getOperateLog({ ...author, entityId })
    if (reason === 'refused' && address.operationType === '1') {
      notice.value = msg
      state.value = 'closed'
      return null
    }
    return success ? data.find(({ openId }) => openId === author.openId)?.entityId ?? '' : tell(msg)
  }

  /** New lines that arrived with the last attempt are changed, not added again. */
  async function recogniseLines(lines: { id?: string }[]): Promise<boolean> {
    if (lines.every(({ id }) => id)) return true
    const { success, data, msg } = await req_GetEntityData(address.entity, recordId.value, author)
    if (!success) return !!tell(msg)
    const known = form.groups.flatMap(({ list }) => list.map(({ id }) => id))
    const arrived = (data.detail?.detailMessages ?? []).map(lineId).filter(id => !known.includes(id))
    for (const line of lines) line.id ||= arrived.shift()
    return true
  }

  async function save(): Promise<boolean> {
    await form.settle()
    if (!check()) return false
    if (unanswered && !recordId.value) {
      const found = await findEntry(unanswered)
      if (found === null) return false
      recordId.value = found
    }
    const how = recordId.value ? 'updated' : 'created'
    const draft = draftOf(how === 'created')
    if (unanswered && recordId.value && !await recogniseLines(draft.detailData)) return false
    const wasOnline = isOnline()
    const sent = { values: draft.entityData, at: Date.now() }
    const { success, data, reason, msg } = await send(draft)
    if (wasOnline) unanswered = success || reason === 'refused' ? undefined : sent
    if (!success) return !!tell(msg)
    recordId.value ||= data.record_id || await findEntry(sent) || ''
    recordChanged({ entity: address.entity, id: recordId.value || undefined, how })
    return true
  }

  async function payFor({ moneyTotal, body }: { moneyTotal: string; body: string }): Promise<boolean> {
    const app = messengerApp()
    if (!app) return !!tell('请在微信中打开后支付')
    const order = await req_SubmitPay({ moneyTotal, body })
    if (!order.success) return !!tell(order.msg)
    return await app.pay(order.data) || !!tell('支付没有完成')
  }

  /** The money comes after the record, so that none is without; a second try neither saves nor pays again. */
  async function pay(moneyTotal: string): Promise<boolean> {
    isPaid.value ||= await payFor({ moneyTotal, body: `${layout.value.entityName ?? ''}支付` })
    if (!isPaid.value) return false
    const { __updateModel__: field, __updateValue__: value } = payButton()!
    if (!field) return true
    const { success, reason } = await req_SubmitUpdate({ data: { [field]: value }, entity: address.entity, record_id: recordId.value, ...author })
    // Who may not write that leaves it to the server, which hears of the money as well.
    return success || reason === 'refused' || !!tell('已支付，请点击“完成”')
  }

  const { isBusy, run: finish } = useBusy(async () => {
    const amount = amountDue()
    if (isFilledIn(use) && !isSaved.value) isSaved.value = await save()
    if (isFilledIn(use) && !isSaved.value || amount && !await pay(amount)) return
    notice.value = amount ? '支付成功' : '提交成功'
    state.value = 'sent'
  })

  return {
    isBusy,
    isSaved,
    isPaid,
    wasPaid,
    amountDue,
    check,
    extract,
    payFor,
    /** Settles once it is known what became of it. */
    submit: () => isFilledIn(use) && !isSaved.value ? new Promise<void>(settle => { beforeSubmit(() => settle(finish())) }) : finish(),
  }
}
