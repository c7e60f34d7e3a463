/*
 * Mounts the list once the address changes, not on loading.
 */
import { createApp } from 'vue'
import List from './List.vue'
import { whenAsked } from './whenAsked.ts'

whenAsked(() => createApp(List).mount('#app'))
