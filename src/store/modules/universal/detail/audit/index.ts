import { defineStore } from 'pinia'
import { computed } from 'vue'
import { topRecord } from '@/record/page/openRecord.ts'

/** The approval of the record that is open above all others. */
export const useAudit = defineStore('universal/detail/audit', () => ({ approval: computed(() => topRecord.value?.approval) }))
