import { ref } from 'vue'
import { onSessionReset } from '@/core/session.ts'

export type TraceLine = string | { key: string; value?: string; field?: string }

/** For tracing problems with calls, by the `index` of the call. */
export const callTrace = ref<Record<string, TraceLine[]>>({})

export const traceCall = (index: number | string, line: TraceLine) => void (callTrace.value[index] ??= []).push(line)

export const emptyTrace = () => { callTrace.value = {} }

onSessionReset(emptyTrace)
