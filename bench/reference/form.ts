/*
 * Mounts the form once the address changes, not on loading.
 */
import { createApp } from 'vue'
import Form from './Form.vue'
import { whenAsked } from './whenAsked.ts'

whenAsked(() => createApp(Form).mount('#app'))
