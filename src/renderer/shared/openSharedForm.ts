import { computed, onScopeDispose, reactive, type Ref, ref, shallowRef } from 'vue'
import {
  attributesOf, changeEach, type Choices, controlOf, elementsIn, handlers, isField, isFilledIn, isList, isWritten, partsOf, payButtonIn, type Use,
} from './items.ts'
import { listRecords } from './listRecords.ts'
import { readerId } from './reader.ts'
import type { runSharedScripts } from './sharedScripts.ts'
import { submission } from './submission.ts'
import { company } from '@/core/company.ts'
import { isLost, mapReply, type ResponseData } from '@/core/request/types.ts'
import { isVisit } from '@/core/session.ts'
import { eachField, newSection } from '@/form/controls.ts'
import { createForm, type Form } from '@/form/form.ts'
import { createLines } from '@/form/lines.ts'
import { adoptStored } from '@/form/merge.ts'
import { followReferences, naming } from '@/form/references.ts'
import { loadPart, type Page, type Query, usePage } from '@/platform/index.ts'
import { linesOf } from '@/form/storedLines.ts'
import { rq_multilist, rq_picklist } from '@/services/metadata.ts'
import {
  type FormType, req_GetEntityData, req_GetEntityLayout, req_getOperateLog, req_GetShareEntityByToken, req_GetSystemInfo, req_ShareReadingLogAdd,
  type ShareFormItem, type ShareFormLayout, type Submission,
} from '@/services/shareForm.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'
import type { EntityField, EntityRecordData } from '@/services/universal/records.ts'
import { findFilesIn } from '@/utils/tools/addresses.ts'

/** What the address says of a form; links and cards spell some of it differently. */
export interface SharedAddress {
  entity: string
  entityId: string
  formType: FormType
  /** What becomes of somebody who filled it in before: "1" refused, "2" leads to what they entered, "3" told so. */
  operationType: string
  layoutType: string
  /** Of a link. */
  formId?: string
  /** In lists: the field by which the listed records refer to this one. */
  column?: string
  /** Up to its first comma, the field of a new record that starts with the record of the address. */
  reference?: string
}

export const readSharedAddress = (query: Query): SharedAddress => ({
  entity: query.entityName ?? '',
  entityId: query.yuanModuleId || query.entityId || '',
  formType: (query.formType ?? query.formtype ?? 'share') as FormType,
  operationType: query.operationType ?? query.operationtype ?? '1',
  layoutType: query.layoutType ?? query.layouttype ?? '',
  formId: query.formId,
  column: query.colum_name,
  reference: query.reference_value,
})

/** Only lists need it. */
export const loadList = () => import('./SharedList.vue')

const titles: Partial<Record<FormType, string>> = { add: '填写', pay: '支付', list: '列表', edit: '编辑' }

/** A form that was shared with people outside, or that a colleague opened by its code. */
export function openSharedForm(address: SharedAddress, params: Query) {
  const page = usePage()
  const { formType, operationType, layoutType, formId } = address
  const isOwnRecord = formType === 'add'
  const author = { openId: readerId(), formId }
  const use = reactive<Use>({ formType, isCorrection: false })
  const form = createForm(() => !!recordId.value)
  /** "closed": it is not open to this reader, or not any more. "sent": nothing is left to do. */
  const state: HeldForm['state'] = ref('loading')
  const notice = ref('')
  const layout = shallowRef<ShareFormLayout>({})
  const items = shallowRef<readonly ShareFormItem[]>([])
  let choices: Choices = new Map()
  /** The record that is read, corrected or paid for; empty until a new one is saved. */
  const recordId = ref(isOwnRecord || formType === 'list' ? '' : address.entityId)
  const record = shallowRef<EntityRecordData>()
  let scripts: Awaited<ReturnType<typeof runSharedScripts>> | null | undefined
  let isClosed = false
  onScopeDispose(() => {
    isClosed = true
    scripts?.dispose()
  })

  const title = computed(() => {
    const label = layout.value.entityName ?? ''
    const name = record.value?.entityMessage.find(({ fieldName }) => fieldName === record.value!.nameField)?.label
    return titles[formType] ? label + titles[formType] : name ? `${label}-${name}` : label
  })

  /** After a refusal, there is nothing to try again. */
  const fail = ({ msg, reason }: Pick<ResponseData, 'msg' | 'reason'>) => {
    notice.value = msg
    state.value = reason === 'refused' ? 'closed' : 'failed'
  }

  /** A card may bring a token and nothing else: the server knows which record it is about. */
  async function readToken(): Promise<boolean> {
    const shared = await req_GetShareEntityByToken()
    if (!shared.success) {
      fail(shared)
      return false
    }
    const { entityName, entityId } = shared.data
    Object.assign(address, { entity: entityName, entityId })
    if (!isOwnRecord && formType !== 'list') recordId.value = entityId
    return true
  }

  async function load(): Promise<void> {
    state.value = 'loading'
    if (!address.entity && !await readToken()) return
    const { entity, entityId } = address
    const [laidOut, entered, isDrawable] = await Promise.all([
      req_GetEntityLayout(entity, layoutType), isVisit() && isFilledIn(use) && readEntries(),
      formType !== 'list' || loadPart(loadList, { isAwaited: false }),
    ])
    if (entered && isOver(entered, laidOut.success && laidOut.data.fields || [])) return
    if (!laidOut.success) return fail(laidOut)
    if (!isDrawable) return fail({ msg: '', reason: 'offline' })
    const { fields = [] } = laidOut.data
    if (!fields.length) return fail({ msg: '未设置布局', reason: 'refused' })

    const [offered, stored] = await Promise.all([
      formType === 'list' ? new Map() : choicesIn(fields), recordId.value ? req_GetEntityData(entity, recordId.value, author) : undefined, fields.some(hasFiles) && findVisitFiles(),
    ])
    if (isClosed) return
    if (stored && !stored.success) return fail(stored)
    if (!offered && isFilledIn(use)) return fail({ msg: '', reason: 'offline' })
    choices = offered ?? new Map()
    build(laidOut.data, stored?.data)
    // Scripts may fill and hide elements: nothing jumps once it is there.
    if (!scripts && hasScripts(laidOut.data)) {
      scripts = await loadPart(startScripts)
      if (isClosed) return scripts?.dispose()
      // They check and complete what is sent: there is no form without them.
      if (!scripts) return fail({ msg: '', reason: 'offline' })
    }
    state.value = 'shown'
    // Nobody waits for the note that it was read.
    if (formType === 'share' && isVisit()) void req_ShareReadingLogAdd({ formId, entityId })
  }

  /** What this reader entered with the form so far. */
  const readEntries = async () =>
    mapReply(await req_getOperateLog({ ...author, entityId: address.entityId }), entries => entries.filter(({ openId }) => openId === author.openId))

  /** Whether the form is closed to this reader, by what they did with it before. */
  function isOver(entered: ResponseData<Submission[]>, elements?: readonly ShareFormItem[]): boolean {
    if (closes(entered, elements)) return true
    if (!entered.success) fail(entered)
    else if (entered.data[0] && operationType === '2' && isOwnRecord) {
      // Whoever may correct their entry gets it back.
      recordId.value = entered.data[0].entityId
      use.isCorrection = true
    }
    return !entered.success
  }

  /** A form that takes one entry of each reader closes once that is there. Whoever has not paid cannot do so here any more. */
  function closes({ success, reason, data, msg }: ResponseData<Submission[]>, elements = items.value): boolean {
    const isRefused = reason === 'refused' && operationType === '1'
    if (!isRefused && !(success && data.length && operationType === '3')) return false
    notice.value = `${isRefused ? msg : '您已提交过'}${payButtonIn(elements) ? '，如未支付，请与我们联系' : ''}`
    state.value = 'closed'
    return true
  }

  function build(built: ShareFormLayout, stored?: EntityRecordData) {
    layout.value = built
    record.value = stored
    // `see` and `show` are for scripts: what the designer's editor stored there does not count.
    items.value = changeEach(built.fields!, ({ see: _see, show: _show, ...item }) => item)
    const fields = new Map(stored?.entityMessage.map(field => [field.fieldName, field]))
    const controlsOf = (parts: readonly ShareFormItem[], values?: ReadonlyMap<string, EntityField>) =>
      eachField(parts.filter(isField), item => controlOf(item, use, choices, values?.get(item.__vModel__!)))
    form.sections = [newSection('', controlsOf(elementsIn(items.value, use), stored && fields))]
    const list = items.value.findLast(isList)
    form.groups = list && formType !== 'list' ? [createLines(form, {
      title: list.__config__.label ?? '明细',
      isFixed: !isFilledIn(use),
      newControls: () => controlsOf(partsOf(items.value.findLast(isList) ?? list)),
      stored: stored && linesOf(stored).map(({ id, fields: inLine }) => ({
        id, controls: controlsOf(partsOf(list), new Map(inLine.map(field => [field.fieldName, field]))),
      })),
      // People outside add lines, and take back only these.
      isKept: 'stored',
    })] : []
    // Another customer takes along what belonged to theirs. The address names that of new records only: it may have been put right.
    if (stored) return form.start(form.controls(), 'stored')
    const [field] = address.reference?.split(',') ?? []
    if (field && isOwnRecord) form.change({ field }, { g_value: '', g_fieldValue: address.entityId }, { cause: 'chosen' })
  }

  /** Somebody changed the record since it was shown; what the reader typed stays. */
  function renew(stored: EntityRecordData) {
    if (isFilledIn(use)) adoptStored(form, stored.entityMessage)
    else build(layout.value, stored)
  }

  /** Elements as scripts changed them: their fields follow, come and go. */
  function changeItems(changed: readonly ShareFormItem[]) {
    items.value = changed
    const controls = elementsIn(changed, use).filter(isField).map(item => {
      const control = form.control({ field: item.__vModel__! })
      return control ? Object.assign(control, attributesOf(item, use)) : controlOf(item, use, choices)
    })
    form.sections[0]!.controls = [...new Set(controls)]
    const parts = changed.filter(isList).flatMap(partsOf)
    for (const control of form.groups.flatMap(({ list }) => list.flatMap(line => line.controls))) {
      const part = parts.find(({ __vModel__: field }) => field === control.name)
      if (part) Object.assign(control, attributesOf(part, use))
    }
  }

  followReferences(form, {
    questions: ({ cause }) => cause === 'chosen' && isFilledIn(use) ? ['mapping'] : [],
    action: formType === 'edit' ? 'update' : 'create',
  })

  // Addresses and scripts know a record by its id alone.
  form.onChange(({ field, line, control }) => {
    const { type, entity: of, g_value, g_fieldValue } = control
    if (type !== 'reference' || !g_fieldValue || g_value) return
    form.plan(naming({ field, line }), 0, async () => {
      const { success, data } = await req_GetEntityCascade(g_fieldValue, of, field)
      // No change of the field: that would drop what is still asked about the record.
      return success && data ? () => { if (control.g_fieldValue === g_fieldValue) control.g_value = data.value } : null
    })
  })

  const held = { page, address, author, use, form, state, notice, layout, items, recordId, record, readEntries, closes, renew, changeItems } satisfies HeldForm
  const listed = formType === 'list' ? listRecords(held) : undefined
  const sending = submission(held, next => scripts ? scripts.beforeSubmit(next) : next())
  const startScripts = async () => (await import('./sharedScripts.ts')).runSharedScripts(held, params, sending.extract, {
    init: load,
    refreshChange: () => listed ? listed.refresh() : load(),
    loadChange: () => listed?.next(),
    getOperateLog: async () => isOver(await readEntries()),
    setValid(isOpen) { state.value = isOpen ? 'shown' : 'closed' },
    // It stands for the reader, also where a script calls it.
    formDataChange: change => form.change({ field: (change as { key: string }).key }, String((change as { value: unknown }).value ?? ''), { after: null }),
    addMx() { form.groups[0]?.add() },
    checkVerify: sending.check,
    submitFormData: sending.submit,
    payment: order => sending.payFor(order as Parameters<typeof sending.payFor>[0]),
  })
  return { ...held, title, listed, load, ...sending, press: (item: ShareFormItem) => scripts?.press(item) }
}

/** What the parts of a shared form work with. */
export interface HeldForm {
  page: Page
  address: SharedAddress
  author: { openId: string; formId?: string }
  use: Use
  form: Form
  state: Ref<'loading' | 'failed' | 'closed' | 'shown' | 'sent'>
  notice: Ref<string>
  layout: Readonly<Ref<ShareFormLayout>>
  items: Readonly<Ref<readonly ShareFormItem[]>>
  recordId: Ref<string>
  record: Ref<EntityRecordData | undefined>
  readEntries(): Promise<ResponseData<Submission[]>>
  closes(entered: ResponseData<Submission[]>): boolean
  renew(stored: EntityRecordData): void
  changeItems(items: readonly ShareFormItem[]): void
}

const hasScripts = ({ pageScript, fields = [] }: ShareFormLayout) => !!pageScript
  || fields.some(item => [item, ...partsOf(item)].some(part => handlers.some(handler => isWritten(part[handler]))))

const hasFiles = (item: ShareFormItem): boolean =>
  ['upload', 'img', 'attachment'].includes(item.__config__.componentType) || partsOf(item).some(hasFiles)

/** A form opens without its pictures, too. */
async function findVisitFiles() {
  if (!isVisit()) return
  const { success, data } = await req_GetSystemInfo()
  if (success) findFilesIn(`${company.picture_storage}/${data.appId}/`)
}

/** What the choices among the elements offer, asked for with as few questions as there are kinds; null when it did not arrive. */
async function choicesIn(items: readonly ShareFormItem[]): Promise<Choices | null> {
  const all = items.flatMap(item => [item, ...partsOf(item)])
  const ask = async (kind: string, load: typeof rq_picklist) => {
    const asked = all.filter(({ __config__, __vModel__ }) => __vModel__ && __config__.componentType === kind)
    const entities = [...new Set(asked.map(({ entityName = '' }) => entityName))]
    const replies = await Promise.all(entities.map(entity =>
      load(entity, asked.filter(({ entityName }) => entityName === entity).map(({ __vModel__ }) => __vModel__).join())))
    if (replies.some(isLost)) return null
    return replies.flatMap(({ success, data }) => success && data || []).map(({ field, values }) => [field, values] as const)
  }
  const [lists, multiple] = await Promise.all([ask('select', rq_picklist), ask('checkbox', rq_multilist)])
  return lists && multiple && new Map([...lists, ...multiple])
}
