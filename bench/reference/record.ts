/*
 * Mounts the record once the address changes, not on loading.
 */
import { createApp } from 'vue'
import Record from './Record.vue'
import { whenAsked } from './whenAsked.ts'

whenAsked(() => createApp(Record).mount('#app'))
