import { timeFormat } from '../dates.ts'
import { requestPermissions } from '../permissions/index.ts'
import { traceCall } from './trace.ts'
import { type PhoneCall, thePhone } from '@/platform/index.ts'

const types: Record<PhoneCall['type'], string> = {
  incoming: ' 呼入 ', outgoing: ' 呼出 ', missed: ' 未接 ', rejected: ' 挂断 ',
}

const longestLog = 51

export async function getcallState(): Promise<void> {
  const calls = await thePhone()?.readCallLog().catch(() => []) ?? []
  calls.slice(0, longestLog).forEach(({ name, number, start, seconds, type }, index) => {
    traceCall(index + 1, { key: '联系人的姓名', value: name })
    traceCall(index + 1, { key: '联系人电话', value: number })
    traceCall(index + 1, { key: '呼入或呼出时间', value: timeFormat(start, 6) })
    traceCall(index + 1, { key: '通话时长', value: String(seconds) })
    traceCall(index + 1, { key: '类型', value: types[type] })
  })
}

export async function get_READ_CALL_LOG(): Promise<void> {
  if (await requestPermissions('READ_CALL_LOG') === 1) await getcallState()
}
