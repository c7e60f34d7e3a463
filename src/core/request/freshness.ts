import { storage } from '../storage.ts'

/** Calls after which cached replies may be wrong. */
const writes = new Set([
  '/gw/customentity/update', '/gw/auditFlow/auditFlowSubmit', '/gw/auditFlow/doAudit', '/gw/auditFlow/auditFlowRepeal',
  '/gw/message/SetMessageAllIsRead', '/gw/event/addActivityAndShare', '/gw/event/updateActivityAndShare',
  '/gw/event/delActivityRelated', '/gw/approval/ApprovalEntityAdd', '/gw/fresh/CreateFreshEntity',
  '/gw/event/addActivityRelated', '/gw/fresh/UpdateFreshEntity', '/gw/attendance/attendance', '/gw/event/addGoldReward',
  '/gw/customentity/add', '/gw/customentity/delete', '/gw/assignAndShare/share', '/gw/entity/findEntityData',
  '/gw/workFlow/dealWorkFlow', '/gw/auditFlow/recorvery', '/gw/auditFlow/BatchAudit',
])

/** Reads that go past the caches for a moment after a write. */
const watched = new Set([
  '/gw/analysis/GetAnalysisExecute', '/gw/genericEntity/GetEntityData', '/gw/auditFlow/getCurrentAuditFlow',
  '/gw/genericEntity/GetEntityDataV2', '/gw/auditFlow/GetAuditFlow', '/gw/auditFlow/GetAuditFlowV2',
  '/gw/message/GetMessageNotificationsByTypeNew', '/gw/message/GetUnReadMessageCount', '/gw/event/GetQueryListView', '/gw/event/GetEventNavMenu', '/gw/workFlow/GetStep',
])

/** Calls that always go past the caches. */
const fresh = new Set([
  '/gw/genericEntity/GetEntityData', '/gw/genericEntity/GetEntityDataV2', '/gw/attendance/attendance',
  '/gw/entity/GetEntityLayout', '/gw/event/GetQueryListView', '/gw/event/GetEventNavMenu', '/gw/workFlow/GetStep',
  '/gw/workFlow/GetStepData', '/gw/workFlow/GetStepDataV2', '/gw/layout/mobileLayout', '/gw/layout/mobileLayoutV2',
  '/gw/apiGrid/gridColumnLayout', '/gw/analysis/GetAnalysisExecute',
  // These look like reads, but change or send something: an answer to an earlier one would tell of what did not happen.
  '/gw/assignAndShare/assign', '/gw/accountPool/retweet', '/gw/QRCodeRule/update', '/gw/entity/RelationTriggerUpdate',
  '/gw/share/GetShareToken', '/gw/share/GetShareLogRevoke', '/gw/share/ShareDeleteToken',
  '/gw/verificationCode/sendVerificationCode', '/appLogin/sendSecurityCode', '/appLogin/findPasswordSecurityCode',
])

/** Milliseconds from the first watched read after a write until reads may come from the caches again. */
const freshTime = 3000
let closing: ReturnType<typeof setTimeout> | undefined

/** Keeps the marks of writes, and tells whether this call must go past the caches. */
export function needsFreshReply(path: string): boolean {
  const marks = storage.get('url_list') ?? []
  if (writes.has(path)) {
    // Reads that follow this write must see it too, even if the time of an earlier one is about to end.
    clearTimeout(closing)
    closing = undefined
    if (!marks.includes(path)) storage.set('url_list', [...marks, path])
  } else if (watched.has(path) && marks.length) {
    closing ??= setTimeout(() => {
      closing = undefined
      storage.remove('url_list')
    }, freshTime)
    return true
  }
  return fresh.has(path)
}
