import './platform/missing.ts'
import './styles/tokens.css'
import './styles/base.css'
import './styles/iconfont.css'
import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { connectAccount } from './account.ts'
import App from './App.vue'
import { launch } from './launch.ts'
import BaseWait from '@/components/base/BaseWait.vue'
import { appConfig } from '@/core/appConfig.ts'
import { logError, logUncaughtErrors } from '@/core/errorLog.ts'
import { failedText } from '@/core/request/types.ts'
import { routes } from '@/core/routes.ts'
import { beginVisit, resumeSession, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { applyThemes } from '@/core/themes.ts'
import { sharedPages, visitIn } from '@/core/visit.ts'
import { navigateTo, openAddresses, setTabBar, startPages, toast } from '@/platform/index.ts'
import { useLogin } from '@/store/modules/login/index.ts'
import { takeMessengerCode } from '@/store/modules/login/messenger.ts'

logUncaughtErrors()
applyThemes()
await storage.open()
const pinia = createPinia()
setActivePinia(pinia)
connectAccount()
const visit = visitIn([location.hash, ...openAddresses()])
const code = visit ? null : takeMessengerCode()
if (visit) beginVisit(visit)
else if (code) await useLogin().isBindingEnterpriseWeChat({ code, isSkip: false })
else resumeSession()
launch()
setTabBar(appConfig.tabBar.tabs, {
  ...appConfig.tabBar.middleButton,
  tap: () => navigateTo({ path: '/views/ai/index' }),
})

/** Beside the sign-in pages, these open for everybody. */
const openPages = ['views/register/index', 'views/previewInfo/index']

const app = createApp(App).use(pinia)
/** Vue's names for what the user has begun: while it is developed, and as it is built. */
const begunByUser = /event handler$|#runtime-[56]$/
app.config.errorHandler = (error, _component, where) => {
  logError(error, where)
  if (begunByUser.test(where)) toast(failedText)
}
startPages(routes, {
  home: () => visit ? sharedPages.first : signedInUser() ? appConfig.entryPage : appConfig.signInPage,
  // The sign-in page ends a session; a bookmark of it must not.
  allows: ({ path }) => visit ? path.startsWith(sharedPages.folder) : signedInUser() ? path !== appConfig.signInPage
    // A shared link that is pasted over the sign-in page begins a visit there.
    : path.startsWith('views/login/') || openPages.includes(path) || !!visitIn([location.hash]),
  missing: () => toast('页面不存在'),
  waits: BaseWait,
})
app.mount('#app')
