import { onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { rememberUser, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import { hasSim, keepPage, onShow, pause, toast, usePage, whileLoading } from '@/platform/index.ts'
import type { Draft } from '@/posts/draft.ts'
import { draftAbout } from '@/posts/openDraft.ts'
import { saveDraft } from '@/posts/saveDraft.ts'
import { req_OutCall } from '@/services/customerGrid.ts'
import { type FeedMenu, req_GetEventNavMenus } from '@/services/event/lookups.ts'
import { uploadFile } from '@/services/upload.ts'
import { useUniversalDetail } from '@/store/modules/universal/detail/detail/index.ts'
import { type Call, chooseNumber, dropCall, expectCall, mayDial, newCall, placeCall } from '@/utils/calls/call.ts'
import { traceCall } from '@/utils/calls/trace.ts'
import type { Named } from '@/utils/choosePeople.ts'

/** A call with what becomes of it. */
export interface DialledCall extends Call {
  /** The follow-up; a typed number has none. */
  draft?: Draft
  /** It was saved or skipped, or the user put it away without a word. */
  followUp: 'open' | 'settled' | 'left'
  /** Of its recording. */
  storing?: 'running' | 'failed' | 'done'
  /** Settles with the last try to store it. */
  stored?: Promise<unknown>
}

interface DiallingPage {
  /** The company's call centre connects the call, where there is one. */
  usesCentre?: () => boolean
  /** Calls are traced by customer, and their recordings stored. */
  isRun?: boolean
  ended?: (call: DialledCall) => void
}

/** After the first one. */
const uploadTries = 3
/** A follow-up waits so long for the recording of its call. */
const longestWait = 10_000

/** Calls from a page, one after the other: dialled, followed up, ended, filed. */
export function useDialling({ usesCentre = () => true, isRun = false, ended: onEnd }: DiallingPage) {
  const page = usePage()
  const detail = useUniversalDetail()
  const call = shallowRef<DialledCall>()
  /** The follow-up is being written. */
  const isWriting = ref(false)
  let isGone = false

  let menu: FeedMenu | undefined
  const loadMenu = async () => menu ??= (await req_GetEventNavMenus()).data?.[0]

  const isCentre = () => String(signedInUser()?.enableCallCenter) === 'true' && usesCentre()

  /** True when the phone, or the call centre, has taken the call. */
  async function dial(text: string, customer?: Named): Promise<boolean> {
    const number = await chooseNumber(text)
    if (!number || !mayDial()) return false
    const next = reactive<DialledCall>({ ...newCall(number, { customer, index: isRun ? customer?.id : 0 }), followUp: customer ? 'open' : 'settled' })
    const ended = await (isCentre() ? connect(next) : place(next))
    if (!ended) return false
    if (customer) next.draft = draftAbout({ entity: 'Account', ...customer }, 'Activity', await loadMenu() ?? { menuURL: '', menuLabel: '' })
    call.value = next
    isWriting.value = !!customer && !storage.get('auto_save') && !isGone
    if (isWriting.value) next.draft!.page = page
    void finish(next, ended.ended)
    return true
  }

  function place(next: DialledCall) {
    traceStart(next)
    return placeCall(next, () => detail.keepCall(next))
  }

  async function connect(next: DialledCall): Promise<{ ended: Promise<void> } | null> {
    if (!hasSim()) return tell('请插入手机电话卡')
    const ended = expectCall(next, () => detail.keepCall(next))
    // Phones pass over blanks and words by themselves, call centres refuse them.
    const callee = next.number.replace(/[^\d+*/-]/g, '')
    const { success, reason, msg } = await whileLoading('呼叫中...', () =>
      keepPage(page, req_OutCall({ callee, accountId: next.customer?.id ?? next.number })))
    if (!success) toast(msg)
    // A call centre that answers too late may still connect the call.
    if (!success && reason !== 'timeout') {
      dropCall(next)
      return null
    }
    next.start = Date.now()
    traceStart(next)
    return { ended }
  }

  function traceStart({ index, customer, number }: DialledCall) {
    if (!isRun) return
    traceCall(index, `1.客户名称：${customer?.name ?? ''}`)
    traceCall(index, `2.电话号码：${number}`)
  }

  /** A call is filed wherever the user has gone by then. */
  async function finish(ending: DialledCall, ended: Promise<void>) {
    const isSameUser = rememberUser()
    await ended
    if (!isSameUser()) return
    onEnd?.(ending)
    const path = isRun ? await (ending.stored = storeRecording(ending)) : ''
    if (!isSameUser()) return
    await detail.Add_CALL_RECORD(ending, path)
    if (ending.draft && storage.get('auto_save')) await followUpAlone(ending, ending.draft)
  }

  async function storeRecording(ending: DialledCall): Promise<string> {
    const { index, recording } = ending
    if (!recording) {
      traceCall(index, { key: '7.录音文件', value: '空', field: 'uploadRecording' })
      return ''
    }
    traceCall(index, { key: '7.开始监听录音文件上传,录音文件上传地址', value: recording.path, field: 'uploadRecording' })
    for (let left = uploadTries; ; left--) {
      const { path } = await upload(ending)
      if (path) traceCall(index, '8.录音文件上传完成')
      if (path || !left) return path
      toast('录音文件上传失败')
      traceCall(index, { key: '8.录音文件上传失败', value: '网络错误', field: 'uploadRecording' })
      await pause(1000)
    }
  }

  /** What is stored belongs to the follow-up, too. */
  async function upload(ending: DialledCall): Promise<{ path: string; msg: string }> {
    const { name, path: address } = ending.recording!
    ending.storing = 'running'
    const { success, data, msg } = await keepPage(page, uploadFile({ name, path: address, size: 1000 }))
    ending.storing = success ? 'done' : 'failed'
    if (success) ending.draft?.files.push({ address, path: data.urlForSave })
    return { path: success ? data.urlForSave : '', msg }
  }

  async function uploadAgain() {
    const { path, msg } = await whileLoading('正在上传', () => upload(call.value!))
    toast(path ? '录音上传成功' : msg)
  }

  /** What cannot be saved without a word is shown to the user. */
  async function followUpAlone(ending: DialledCall, draft: Draft) {
    draft.text = '电话跟进'
    if (await keepPage(page, save(draft))) ending.followUp = 'settled'
    else if (!isGone && call.value === ending) isWriting.value = true
  }

  /** The recording goes along, unless it takes long. The type may not have come while there was no network. */
  async function save(draft: Draft) {
    await Promise.race([call.value?.stored, pause(longestWait)])
    draft.type ||= (await loadMenu())?.menuURL ?? ''
    return saveDraft(draft)
  }

  function settle() {
    if (call.value) call.value.followUp = 'settled'
    isWriting.value = false
  }

  watch(isWriting, writes => {
    if (!writes && call.value?.followUp === 'open') call.value.followUp = 'left'
  })
  onShow(() => { void detail.fileCalls() })
  onScopeDispose(() => { isGone = true })
  void loadMenu()

  return { call, isWriting, isCentre, dial, save, settle, uploadAgain }
}
