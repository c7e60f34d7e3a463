import { globalData } from '@/core/globalData.ts'
import { storage } from '@/core/storage.ts'
import { onEvent, thePhone } from '@/platform/index.ts'
import { useUniversalDetail } from '@/store/modules/universal/detail/detail/index.ts'
import { useUniversalHome } from '@/store/modules/universal/home/home/index.ts'
import { getDirFile, type TraceLine } from '@/utils/callRecords.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** There while a page is open that dials and files calls. */
    pageName: 'toCallList'
  }
}

const trace = (value: TraceLine, index = globalData.callRecordIndex) => useUniversalHome().UPDATE_CALL_RECORD({ index, value })

/** Follows the calls of the phone until the returned function is called. */
export function monitorPhoneRecording(): () => void {
  /** It rang since the last call: this one is incoming. */
  let rang = false
  return onEvent('callState', state => {
    if (state === 'offHook') trace('3.电话监听开始')
    if (state === 'ringing') rang = true
    if (state !== 'idle') return
    if (!rang) void endOutgoingCall()
    rang = false
  })
}

/** Keeps what the page that dialled needs to file the call. */
async function endOutgoingCall() {
  const call = globalData.callRecordIndex
  const detail = useUniversalDetail()
  trace('4.电话监听结束', call)
  detail.curDateTime = Date.now()
  detail.localCall = thePhone()?.lineNumber.replace(/^\+?86/, '') ?? ''
  await getDirFile(line => trace(line, call))
  if (storage.get('pageName') === 'toCallList') detail.ADD_PHONE_FOLLOWUP_TYPE('endOfCall')
}
