import { newEntry } from './approval.ts'
import { isUnanswered } from '@/core/request/types.ts'
import { actionSheet, notice, whileLoading } from '@/platform/index.ts'
import { req_AuditFlow, req_ShowAudit, req_SubmitAudit } from '@/services/universal/approval.ts'
import { recordChanged } from '@/utils/changes.ts'

/** A new record goes into approval by itself; the user chooses among several flows, or none. */
export async function submitNewRecord(entity: string, entityId: string) {
  const { success, data: flows, msg } = await req_ShowAudit(entityId)
  if (!success) return notice(msg)
  const index = flows.length > 1 ? await actionSheet(flows.map(({ flowName }) => flowName), '选择审批流程') : 0
  const flow = index !== null && flows[index]
  if (!flow) return
  const reply = await req_SubmitAudit({ entityId, flowId: flow.flowId })
  const isInDoubt = isUnanswered(reply)
  if (reply.success || isInDoubt && await isSubmitted(entityId)) recordChanged({ entity, id: entityId, how: 'updated' })
  else await notice(isInDoubt ? '记录已经保存，但不确定是否已提交审批，请在记录中查看' : reply.msg)
}

async function isSubmitted(entityId: string): Promise<boolean> {
  const { success, data } = await whileLoading('正在核对', () => req_AuditFlow(entityId))
  return success && newEntry([0])(data.his, new Set())
}
