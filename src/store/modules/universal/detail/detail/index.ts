import { defineStore } from 'pinia'
import { Add_CALL_RECORD, fileCalls, keepCall } from './callRecords.ts'
import { topRecord } from '@/record/page/openRecord.ts'
import { showRecord } from '@/record/route/showRecord.ts'

/** The record that is open above all others, the way to any, and the calls that are filed. */
export const useUniversalDetail = defineStore('universal/detail/detail', () =>
  ({ record: topRecord, GO_DETAIL: showRecord, keepCall, Add_CALL_RECORD, fileCalls }))
