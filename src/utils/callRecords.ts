import { timeFormat } from './dates.ts'
import { requestPermissions } from './permissions/index.ts'
import { storage } from '@/core/storage.ts'
import { type PhoneCall, type PhoneFile, thePhone } from '@/platform/index.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** The time in the newest call recording's name, and where the recording lies. */
    newest: string
    local_path: string
    /** The phone runs HarmonyOS. */
    isSelectCall: boolean
  }
}

/** Writes a line into the log by which call problems are traced. */
export type Trace = (line: string | { key: string; value: string }) => void

const folders: Record<string, string> = {
  XIAOMI: 'MIUI/sound_recorder/call_rec/',
  HUAWEI: 'Sounds/CallRecord/',
  CMDC: 'Sounds/CallRecord/',
  OPPO: 'Music/Recordings/Call Recordings/',
}

/** Finds the newest call recording and keeps its time and place. */
export async function getDirFile(trace: Trace): Promise<void> {
  const phone = thePhone()
  if (!phone) return
  const folder = `/storage/emulated/0/${folders[phone.brand] ?? ''}`
  trace(`4.开始查找录音${folder},系统:${phone.brand}`)
  const files = await phone.listFolder(folder).catch(() => null)
  if (!files) return trace('5.访问指定目录失败，请前往设置切换系统')
  const newest = newestRecording(files, phone.brand)
  if (!newest) return
  storage.set('newest', newest.stamp)
  storage.set('local_path', newest.path)
  trace('5.录音文件查找结束')
}
