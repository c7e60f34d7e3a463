import { followPhone } from './call.ts'
import { onEvent } from '@/platform/index.ts'

export const monitorPhoneRecording = () => onEvent('callState', followPhone)
