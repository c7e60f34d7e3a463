import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { AppMenuItem } from './menu.ts'
import { signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Each user's home apps, the settings tile last. */
    app_list: Record<string, AppMenuItem[]>
  }
}

/** The apps that a user may open. */
export const useHomeHome = defineStore('home/home', () => {
  const app_list = ref<AppMenuItem[]>([])

  function setAppList(apps: AppMenuItem[]) {
    app_list.value = apps
    const user = signedInUser()
    if (user) storage.set('app_list', { ...storage.get('app_list'), [user.userId]: apps })
  }

  return { app_list, setAppList }
})
