export { readAddress, type Query, type Target } from './address.ts'
export { openAddresses } from './history.ts'
export { isAtText, isForWord, wordsCountAtOnce } from './keyboard.ts'
export { closeOnBack, closeOutside } from './layers.ts'
export {
  askOn, findPage, onBackPress, onceShown, onHide, onLoad, onPullDownRefresh, onReachBottom, onReady, onShow, onTabTap, onTitleButton, onUnload,
  type Page, usePage, useSubWindow,
} from './page.ts'
export { default as PageHost } from './PageHost.vue'
export type { RouteEntry, SubWindow, TabItem, TitleButton } from './route.ts'
export {
  closePage, currentPage, isAtWork, keepPage, navigateBack, navigateTo, pageBelow, pressBack, redirectTo, reLaunch, rememberPage, startPages,
  switchTab, untilGone,
} from './stack.ts'
export { setTabBar } from './tabBar.ts'
export { doubleTap, holdTaps } from './taps.ts'
export { default as TitleBar } from './TitleBar.vue'
