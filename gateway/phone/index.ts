import { createApp } from 'vue'
import { connectCamera } from './camera.ts'
import { messenger } from './messenger.ts'
import { connectCallCentre, phone } from './phone.ts'
import { connectPosition } from './position.ts'
import SamplePhone from './SamplePhone.vue'
import { connectMessengerApp, connectPhone } from '@/platform/index.ts'

// Plays the phone for a client in a browser: permissions, places, calls, the call log and recordings.
connectPhone(phone)
connectMessengerApp(messenger)
connectCamera()
connectPosition()
connectCallCentre()
document.cookie = `timeZone=${Intl.DateTimeFormat().resolvedOptions().timeZone}; path=/`
createApp(SamplePhone).mount(document.body.appendChild(document.createElement('div')))
