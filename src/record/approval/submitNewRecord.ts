import { actionSheet, notice } from '@/platform/index.ts'
import { req_ShowAudit, req_SubmitAudit } from '@/services/universal/approval.ts'
import { recordChanged } from '@/utils/changes.ts'

/** A new record goes into approval by itself; the user chooses among several flows, or none. */
export async function submitNewRecord(entity: string, entityId: string) {
  const { success, data: flows, msg } = await req_ShowAudit(entityId)
  if (!success) return notice(msg)
  const index = flows.length > 1 ? await actionSheet(flows.map(({ flowName }) => flowName), '选择审批流程') : 0
  const flow = index !== null && flows[index]
  if (!flow) return
  const reply = await req_SubmitAudit({ entityId, flowId: flow.flowId })
  if (reply.success) recordChanged({ entity, id: entityId, how: 'updated' })
  else await notice(reply.msg)
}
