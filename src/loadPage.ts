import type { Component } from 'vue'

type Loader = () => Promise<{ default: Component }>

const files = import.meta.glob<{ default: Component }>(['/src/views/**/*.vue', '/src/renderer/views/**/*.vue', '!**/_components/**']) as Record<string, Loader>

/** The page of a route: the file at its path, else the notice that it is in preparation. */
export async function loadPage(path: string): Promise<Component> {
  const load = files[`/src/${path}.vue`] ?? files['/src/views/error/inPreparation.vue']!
  return (await load()).default
}
