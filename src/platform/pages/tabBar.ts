/*
 * Holds what the tab bar shows in one reactive object, which setTabBar fills in place so that
 * readers follow.
 */
import { reactive } from 'vue'
import type { TabItem } from './route.ts'

export interface MiddleButton { icon: string; label: string; tap?: () => void }

export const tabBar = reactive({
  items: [] as readonly TabItem[],
  middle: null as MiddleButton | null,
})

export const setTabBar = (items: readonly TabItem[], middle: MiddleButton) => void Object.assign(tabBar, { items, middle })
