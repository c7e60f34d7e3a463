/*
 * When a call of this page has ended, fetches the event menus and passes the first one to
 * `writeAbout` with the recording. If the page is hidden then, the call waits until it shows.
 */
import { onScopeDispose } from 'vue'
import type { OpenRecord } from './openRecord.ts'
import { writeAbout } from './writeAbout.ts'
import { onEvent, onShow, toast, usePage } from '@/platform/index.ts'
import { req_GetEventNavMenus } from '@/services/event/lookups.ts'
import type { Call } from '@/utils/calls/call.ts'

export function followCalls(record: OpenRecord) {
  const page = usePage()
  let ended: Call | undefined

  async function write() {
    if (!ended || !page.visible) return
    const { recording } = ended
    // Cleared before the request, so that `onShow` cannot take up the same call again.
    ended = undefined
    const { success, data, msg } = await req_GetEventNavMenus()
    if (!success) return toast(msg)
    if (data?.[0] && page.visible) writeAbout(record, 'Activity', data[0], recording)
  }

  onScopeDispose(onEvent('callEnded', call => {
    if (call.page.key !== page.key) return
    ended = call
    void write()
  }))
  onShow(write)
}
