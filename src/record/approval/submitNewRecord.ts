import { newEntry } from './approval.ts'
import { answerTo } from '@/core/request/answerTo.ts'
import { isLost, isUnanswered } from '@/core/request/types.ts'
import { askAt, isThere, noticeAt } from '@/form/atPage.ts'
import { tellLooking } from '@/form/entryNews.ts'
import type { NewEntry } from '@/form/outbox.ts'
import { actionSheet, type Page } from '@/platform/index.ts'
import { req_AuditFlow, req_ShowAudit, req_SubmitAudit } from '@/services/universal/approval.ts'
import { recordChanged } from '@/utils/changes.ts'

const notSubmitted = '没有提交审批。如需审批，请打开它提交'

/** Who has left reads anyway that the record is saved. */
const tellUnsubmitted = (page: Page | undefined, content: string) => noticeAt(page, content, isThere(page) ? '记录已经保存' : undefined)

/** A new record goes into approval by itself; the user chooses among several flows, or none. */
export async function submitNewRecord({ page, kind: { entity }, isLate }: NewEntry, entityId: string): Promise<void> {
  // Another form may have made the record, and gone on with it.
  if (isLate && await isSubmitted(entityId)) return
  let offered = await req_ShowAudit(entityId)
  if (isLost(offered)) offered = await req_ShowAudit(entityId)
  if (!offered.success) return tellUnsubmitted(page, isLost(offered) ? notSubmitted : offered.msg)
  const { data: flows } = offered
  const index = flows.length > 1
    ? await askAt(page, () => actionSheet(flows.map(({ flowName }) => flowName), '选择审批流程'), '有多个审批流程，如需审批，请打开它提交')
    : 0
  const flow = index !== null && flows[index]
  if (!flow) return
  const reply = await req_SubmitAudit({ entityId, flowId: flow.flowId })
  if (isUnanswered(reply)) tellLooking({ page })
  const counts = reply.success || isUnanswered(reply) && await isSubmitted(entityId)
  if (counts) recordChanged({ entity, id: entityId, how: 'updated' })
  else if (counts === null) await tellUnsubmitted(page, '不确定是否已提交审批，请在记录中查看')
  else await tellUnsubmitted(page, isLost(reply) ? notSubmitted : reply.msg)
}

/** Null when nobody can say. */
async function isSubmitted(entityId: string): Promise<boolean | null> {
  const { success, data } = await answerTo(() => req_AuditFlow(entityId))
  return success ? newEntry([0])(data.his, new Set()) : null
}
