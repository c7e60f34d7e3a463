import type { Component } from 'vue'
import { appConfig } from '@/core/appConfig.ts'
import SignIn from '@/views/login/login.vue'

type Loader = () => Promise<{ default: Component }>

const files = import.meta.glob<{ default: Component }>([
  '/src/views/**/*.vue', '/src/renderer/views/**/*.vue', '!**/_components/**', '!/src/views/login/login.vue',
]) as Record<string, Loader>

/** Beside the sample organisation, a sample phone plays what a browser lacks; its module runs once. */
const connectSamplePhone = () => import.meta.env.VITE_SERVER_ADDRESS ? undefined : import('@gateway/phone/index.ts')

/** The first page of a new user is the only one that must open when nothing else does. */
const loaded = new Map<string, Component>([[appConfig.signInPage, SignIn]])

/** The page of a route: the file at its path, else the notice that the phone shows none. One that is there is drawn at once. */
export const loadPage = (path: string): Component | Promise<Component> => loaded.get(path) ?? bringPage(path)

async function bringPage(path: string): Promise<Component> {
  const load = files[`/src/${path}.vue`] ?? files['/src/views/error/notHere.vue']!
  const [page] = await Promise.all([load(), import('./styles/icons.ts'), connectSamplePhone()])
  loaded.set(path, page.default)
  return page.default
}
