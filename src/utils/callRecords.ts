import { timeFormat } from './dates.ts'
import { requestPermissions } from './permissions/index.ts'
import { newestRecording, recordingFolder } from './recordings.ts'
import { storage } from '@/core/storage.ts'
import { type PhoneCall, thePhone } from '@/platform/index.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** The time in the newest call recording's name, and where the recording lies. */
    newest: string
    local_path: string
  }
}

/** A line of the log by which call problems are traced. */
export type TraceLine = string | { key: string; value: string }

/** Finds the newest call recording and keeps its time and place. */
export async function getDirFile(trace: (line: TraceLine) => void): Promise<void> {
  const phone = thePhone()
  if (!phone) return
  const folder = recordingFolder(phone.brand)
  trace(`4.开始查找录音${folder},系统:${phone.brand}`)
  const files = await phone.listFolder(folder).catch(() => null)
  if (!files) return trace('5.访问指定目录失败，请前往设置切换系统')
  const newest = newestRecording(files, phone.brand)
  if (!newest) return
  storage.set('newest', newest.stamp)
  storage.set('local_path', newest.file.path)
  trace('5.录音文件查找结束')
}

const types: Record<PhoneCall['type'], string> = {
  incoming: ' 呼入 ', outgoing: ' 呼出 ', missed: ' 未接 ', rejected: ' 挂断 ',
}

const longestLog = 51

/** Writes the phone's latest calls into the log, each under its number. */
export async function getcallState(trace: (call: number, line: TraceLine) => void): Promise<void> {
  const calls = await thePhone()?.readCallLog().catch(() => []) ?? []
  calls.slice(0, longestLog).forEach(({ name, number, start, seconds, type }, index) => {
    trace(index + 1, { key: '联系人的姓名', value: name })
    trace(index + 1, { key: '联系人电话', value: number })
    trace(index + 1, { key: '呼入或呼出时间', value: timeFormat(start, 6) })
    trace(index + 1, { key: '通话时长', value: String(seconds) })
    trace(index + 1, { key: '类型', value: types[type] })
  })
}

export async function get_READ_CALL_LOG(trace: (call: number, line: TraceLine) => void): Promise<void> {
  if (await requestPermissions('READ_CALL_LOG') === 1) await getcallState(trace)
}
