import { createApp } from 'vue'
import { connectCamera } from './camera.ts'
import { phone } from './phone.ts'
import { connectPosition } from './position.ts'
import SamplePhone from './SamplePhone.vue'
import { connectPhone } from '@/platform/index.ts'

// Plays the phone for a client in a browser: permissions, places, calls, the call log and recordings.
connectPhone(phone)
connectCamera()
connectPosition()
createApp(SamplePhone).mount(document.body.appendChild(document.createElement('div')))
