import { ref } from 'vue'
import { onSessionReset } from '@/core/session.ts'

/** A step of a call, alone or with what it brought. */
export type TraceLine = string | { key: string; value?: string; field?: string }

/** The log by which problems with calls are traced, by the index of the call. */
export const callTrace = ref<Record<string, TraceLine[]>>({})

export const traceCall = (index: number | string, line: TraceLine) => void (callTrace.value[index] ??= []).push(line)

export const emptyTrace = () => { callTrace.value = {} }

onSessionReset(emptyTrace)
