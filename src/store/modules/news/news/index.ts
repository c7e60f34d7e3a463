import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { useHomeHome } from '../../home/home/index.ts'
import { onSessionReset } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import { rememberPage, setAppBadge } from '@/platform/index.ts'
import { showRecord } from '@/record/route/showRecord.ts'
import {
  messageKinds, type MessageTab, req_GetUnReadMessageCount, req_SetMessageAllIsRead, req_SetMessageIsRead, type WorkMessage,
} from '@/services/messages.ts'
import { getQuoteTitle } from '@/utils/repeatLibrary/quoteTitle.ts'

const posts = ['Approval', 'Activity', 'Fresh', 'AttendanceAppeal']

const countNames = { work: 'workCount', oa: 'needCount' } as const

/** The user's messages, of which pages show some. The server counts the unread ones, however few are shown. */
export const useNews = defineStore('news/news', () => {
  const counts = ref(storage.get('count'))
  onSessionReset(() => { counts.value = undefined })
  const unreadIn = (tab: MessageTab) => Number(counts.value?.[countNames[tab]] ?? 0)
  const unread = computed(() => unreadIn('work') + unreadIn('oa'))
  watch(unread, setAppBadge, { immediate: true })

  async function MESSAGE_COUNT() {
    const { success, data } = await req_GetUnReadMessageCount(Date.now())
    if (!success) return
    storage.set('count', data)
    counts.value = data
  }

  async function READ_MESSAGE({ messageId, messageType }: { messageId: string; messageType: string }) {
    await req_SetMessageIsRead(messageId, messageType)
    await MESSAGE_COUNT()
  }

  async function ALL_IS_READ(): Promise<true | null> {
    const { success, msg } = await req_SetMessageAllIsRead()
    if (!success) return tell(msg)
    counts.value = { workCount: 0, needCount: 0 }
    void MESSAGE_COUNT()
    return true
  }

  /** Shows what a message is about, if the user may see it. */
  async function openMessage({ msgId, msgType, entityName, entityLabel, relatedId, unRead }: WorkMessage) {
    const tab = msgType in messageKinds.work ? 'work' : 'oa'
    // A tap is counted at once.
    if (unRead && unreadIn(tab)) counts.value = { ...counts.value!, [countNames[tab]]: unreadIn(tab) - 1 }
    void READ_MESSAGE({ messageId: msgId, messageType: msgType })
    const isStillHere = rememberPage()
    // Who comes here right from a notice has no apps on the phone yet.
    if (!storage.get('allAppList')) await useHomeHome().getAppList()
    if (!isStillHere() || !posts.includes(entityName) && !getQuoteTitle({ to: entityName }).menuName) return
    await showRecord({ entity: entityName, entityId: relatedId, name: entityLabel })
  }

  return { unread, unreadIn, MESSAGE_COUNT, READ_MESSAGE, ALL_IS_READ, openMessage }
})
