import { followPhone } from './call.ts'
import { onEvent } from '@/platform/index.ts'

/** Follows the calls of the phone until the returned function is called. */
export const monitorPhoneRecording = () => onEvent('callState', followPhone)
