import type { Component } from 'vue'

type Loader = () => Promise<{ default: Component }>

/** The files of all pages, by their place. */
export const pageFiles = import.meta.glob<{ default: Component }>([
  '/src/views/**/*.vue', '/src/renderer/views/**/*.vue', '!**/_components/**', '!/src/views/login/login.vue',
]) as Record<string, Loader>
