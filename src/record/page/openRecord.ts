import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { type Approval, createApproval } from '../approval/approval.ts'
import { rights, rightsOn, settingOf, settings } from '../entity/entities.ts'
import type { RecordFamily } from '../family.ts'
import { createProgress, createSteps, type ListAbove } from './listAbove.ts'
import { type RecordContent, recordContent, shownText } from './recordContent.ts'
import { createRecordTabs, type RecordTab } from './recordTabs.ts'
import type { RelatedRecords } from './relatedRecords.ts'
import { readRecord } from '@/form/storedLines.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { tellAt } from '@/form/atPage.ts'
import { useSending } from '@/form/sending.ts'
import { type Page, pause, toast, usePage } from '@/platform/index.ts'
import type { ProgressEntry, WorkflowStep } from '@/services/universal/approval.ts'
import {
  type EntityAuthority, type EntityLayout, type EntitySetting, req_apiLayoutMobileLayout,
} from '@/services/universal/entities.ts'
import {
  type EntityField, type EntityRecordData, type SharedUser,
} from '@/services/universal/records.ts'
import { perPage } from '@/utils/perPage.ts'

/** Each page has its own, whatever lies above or below it. */
export interface OpenRecord extends Readonly<RecordContent> {
  readonly page: Page
  readonly family: RecordFamily
  readonly entity: string
  readonly id: string
  readonly title: string
  readonly state: 'loading' | 'shown' | 'failed'
  readonly isOutdated: boolean
  readonly failure?: ResponseData
  readonly setting?: EntitySetting
  /** Nobody can say what else belongs to records of this kind, such as comments and their approval. */
  readonly lacksSetting: boolean
  readonly rights?: EntityAuthority
  readonly layout?: EntityLayout
  readonly fields: readonly EntityField[]
  readonly progress: ListAbove<ProgressEntry>
  readonly steps: ListAbove<WorkflowStep>
  /** The title of the block to which the page scrolls next. */
  sought: string
  /** Absent where the company approves no records of this kind. */
  readonly approval?: Approval
  readonly tabs: readonly RecordTab[]
  readonly tab: RecordTab
  readonly related?: RelatedRecords
  readonly sharedUsers: readonly SharedUser[]
  /** Customer-pool records: 0 can be claimed, anything else released. */
  readonly applyStatus?: number | string | boolean
  /** Account actions ask for a verification code first. */
  readonly isAdmin: boolean
  readonly showToVoid: boolean
  readonly showConfirmComplete: boolean
  readonly idFieldName: string
  load(): Promise<boolean>
  /** What is shown stays until the answer is there. */
  reload(): Promise<boolean>
  /** For a page that comes back into view: colleagues may have taken the record further. */
  catchUp(): void
  openTab(tab: RecordTab): void
  /** For what is done with it from its menu: `act` sends that, and answers what the user reads then. */
  send(act: () => Promise<string | null>): Promise<void>
}

/** In milliseconds. A record waits for the lists above it, so that it need not move. */
const patience = 600

export function createOpenRecord({ family, entity, id, title }: Pick<OpenRecord, 'family' | 'entity' | 'id' | 'title'>): OpenRecord {
  const page = usePage()
  const state = ref<OpenRecord['state']>('loading')
  const failure = shallowRef<ResponseData>()
  const layout = shallowRef<EntityLayout>()
  const data = shallowRef<EntityRecordData>()
  const progress = createProgress(entity, id)
  const steps = createSteps(entity, id)
  const approval = createApproval(entity, id, family.approval, isAsShown, () => content.value.name)
  const isOutdated = ref(false)
  const lacksSetting = ref(false)
  let setting: ReturnType<typeof settingOf> | undefined
  let lastReading = 0
  /** The record is on the screen, but the last try to read it again got no answer. */
  let isMissed = false

  const usesApproval = computed(() => !!settings[entity]?.isUseAuditFlow)
  const content = computed(() => recordContent(layout.value, data.value, family.emptyFields))

  async function load(): Promise<boolean> {
    state.value = 'loading'
    const [form, record] = await Promise.all([req_apiLayoutMobileLayout(entity, id), read()])
    failure.value = [record, form].find(({ success }) => !success)
    if (!failure.value) {
      layout.value = family.hasLines ? form.data : { ...form.data, hasDetail: undefined }
      data.value = record.data
      const settled = setting?.then(({ success }) => success || readApproval())
      await Promise.race([pause(patience), Promise.all([settled, steps.known(), progress.known()])])
      for (const list of [steps, progress]) list.place()
    }
    state.value = failure.value ? 'failed' : 'shown'
    return !failure.value
  }

  async function reload(): Promise<boolean> {
    if (state.value !== 'shown') return load()
    const mine = ++lastReading
    isOutdated.value = true
    isMissed = false
    const reply = await read()
    // A later reading may have come before this one.
    if (mine !== lastReading) return reply.success
    isOutdated.value = !reply.success
    if (reply.success) data.value = reply.data
    else if (reply.reason === 'refused') failure.value = reply
    else {
      isMissed = true
      toast(reply.msg)
    }
    return reply.success
  }

  /** Whether the record is still as the user sees it. If not, the page shows it as it is now. */
  async function isAsShown(): Promise<boolean | null> {
    const before = data.value
    const reply = await readRecord(entity, id)
    if (!reply.success) return tellAt(page, reply.msg)
    data.value = reply.data
    return shownText(layout.value, before) === shownText(layout.value, reply.data)
  }

  async function read() {
    const reading = readRecord(entity, id)
    // If the record failed, too, its own reason is enough.
    void rightsOn(entity).then(async ({ success, msg }) => success || (await reading).success && toast(msg))
    readWay()
    return reading
  }

  function catchUp() {
    if (isMissed) void reload()
    else if (state.value === 'shown' && !isOutdated.value) readWay()
  }

  /** Reads what colleagues change by approving and doing steps. */
  function readWay() {
    void readApproval()
    void progress.read()
    void steps.read()
  }

  async function readApproval() {
    if (usesApproval.value) void approval.load()
    setting = settingOf(entity)
    const { success, reason, msg } = await setting
    lacksSetting.value = !success
    if (!success) return reason === 'refused' || toast(msg)
  }

  // Nobody knows that at first, and the company may switch it on while the record is open.
  watch(usesApproval, isUsed => { if (isUsed) void approval.load() })

  const { submit: send } = useSending({
    send: (act: () => Promise<string | null>) => act(),
    words: () => content.value.name,
    done: said => said,
    next() {},
  })

  return reactive({
    page, send, family, entity, id, title, state, sought: ref(''), isOutdated, failure, layout, progress, steps, lacksSetting, load, reload, catchUp,
    setting: computed(() => settings[entity]),
    rights: computed(() => rights[entity]),
    approval: computed(() => usesApproval.value && !approval.isRefused ? approval : undefined),
    fields: computed(() => data.value?.entityMessage ?? []),
    name: computed(() => content.value.name),
    sections: computed(() => content.value.sections),
    lines: computed(() => content.value.lines),
    ...createRecordTabs({ entity, id, reload }, data),
    sharedUsers: computed(() => data.value?.sharedUsers ?? []),
    applyStatus: computed(() => data.value?.applyStatus),
    isAdmin: computed(() => !!data.value?.isAdmin),
    showToVoid: computed(() => !!data.value?.showToVoid),
    showConfirmComplete: computed(() => !!data.value?.showConfirmComplete),
    idFieldName: computed(() => data.value?.idFieldName ?? ''),
  } satisfies { [Key in keyof OpenRecord]: unknown })
}

export const hasMenu = ({ menuFor }: RecordFamily, rights?: EntityAuthority) => menuFor === 'all' || !!rights?.isMainEntity

const openRecords = perPage<OpenRecord>('open record')
export const { top: topRecord, provide: provideOpenRecord, use: useOpenRecord } = openRecords

/** The record as an open page shows it; undefined while that is being read again. */
export const shownRecord = (entity: string, id: string) =>
  openRecords.all.value.findLast(record => record.entity === entity && record.id === id && record.state === 'shown' && !record.isOutdated)
