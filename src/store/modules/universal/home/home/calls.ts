import { ref } from 'vue'
import type { ListRecord } from '@/services/advQuery.ts'

/** A step of a monitored call, alone or with what it brought. */
export type CallLogEntry = string | { key: string; value?: string; field?: string }

/** The dial queue, the counters and the log of the call pages. */
export function useCalls() {
  const preselection = ref<ListRecord[]>([])
  const awaitDial = ref<ListRecord[]>([])
  const deWeight = ref(0)
  const deWeightDial = ref(-1)
  /** By the index of the call. */
  const callRecord = ref<Record<string, CallLogEntry[]>>({})

  function ADD_PRESELECTION(change: { type: 1; data: ListRecord[] } | { type?: 2; index: number }) {
    if (change.type === 1) preselection.value = change.data
    else preselection.value.splice(change.index, 1)
  }

  /** Parks the queue, or brings it back. */
  function SAVE_AWAIT_DIAL({ type, preselection: queue }: { type: boolean; preselection?: ListRecord[] }) {
    if (type) awaitDial.value = [...queue ?? preselection.value]
    else preselection.value = [...awaitDial.value]
  }

  /** Without an index and a value the log is emptied. */
  function UPDATE_CALL_RECORD({ index, value }: { index?: number | string; value?: CallLogEntry }) {
    if (index === undefined && !value) callRecord.value = {}
    else if (index !== undefined && value) (callRecord.value[index] ??= []).push(value)
  }

  return {
    preselection, awaitDial, deWeight, deWeightDial, callRecord, ADD_PRESELECTION, SAVE_AWAIT_DIAL, UPDATE_CALL_RECORD,
  }
}
