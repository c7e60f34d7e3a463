/*
 * Holds two lists from the server for pages to offer: the organisation's entities, and the menu
 * split into grouped and single entries. `PERSON_LIST` fills the first and `PERSON_HOME` the other
 * two. A failed request leaves the earlier lists standing, and a session reset empties them.
 */
import { ref } from 'vue'
import type { MenuEntry } from '@/core/menu.ts'
import { onSessionReset } from '@/core/session.ts'
import { toast } from '@/platform/index.ts'
import { req_getEntitys, req_GetMenu } from '@/services/home/workbench.ts'

const notAlone = new Set(['Home', 'Report', 'manageUser'])
const notInGroups = new Set([
  'e__kcydjl', 'EventCalendar', 'FreshStatistics', 'Analysis', 'CallRecord', 'ManageUser', 'Report', 'SmsMain', 'Task',
])

/** The menu as the server groups it, and the entities of the organisation, for pages that offer them. */
export function useEntityMenu() {
  const person_list = ref<object[]>([])
  const home_list = ref<MenuEntry[]>([])
  /** The entries that stand in no group. */
  const arr = ref<MenuEntry[]>([])
  onSessionReset(() => {
    for (const list of [person_list, home_list, arr]) list.value = []
  })

  async function PERSON_LIST() {
    const { success, data } = await req_getEntitys()
    if (success) person_list.value = data
  }

  async function PERSON_HOME() {
    const { success, data, msg } = await req_GetMenu()
    if (!success) return toast(msg)
    const menu = data ?? []
    // Only entries without a `children` value count as single; an empty array is still a group.
    // Single entries also stay in `home_list`, unfiltered, so 'Home' is missing here but present
    // there.
    arr.value = menu.filter(({ children, menuName }) => !children && !notAlone.has(menuName))
    home_list.value = menu.map(entry => entry.children
      ? { ...entry, children: entry.children.filter(({ menuName }) => !notInGroups.has(menuName)) }
      : entry)
  }

  return { person_list, home_list, arr, PERSON_LIST, PERSON_HOME }
}
