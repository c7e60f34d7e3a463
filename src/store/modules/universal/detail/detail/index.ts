import { defineStore } from 'pinia'
import { ref } from 'vue'
import { topRecord } from '@/record/page/openRecord.ts'
import { showRecord } from '@/record/route/showRecord.ts'

/** The record that is open above all others, and the way to any; what the last call from this phone left. */
export const useUniversalDetail = defineStore('universal/detail/detail', () => {
  /** When the call ended, in milliseconds, and the phone's own number where the phone knows it. */
  const curDateTime = ref(0)
  const localCall = ref('')
  /** "endOfCall" until the page that dialled has taken notice. */
  const addPhoeFollowupType = ref('')
  const ADD_PHONE_FOLLOWUP_TYPE = (type: 'endOfCall' | '') => { addPhoeFollowupType.value = type }

  return { record: topRecord, GO_DETAIL: showRecord, curDateTime, localCall, addPhoeFollowupType, ADD_PHONE_FOLLOWUP_TYPE }
})
