import './styles/tokens.css'
import './styles/base.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { storage } from '@/core/storage.ts'
import { startPages } from '@/platform/index.ts'

// The icons' class table comes beside the first page, which does not wait for it.
void import('./styles/iconfont.css')
await storage.open()
startPages([
  { path: 'views/testindex/index', title: '首页', tab: true, ownHeader: true },
  { path: 'views/my/about', title: '关于' },
], 'views/testindex/index')
createApp(App).use(createPinia()).mount('#app')
