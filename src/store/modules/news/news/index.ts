import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { onSessionReset } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { openRecord } from '@/record/recordRoute.ts'
import { req_GetUnReadMessageCount, req_SetMessageIsRead, type WorkMessage } from '@/services/messages.ts'
import { getQuoteTitle } from '@/utils/repeatLibrary/quoteTitle.ts'

const posts = ['Approval', 'Activity', 'Fresh', 'AttendanceAppeal']

/** The user's messages, of which pages show some. */
export const useNews = defineStore('news/news', () => {
  const counts = ref(storage.get('count'))
  onSessionReset(() => { counts.value = undefined })
  const unread = computed(() => Number(counts.value?.workCount ?? 0) + Number(counts.value?.needCount ?? 0))

  async function MESSAGE_COUNT() {
    const { success, data } = await req_GetUnReadMessageCount(Date.now())
    if (!success) return
    storage.set('count', data)
    counts.value = data
  }

  async function READ_MESSAGE({ messageId, messageType }: { messageId: string; messageType: string }) {
    const { success } = await req_SetMessageIsRead(messageId, messageType)
    if (success) await MESSAGE_COUNT()
  }

  /** Shows what a message is about, if the user may see it. */
  function openMessage({ msgId, msgType, entityName, entityLabel, relatedId }: WorkMessage) {
    void READ_MESSAGE({ messageId: msgId, messageType: msgType })
    if (posts.includes(entityName) || getQuoteTitle({ to: entityName }).menuName) {
      void openRecord({ entity: entityName, entityId: relatedId, name: entityLabel })
    }
  }

  return { unread, MESSAGE_COUNT, READ_MESSAGE, openMessage }
})
