import type { Component } from 'vue'
import { appConfig } from '@/core/appConfig.ts'
import SignIn from '@/views/login/login.vue'

/** Beside the sample organisation, a sample phone plays what a browser lacks; its module runs once. */
const connectSamplePhone = () => import.meta.env.VITE_SERVER_ADDRESS ? undefined : import('@gateway/phone/index.ts')

/** The first page of a new user is the only one that must open when nothing else does. */
const loaded = new Map<string, Component>([[appConfig.signInPage, SignIn]])

/** The page of a route: the file at its path, else the notice that the phone shows none. One that is there is drawn at once. */
export const loadPage = (path: string): Component | Promise<Component> => loaded.get(path) ?? bringPage(path)

async function bringPage(path: string): Promise<Component> {
  const [page] = await Promise.all([loadFile(path), import('./styles/icons.ts'), connectSamplePhone()])
  loaded.set(path, page.default)
  return page.default
}

/** The list of all pages is long, and of no use to whoever signs in. */
async function loadFile(path: string) {
  const { pageFiles } = await import('./pageFiles.ts')
  return (pageFiles[`/src/${path}.vue`] ?? pageFiles['/src/views/error/notHere.vue']!)()
}
