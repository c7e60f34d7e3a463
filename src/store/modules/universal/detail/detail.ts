import { defineStore } from 'pinia'
import { ref } from 'vue'
import { topRecord } from '@/record/openRecord.ts'
import { openRecord } from '@/record/recordRoute.ts'

/** The record that is open above all others, and the way to any. */
export const useUniversalDetail = defineStore('universal/detail/detail', () => {
  /** 1 after a change that lists must show; the list that reloads clears it. */
  const refresh = ref<1 | ''>('')

  const PAGE_REFRESH = (value: 1 | '') => void (refresh.value = value)
  const PAGE_REFRESH_EMPTY = () => PAGE_REFRESH('')

  return { record: topRecord, GO_DETAIL: openRecord, refresh, PAGE_REFRESH, PAGE_REFRESH_EMPTY }
})
