import { get, post } from '@/core/request/service.ts'
import type { StoredValues } from '@/core/storage.ts'

/** The kinds of messages by their tab: what happened, and what waits for the user. */
export const messageKinds = {
  work: { Audit: '审批结果', Assign: '分配', Share: '共享', Mention: '提到我的' },
  oa: { Submit: '待我审批', Refuse: '待重新提交' },
} as const

export type MessageTab = keyof typeof messageKinds

export type MessageKind = { [Tab in MessageTab]: keyof (typeof messageKinds)[Tab] }[MessageTab]

export interface WorkMessage {
  msgId: string
  msgType: MessageKind
  /** The record that the message is about. */
  entityName: string
  entityLabel: string
  relatedId: string
  content: string
  createdOn: string
  unRead: boolean
}

/** Without it, messages of both tabs and all days. */
export interface MessageFilter {
  tab_value?: MessageTab
  /** 0 today, 1 this week, 3 this month. */
  dateFilterValue?: 0 | 1 | 3 | ''
  /** Milliseconds, as is `endDate`; both days belong to the range. */
  startDate?: number | ''
  endDate?: number | ''
}

/** The newest first; an empty type stands for all of them. */
export const req_work_messages = (
  messageType: string, firstResult: number, maxResults: number, isUnRed: boolean, times: number, filter?: MessageFilter,
) => get<WorkMessage[]>('/gw/message/GetMessageNotificationsByTypeNew', {
  messageType, firstResult, maxResults, isUnRed, times, ...filter,
}, [{ content: '', createdOn: '', unRead: false }])

/** `workCount` counts the tab "work", `needCount` the tab "oa". */
export const req_GetUnReadMessageCount = (times: number) =>
  get<StoredValues['count']>('/gw/message/GetUnReadMessageCount', { times }, {})

export const req_SetMessageIsRead = (messageId: string, messageType: string) =>
  post('/gw/message/SetMessageIsRead', { messageId, messageType })

export const req_SetMessageAllIsRead = () => post('/gw/message/SetMessageAllIsRead')
