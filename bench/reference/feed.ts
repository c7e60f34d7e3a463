/*
 * Mounts the feed once the address changes, not on loading.
 */
import { createApp } from 'vue'
import Feed from './Feed.vue'
import { whenAsked } from './whenAsked.ts'

whenAsked(() => createApp(Feed).mount('#app'))
