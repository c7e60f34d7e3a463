import { createApp } from 'vue'
import Feed from './Feed.vue'

createApp(Feed).mount('#app')
