import { get } from '@/core/request/service.ts'
import type { StoredValues } from '@/core/storage.ts'

export const req_GetUnReadMessageCount = (times: number) =>
  get<StoredValues['count']>('/gw/message/GetUnReadMessageCount', { times })
