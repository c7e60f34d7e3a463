import { storage } from './storage.ts'
import { restart } from '@/platform/index.ts'

/** Each is a class of the style sheet that sets the accent colours. */
export const themes = ['theme-a', 'theme-c', 'theme-d'] as const

export type Theme = typeof themes[number]

const isDark = () => storage.get('gtheme') === 'theme-dark'

export const presentTheme = (): Theme => themes.find(each => each === storage.get('app-theme')) ?? 'theme-d'

export function applyThemes() {
  document.documentElement.classList.add(presentTheme())
  showDark(isDark())
}

/** The second class is the control library's own. */
export function showDark(dark: boolean) {
  for (const each of ['theme-dark', 'van-theme-dark']) document.documentElement.classList.toggle(each, dark)
  document.querySelector('meta[name="theme-color"]')!.setAttribute('content', dark ? '#222222' : '#ffffff')
}

export function setTheme(theme: Theme) {
  storage.set('app-theme', theme)
  void restart()
}

export function switchThemeAuto() {
  storage.set('gtheme', isDark() ? 'theme-default' : 'theme-dark')
  void restart()
}
