import './styles/tokens.css'
import './styles/base.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { appConfig } from '@/core/appConfig.ts'
import { routes } from '@/core/routes.ts'
import { keepSession, resumeSession, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { applyThemes } from '@/core/themes.ts'
import { navigateTo, setTabBar, startPages } from '@/platform/index.ts'
import { sessionKeeper } from '@/store/modules/login/keeper.ts'

applyThemes()
// The icons' class table comes beside the first page, which does not wait for it.
void import('./styles/iconfont.css')
await storage.open()
keepSession(sessionKeeper)
resumeSession()
setTabBar(appConfig.tabBar.tabs, {
  icon: appConfig.tabBar.middleButton.icon,
  label: 'AI机器人',
  tap: () => navigateTo({ path: '/views/ai/index' }),
})
startPages(routes, {
  home: () => signedInUser() ? appConfig.entryPage : 'views/login/login',
  allows: ({ path }) => !!signedInUser() || path.startsWith('views/login/') || path === 'views/register/index',
})
createApp(App).use(createPinia()).mount('#app')
