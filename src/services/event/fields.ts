// What the feed asks of each kind of record. The server is sent the names in this order, repeated ones included.

const names = (text: string) => text.trim().split(/\s+/)

/**
 * Splitting at runs of whitespace lets the list wrap over lines freely, but a name must not itself
 * hold a space. In feed.ts it serves "Fresh" items, and "Activity" ones too when they are asked
 * for through req_GetQueryListView.
 */
export const postFields = names(`
  location content createdOn modifiedOn systemTypeCode principalId voiceFileUrl photoFileUrl attachmentFileUrl
  reminderTime owningUser endTime beginTime commentCount sharingCount todoCount taskCount likeCount
  attachmentCount locationData tags createdBy reminderMinutes accountId.shortName owningUser goldRewardCount
  deadline freshType askRewardValue askRewardUser voteOptions voteType voteMultLimit votePrivate voteDeadline
  noticeIsReceipt noticeDeadline reportApprover reportStartTime reportEndTime reportStatus askUserAndUnit
  voteUserAndUnit voteSuccessUserAndUnit noticeUserAndUnit noticeReceiptUserAndUnit noticeReadUserAndUnit
  noticeDeadlineSel reportTimeSel
`)

/**
 * req_GetQueryListView2 sends this list for whatever entity it is given, and req_GetQueryListView
 * falls back to it for names other than "Fresh" and "Activity".
 */
export const followUpFields = names(`
  contactId accountId location content finished createdOn modifiedOn systemTypeCode principalId voiceFileUrl
  photoFileUrl attachmentFileUrl reminderTime owningUser endTime beginTime commentCount sharingCount todoCount
  taskCount likeCount attachmentCount locationData trackProgress principalId tags createdBy reminderMinutes
  accountId.shortName relatedActivityId.content relatedActivityId.createdBy relatedActivityId
  relatedActivityId.createdOn relateId relateRecordContent relatedActivityId.systemTypeCode
  relatedActivityId.owningUser systemTypeCode owningUser goldRewardCount
`)

/**
 * The spread makes a new array, so followUpFields itself stays as it is. comment_GetQueryListView
 * asks for this longer list when the entity is "Activity".
 */
export const followUpFieldsWithProgress = [...followUpFields, 'relateEntityTrackProgress']

/**
 * req_GetQueryListView1 sends these names whatever its entity name is.
 */
export const approvalFields = names(`
  approvalId accountId contactId approverId content location locationData voiceFileUrl photoFileUrl
  attachmentFileUrl beginTime endTime travelCity approvalHours approvalAmount commentCount finished sharingCount
  historyCount tags createdOn createdBy owningUser isPrivate systemTypeCode relateId relateRecordContent
`)

export const expenseFields = names('expenseItemId itemName itemAmount description')
