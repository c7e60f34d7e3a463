/*
 * Mounts the sign-in page on loading, without waiting for the address.
 */
import { createApp } from 'vue'
import SignIn from './SignIn.vue'

createApp(SignIn).mount('#app')
