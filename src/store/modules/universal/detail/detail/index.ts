import { defineStore } from 'pinia'
import { topRecord } from '@/record/openRecord.ts'
import { openRecord } from '@/record/recordRoute.ts'

/** The record that is open above all others, and the way to any. */
export const useUniversalDetail = defineStore('universal/detail/detail', () => ({ record: topRecord, GO_DETAIL: openRecord }))
