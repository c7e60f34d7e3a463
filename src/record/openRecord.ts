/*
 * Keeps what a page shows of one stored record, with its rights, approval, progress and steps.
 * `load` waits for layout and data together before it sets the state, while `reload` asks for the
 * data alone and leaves the old content on the screen. Both go through `read`, which also sends
 * the side requests without waiting for them, so these may fill in later. Name, sections and lines
 * are computed from layout and data, and follow as soon as either is replaced.
 */
import { computed, reactive, ref, shallowRef, type ShallowRef } from 'vue'
import { createApproval } from './approval/approval.ts'
import { rights, rightsOn, settingOf, settings } from './entities.ts'
import type { OpenRecord } from './family.ts'
import { recordContent } from './recordContent.ts'
import { createRecordTabs } from './recordTabs.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { toast } from '@/platform/index.ts'
import { type ProgressEntry, req_GetProgress, req_GetStep, type WorkflowStep } from '@/services/universal/approval.ts'
import { type EntityLayout, req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import { type EntityField, type EntityRecordData, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { perPage } from '@/utils/perPage.ts'

export function createOpenRecord({ family, entity, id, title }: Pick<OpenRecord, 'family' | 'entity' | 'id' | 'title'>): OpenRecord {
  const state = ref<OpenRecord['state']>('loading')
  const failure = shallowRef<ResponseData>()
  const layout = shallowRef<EntityLayout>()
  const data = shallowRef<EntityRecordData>()
  const progress = shallowRef<ProgressEntry[]>([])
  const steps = shallowRef<WorkflowStep[]>([])
  const approval = createApproval(entity, id, family.approval)
  const isOutdated = ref(false)
  // The number of the latest `reload`. With two under way, the answer to number 1 finds 2 here and
  // is dropped, whichever comes first.
  let lastReading = 0

  const content = computed(() => recordContent(layout.value, data.value, family.emptyFields))

  async function load(): Promise<boolean> {
    state.value = 'loading'
    const [form, record] = await Promise.all([req_apiLayoutMobileLayout(entity, id), read()])
    // The record stands first, so its reason is the one kept when both requests fail.
    failure.value = [record, form].find(({ success }) => !success)
    if (!failure.value) {
      // A family without lines loses `hasDetail` here, so that nothing built from this layout
      // takes it to have any.
      layout.value = family.hasLines ? form.data : { ...form.data, hasDetail: undefined }
      data.value = record.data
    }
    state.value = failure.value ? 'failed' : 'shown'
    return !failure.value
  }

  async function reload(): Promise<boolean> {
    if (state.value !== 'shown') return load()
    const mine = ++lastReading
    // From now on `shownRecord` passes this record over, and an edit form reads its own instead of
    // starting from old values.
    isOutdated.value = true
    const reply = await read()
    // A later question may have been answered first.
    if (mine !== lastReading) return reply.success
    // After a failure the record stays outdated, though its old data still shows. A refusal is
    // kept in `failure`; other reasons are only told in a toast.
    isOutdated.value = !reply.success
    if (reply.success) data.value = reply.data
    else if (reply.reason === 'refused') failure.value = reply
    else toast(reply.msg)
    return reply.success
  }

  /** The record, and beside it what the page can do without at first. */
  async function read() {
    void rightsOn(entity).then(({ success, msg }) => success || toast(msg))
    readWay()
    const reply = await req_genericEntityGetEntityData(entity, id)
    // Replaced before `data` takes the answer, so a form that starts from these fields gets the
    // masked one as well.
    if (reply.success) reply.data.entityMessage = reply.data.entityMessage.map(withoutPassword)
    return reply
  }

  function catchUp() {
    // `load` and `reload` send these requests themselves, so nothing is asked twice while one of
    // them is under way.
    if (state.value === 'shown' && !isOutdated.value) readWay()
  }

  /** How far it has come in the company. */
  function readWay() {
    void readApproval()
    void readInto(progress, req_GetProgress(entity, id))
    void readInto(steps, req_GetStep(entity, id))
  }

  async function readApproval() {
    // The setting has to be there first, as it decides whether there is an approval to load at
    // all.
    const { success, data, reason, msg } = await settingOf(entity)
    if (!success) return reason === 'refused' || toast(msg)
    if (data.isUseAuditFlow) await approval.load()
  }

  /** What the server refuses is not there for this user; what got lost is told. */
  async function readInto<T>(shown: ShallowRef<T[]>, question: Promise<ResponseData<T[] | null>>) {
    const { success, data, reason, msg } = await question
    // A success with null gives an empty list, just as a refusal does. After other failures the
    // entries from before stay.
    if (success || reason === 'refused') shown.value = success && data || []
    else toast(msg)
  }

  return reactive({
    family, entity, id, title, state, isOutdated, failure, layout, progress, steps, load, reload, catchUp,
    setting: computed(() => settings[entity]),
    rights: computed(() => rights[entity]),
    approval: computed(() => settings[entity]?.isUseAuditFlow && !approval.isRefused ? approval : undefined),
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

/** Nobody reads a password, not even here. */
const withoutPassword = (field: EntityField): EntityField =>
  field.fieldName === 'password' ? { ...field, label: '******', fieldValue: '' } : field

/**
 * Kept whole, because `shownRecord` also needs `all`, the records of the open pages.
 */
const openRecords = perPage<OpenRecord>('open record')
export const { top: topRecord, provide: provideOpenRecord, use: useOpenRecord } = openRecords

/** The record as one of the open pages shows it; none that may have changed since. */
export const shownRecord = (entity: string, id: string) =>
  openRecords.all.findLast(record => record.entity === entity && record.id === id && record.state === 'shown' && !record.isOutdated)
