import { get } from '@/core/request/service.ts'

export interface UnreadCounts {
  needCount: number | string
  workCount: number | string
}

export const req_GetUnReadMessageCount = (times: number) =>
  get<UnreadCounts>('/gw/message/GetUnReadMessageCount', { times })
