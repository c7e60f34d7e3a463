import { defineStore } from 'pinia'
import { useCommunalHome } from '../../../communal/home/home/index.ts'
import { useCalls } from './calls.ts'
import { onSessionReset } from '@/core/session.ts'
import type { RecordList } from '@/record/list/createRecordList.ts'

/** What outlives the lists of records, and what all pages share about them. */
export const useUniversalHome = defineStore('universal/home/home', () => {
  const calls = useCalls()

  /** By the address of their page. Pages that lead there again may ask for the list as it was: `resumes`. */
  const closedLists = new Map<string, RecordList>()

  function RESET_CACHE_DATA() {
    closedLists.clear()
    useCommunalHome().RESET_CACHE_DATA()
  }

  onSessionReset(() => {
    RESET_CACHE_DATA()
    calls.emptyCalls()
  })

  return { closedLists, RESET_CACHE_DATA, ...calls }
})
