import { cellsOf } from '../entity/layoutCells.ts'
import type { OpenForm } from '../form/openForm.ts'
import type { OpenRecord } from './openRecord.ts'
import { linesTitle, recordSections } from './recordContent.ts'
import { readLines, type StoredLine } from '@/form/storedLines.ts'
import { communalModalBox } from '@/core/globalData.ts'
import { failUnforeseen } from '@/core/request/gwRequest.ts'
import { isUnanswered, mapReply, type ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { tellAt, whileLoadingAt } from '@/form/atPage.ts'
import type { FormSection } from '@/form/form.ts'
import { type EntryKind, recordKind } from '@/form/entryKinds.ts'
import { isUnderWay, underWay } from '@/form/lastAct.ts'
import { askOn, countAsTold, keepInTab, navigateTo, type Page, toast, whileLoading } from '@/platform/index.ts'
import type { SavedRecord } from '@/services/types.ts'
import { req_dealWorkFlow, req_GetStep, req_GetStepData, type WorkflowStep, type WorkflowStepData } from '@/services/universal/approval.ts'
import type { EntityLayout, LayoutArea } from '@/services/universal/entities.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

/** A step comes with everything that its form holds, and is sent to the workflow. */
export interface FormStep extends Pick<OpenForm, 'entity' | 'title' | 'purpose' | 'id'> {
  readonly record: { entity: string; id: string }
  readonly finished?: readonly FormSection[]
  readonly layout: EntityLayout
  readonly fields?: readonly EntityField[]
  readonly lines: readonly StoredLine[]
  /** References that are chosen in a new record from the start. */
  readonly presets: readonly EntityField[]
  send(values: Record<string, string>, lines: readonly object[]): Promise<ResponseData<SavedRecord>>
  readonly kind: EntryKind
}

interface StepAddress {
  flowStepId: string
  entity: string
  entityId: string
}

/** The server's answer to the tap on a step, which the step's page takes over. */
let tapped: { flowStepId: string; entityId: string; reply: ResponseData<WorkflowStepData> } | undefined

const nameOf = ({ flowStepId, entityId }: Omit<StepAddress, 'entity'>) => `${flowStepId} ${entityId}`

const isTapped = (address: StepAddress) => !!tapped && nameOf(tapped) === nameOf(address)

/**
 * Reading a step may carry it out, and nobody knows that beforehand. Who taps on a step wants that; who opens an address is
 * asked first.
 */
export async function mayLoadStep(address: StepAddress, page: Page): Promise<boolean> {
  const openBefore = keepInTab('step', '')
  if (isTapped(address) || openBefore === nameOf(address)) return true
  const { success, data } = await req_GetStep(address.entity, address.entityId)
  const step = success && data.find(({ flowStepId }) => flowStepId === address.flowStepId)
  return askOn(page, () => communalModalBox({ content: `此链接可能会直接完成${step ? `“${step.name}”` : '流程中的一步'}，继续吗？` }))
}

/** Steps that take a single tap are done by now, and open no page. */
export async function openStep({ page, entity, id: entityId, family, reload, send }: OpenRecord, { flowStepId, isFinished, name }: WorkflowStep) {
  if (isFinished !== 'true' && isUnderWay({ id: entityId })) return tell(underWay)
  const address = { flowStepId, entity, entityId }
  const reply = await whileLoading('加载中', () => req_GetStepData(flowStepId, entityId))
  const isDone = family.step.quick && (reply.success ? isCarriedOut(reply.data)
    : isUnanswered(reply) && isFinished !== 'true' && await whileLoadingAt(page, '正在核对', () => isTaken(address)))
  if (isDone) {
    recordChanged({ entity, id: entityId, how: 'updated' })
    return page.visible ? toast('成功', 1200, 'success') : send(async () => `${name}成功`)
  }
  if (!reply.success) {
    // The record may be gone, which it says itself.
    if (await reload()) await send(async () => tellAt(page, reply.msg))
    return
  }
  if (!page.visible) return
  tapped = { flowStepId, entityId, reply }
  navigateTo({ path: family.routes.step, query: { ...address } })
}

async function isTaken(address: StepAddress): Promise<boolean> {
  // Nobody reads of a failure before it is known to be one.
  countAsTold()
  const { success, data } = await finishedStep(address).list()
  return success && data.length > 0
}

const isCarriedOut = ({ quickUpdate, flow }: WorkflowStepData) => !!quickUpdate && !flow.isCreate

type LoadedStep = { step: FormStep; failed?: undefined } | { step?: undefined; failed: ResponseData }

export const loadStep = (address: StepAddress): Promise<LoadedStep> =>
  readStep(address).catch(error => ({ failed: failUnforeseen(error) }))

async function readStep(address: StepAddress): Promise<LoadedStep> {
  const { flowStepId, entityId } = address
  const held = isTapped(address) && tapped
  tapped = undefined
  const reply = held ? held.reply : await req_GetStepData(flowStepId, entityId)
  if (!reply.success) return { failed: reply }
  // After a reload, a step with a form can be read without a question.
  if (!reply.data.quickUpdate) keepInTab('step', nameOf(address))
  const { flow: { detailName }, detailEntityMessage } = reply.data
  const ids = detailEntityMessage.map(line => String(line.find(field => field.entityId)?.fieldValues ?? ''))
  const { lines, failed } = await readLines(detailName, ids.filter(id => id && detailName))
  if (failed) return { failed }
  const step = formOfStep(address, reply.data, lines)
  const isDoneByAddress = !held && isCarriedOut(reply.data)
  if (isDoneByAddress) {
    toast('成功', 1200, 'success')
    recordChanged({ entity: address.entity, id: entityId, how: 'updated' })
  }
  return { step: isDoneByAddress || reply.data.flow.isFinished === 'true' ? { ...step, finished: enteredIn(step) } : step }
}

/** Shows what came with the step: the record that it made may be hidden from this user. */
function enteredIn({ layout, presets, fields = presets, lines }: FormStep): FormSection[] {
  const { detailInfoAreas = [], detailPickList = [], detailEntityLabel = '' } = layout.hasDetail ?? {}
  const lineLayout = { areas: detailInfoAreas.slice(0, 1), pickList: detailPickList }
  return [...recordSections(layout, fields), ...lines.flatMap((line, index) => recordSections(lineLayout, line.fields)
    .map(section => ({ ...section, id: line.id, title: `${linesTitle(detailEntityLabel)}${index + 1}`, isOpen: true })))]
}

function formOfStep(address: StepAddress, data: WorkflowStepData, lines: readonly StoredLine[]): FormStep {
  const { flowStepId, entity, entityId } = address
  const { flow: { isCreate, entityName, detailName, label }, pickList, multi, OAType } = data
  const presets = !data.entityMessage && data.data || {}
  // What the user may not read of a stored record is left out of its form.
  const shown = (area: LayoutArea): LayoutArea =>
    ({ ...area, rows: area.rows.map(({ cells }) => ({ cells: cells.filter(({ readable }) => readable || isCreate) })) })
  const areas = data.layout.map((area, index) => shown({ ...area, title: index ? area.title : '基本信息' }))
  if (areas.flatMap(cellsOf).some(({ canUpdate }) => typeof canUpdate !== 'boolean')) toast('布局错误,请重新保存布局')
  return {
    entity: entityName,
    title: label,
    purpose: isCreate ? 'new' : 'edit',
    record: { entity, id: entityId },
    id: isCreate ? '' : entityId,
    layout: {
      layoutId: '', areas, pickList, multi, OAType,
      hasDetail: detailName ? {
        detailEntityName: detailName,
        detailEntityLabel: label,
        detailLayout: data.detailListLayout,
        detailPickList: data.detailPicklist,
        detailMulti: data.detailMuit,
        detailInfoAreas: data.detailLayout.map(shown),
      } : undefined,
    },
    fields: data.entityMessage,
    lines,
    presets: Object.keys(presets).filter(name => `${name}-value` in presets)
      .map(fieldName => ({ fieldName, label: presets[fieldName], fieldValue: presets[`${fieldName}-value`] })),
    send: (values, sentLines) => req_dealWorkFlow(isCreate, flowStepId, entityName, entityId, {
      ...values, ...sentLines.length && { detailData: JSON.stringify(sentLines) },
    }),
    kind: isCreate ? recordKind(entityName) : finishedStep(address),
  }
}

/** Done only if the record has what was sent: otherwise, a colleague has done the step in another way. */
const finishedStep = ({ flowStepId, entity, entityId }: StepAddress): EntryKind => ({
  entity,
  isSingle: true,
  list: async () => mapReply(await req_GetStep(entity, entityId), steps =>
    steps.some(step => step.flowStepId === flowStepId && step.isFinished === 'true') ? [{ id: `${flowStepId} ${entityId}` }] : []),
  read: () => req_genericEntityGetEntityData(entity, entityId),
})
