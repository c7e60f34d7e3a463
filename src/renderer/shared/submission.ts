import { ref } from 'vue'
import { isFilledIn, isList, partsOf, patternMistake } from './items.ts'
import type { HeldForm } from './openSharedForm.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { isVisit } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, typeOf } from '@/fields/fieldType.ts'
import { isChanged, isSent } from '@/form/controls.ts'
import { isBlank } from '@/form/lines.ts'
import { messengerApp } from '@/platform/index.ts'
import {
  req_addWithDetail, req_GetEntityData, req_getOperateLog, req_SubmitAdd, req_SubmitPay, req_SubmitUpdate, req_updateWithDetail,
} from '@/services/shareForm.ts'
import type { SavedRecord } from '@/services/types.ts'
import { useBusy } from '@/utils/busy.ts'
import { recordChanged } from '@/utils/changes.ts'

/** Checks a shared form, sends it once, and takes the payment that belongs to it. */
export function submission(shared: HeldForm, beforeSubmit: (next: () => void) => void) {
  const { address, author, use, form, items, recordId, record, state, notice, layout } = shared
  const { entity, formId, entityId } = address
  /** Nobody knows what became of the last attempt. */
  let isUnsure = false
  const isSaved = ref(false)

  const payButton = () => items.value.flatMap(item => [item, ...partsOf(item)]).find(({ __config__ }) => __config__.button_type === 'pay')

  /** What is to be paid; nothing where that was done, or where there is no such button. */
  function amountDue(): string | undefined {
    const button = payButton()
    const stored = (name = '') => record.value?.entityMessage.find(({ fieldName }) => fieldName === name)?.fieldValue
    if (!button || button.__updateValue__ && stored(button.__updateModel__) === button.__updateValue__) return undefined
    return stored(button.__vModel__) || button.__field__ || undefined
  }

  function mistakeOf(control: FormControl): string | undefined {
    const item = items.value.flatMap(each => isList(each) ? [] : [each, ...partsOf(each)]).find(({ __vModel__ }) => __vModel__ === control.name)
    if (control.hidden || control.access === 'locked') return undefined
    const isMissing = isEmpty(control) || control.type === 'decimal' && Number(sentText(control)) === 0
    if (isMissing) return control.req ? `请填写或选择${control.label}` : undefined
    return typeOf(control).mistake?.(control) ?? (item && patternMistake(item, sentText(control)))
  }

  /** What would be sent; undefined once the reader knows what is wrong. */
  function check() {
    const lines = form.groups.flatMap(({ isFixed, list }) => isFixed ? [] : list.filter(line => !isBlank(line)))
    const controls = [form.controls(), ...lines.map(line => line.controls)].flat()
    for (const control of controls) control.mistake = mistakeOf(control)
    const mistake = controls.find(control => control.mistake)?.mistake
    if (mistake) return void tell(mistake)
    const isNew = !recordId.value
    // Whoever corrects something may also empty it; what they left alone stays as it is stored by now.
    const sent = form.controls().filter(control => isSent(control) && (isNew ? !isEmpty(control) && !control.hidden : isChanged(control)))
    return {
      data_obj: Object.fromEntries(sent.map(control => [control.name, sentText(control)])),
      mx_data: lines.filter(({ id, controls: own }) => !id || own.some(isChanged)).map(({ id, controls: own }) => ({
        id: id || undefined, ...Object.fromEntries(own.filter(isSent).map(control => [control.name, encodeURI(sentText(control, true))])),
      })),
    }
  }

  function send({ data_obj: data, mx_data: detailData }: NonNullable<ReturnType<typeof check>>): Promise<ResponseData<SavedRecord>> {
    const record_id = recordId.value
    const document = { entityData: data, detailData }
    if (detailData.length) return record_id ? req_updateWithDetail(document, entity, record_id, author) : req_addWithDetail(document, entity, author)
    return record_id ? req_SubmitUpdate({ data, entity, record_id, ...author }) : req_SubmitAdd({ data, entity, ...author })
  }

  /** Whether the last attempt arrived after all; null when that cannot be known yet. */
  async function findEntry(): Promise<string | null> {
    const { success, data, msg } = await req_getOperateLog({ ...author, formId, entityId })
    return success ? data?.find(({ openId }) => openId === author.openId)?.entityId ?? '' : tell(msg)
  }

  /** New lines that arrived with the last attempt are not sent again. */
  async function leaveOutStored(draft: NonNullable<ReturnType<typeof check>>): Promise<boolean> {
    if (draft.mx_data.every(({ id }) => id)) return true
    const { success, data, msg } = await req_GetEntityData(entity, recordId.value, author)
    if (!success) return !!tell(msg)
    const known = form.groups.flatMap(({ list }) => list.map(({ id }) => id))
    const arrived = (data?.detail?.detailMessages ?? []).filter(line => !line.some(({ entityId: id }) => id && known.includes(id))).length
    let left = arrived
    draft.mx_data = draft.mx_data.filter(({ id }) => id || --left < 0)
    return true
  }

  async function save(): Promise<boolean> {
    await form.settle()
    if (isUnsure && !recordId.value && isVisit()) {
      const found = await findEntry()
      if (found === null) return false
      recordId.value = found
    }
    const draft = check()
    if (!draft || isUnsure && recordId.value && !await leaveOutStored(draft)) return false
    const { success, data, reason, msg } = await send(draft)
    isUnsure = reason === 'timeout' || reason === 'offline'
    if (!success) return !!tell(msg)
    recordChanged({ entity, id: data?.record_id ?? recordId.value, how: recordId.value ? 'updated' : 'created' })
    recordId.value ||= data?.record_id ?? await findEntry() ?? ''
    return true
  }

  /** The money comes after the record, so that none is without; a second try saves nothing again. */
  async function pay(amount: string): Promise<boolean> {
    const app = messengerApp()
    if (!app) return !!tell('请在微信中打开后支付')
    const order = await req_SubmitPay({ moneyTotal: amount, body: `${layout.value.entityName ?? ''}支付` })
    if (!order.success) return !!tell(order.msg)
    if (!await app.pay(order.data)) return !!tell('支付没有完成')
    const { __updateModel__: field, __updateValue__: value } = payButton()!
    const noted = field ? await req_SubmitUpdate({ data: { [field]: value }, entity, record_id: recordId.value, ...author }) : undefined
    // The server learns of the payment by itself as well.
    if (noted?.success === false) tell(noted.msg)
    return true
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
    amountDue,
    check,
    submit: () => isFilledIn(use) && !isSaved.value ? beforeSubmit(() => void finish()) : finish(),
  }
}
