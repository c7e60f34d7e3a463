import { followPhone } from './call.ts'
import { onEvent } from '@/platform/index.ts'

/** Returns what ends it. */
export const monitorPhoneRecording = () => onEvent('callState', followPhone)
