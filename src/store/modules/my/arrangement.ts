import { settingsTile, withSettingsTile } from '../home/home/menu.ts'
import type { BoardModules } from '../index/edit/index.ts'
import type { AppMenuItem } from '@/core/menu.ts'
import { isSame, joinLists } from '@/utils/joinLists.ts'
import { type DashboardModule, moduleKey } from '@/utils/tools/dashboard.ts'

/** The user's home apps and the cards of their boards, as the server keeps them. */
export interface HomeConfiguration {
  app_list_data?: AppMenuItem[] | ''
  module_list_data?: DashboardModule[] | BoardModules | ''
}

/** The same on the phone. */
export interface Arrangement {
  apps: AppMenuItem[]
  boards: BoardModules
}

/** What the user changed on this phone goes into what is stored; what they changed on another one stays. */
export function mergeArrangement(before: Arrangement, mine: Arrangement, stored: HomeConfiguration): HomeConfiguration {
  const { app_list_data: apps = mine.apps, module_list_data: cards = mine.boards } = stored
  const boards: BoardModules = Array.isArray(cards) ? { index: cards } : { ...cards || undefined }
  for (const [board, modules] of Object.entries(mine.boards)) {
    const old = before.boards[board]
    if (modules && !isSame(old, modules)) boards[board] = join(old || [], modules, boards[board] || [], moduleKey)
  }
  const isArranged = !isSame(before.apps, mine.apps)
  const [had, has, there] = [before.apps, mine.apps, apps || []].map(withoutTile) as [AppMenuItem[], AppMenuItem[], AppMenuItem[]]
  return {
    app_list_data: isArranged ? withSettingsTile(join(had, has, there, ({ menuName }) => menuName)) : apps,
    module_list_data: boards,
  }
}

const withoutTile = (apps: readonly AppMenuItem[]) => apps.filter(({ menuName }) => menuName !== settingsTile.menuName)

/** In the order of this phone, unless it began with another list: with the usual apps, or with the company's cards. */
function join<Entry>(before: readonly Entry[], mine: Entry[], stored: readonly Entry[], keyOf: (entry: Entry) => string): Entry[] {
  const keys = before.map(keyOf)
  const isSameList = !keys.length || stored.some(entry => keys.includes(keyOf(entry)))
  return isSameList ? joinLists(keys, stored, mine, keyOf) : mine
}
