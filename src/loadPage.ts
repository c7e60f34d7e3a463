import type { Component } from 'vue'
import SignIn from '@/views/login/login.vue'

type Loader = () => Promise<{ default: Component }>

const files: Record<string, Loader> = {
  ...import.meta.glob<{ default: Component }>([
    '/src/views/**/*.vue', '/src/renderer/views/**/*.vue', '!**/_components/**', '!/src/views/login/login.vue',
  ]),
  // The first page of a new user, and the only one that must open when nothing else does.
  '/src/views/login/login.vue': async () => ({ default: SignIn }),
}

/** The page of a route: the file at its path, else the notice that it is in preparation. */
export async function loadPage(path: string): Promise<Component> {
  const load = files[`/src/${path}.vue`] ?? files['/src/views/error/inPreparation.vue']!
  return (await load()).default
}
