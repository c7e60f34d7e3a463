import { useHomeHome } from './index.ts'
import type { AppMenuItem } from '@/core/menu.ts'
import { isOnline, navigateTo, rememberPage, switchTab } from '@/platform/index.ts'
import { settingOf, settings } from '@/record/entity/entities.ts'
import type { ListCategory } from '@/services/universal/lists.ts'

export type MenuTarget = Pick<AppMenuItem, 'menuName' | 'menuLabel'> & Partial<Pick<AppMenuItem, 'menuUrl' | 'prevPeriod'>> & {
  /** A chart's records, in place of the categories of their entity. */
  category?: ListCategory
}

const feeds: Record<string, string> = { Activity: '跟进', Fresh: '动态', Approval: '审批', Task: '任务' }

/** Entries with a page of their own; all others are entities and open as lists. */
const pages: Record<string, (entry: MenuTarget) => void> = {
  Attendance: () => navigateTo({ path: 'views/attendance/attendance' }),
  Document: () => navigateTo({ path: 'views/file/file' }),
  mailList: () => navigateTo({ path: 'views/callLog/callLog-home', query: { entity: 'Account' } }),
  'Link-Url': openReport,
  e__kmyeb: ({ menuName, menuLabel }) =>
    navigateTo({ path: 'views/chart/chart', query: { entity: menuName, entityName: menuLabel } }),
  conference: () => navigateTo({ path: 'views/conferenceCenter/conference-center-default' }),
  copyWriter: () => navigateTo({ path: 'views/copyWriter/index' }),
  TODO: () => switchTab({ path: 'views/agencyCenter/index' }),
  more: arrangeHomeApps,
}

/** Opens the page of a menu entry. */
export function navigatorApp(entry: MenuTarget) {
  const { menuName, menuLabel, category } = entry
  if (pages[menuName] && !category) return pages[menuName](entry)
  if (feeds[menuName]) {
    return navigateTo({
      path: 'views/communal/index',
      query: { pageMarkup: menuName, pageMarkupName: feeds[menuName], category: category && JSON.stringify(category) },
    })
  }
  navigateTo({
    path: menuName === 'Product' ? 'views/product/index' : 'views/universal/home/universal-home',
    query: { entity: menuName, entityName: menuLabel, category: category && JSON.stringify(category) },
  })
}

/** Large companies have hundreds of entities; those further down are asked about when they are opened. */
const mostLearned = 20

/** Asks ahead how the first entities of a menu are set up, one after the other, as long as the user looks at their apps. */
export async function learnEntities(menu: readonly MenuTarget[]) {
  const isStillHere = rememberPage()
  for (const { menuName } of menu.filter(entry => !pages[entry.menuName] && !feeds[entry.menuName]).slice(0, mostLearned)) {
    if (!isStillHere() || !isOnline()) return
    if (!settings[menuName]) await settingOf(menuName)
  }
}

function openReport({ menuUrl = '', menuLabel, prevPeriod }: MenuTarget) {
  const id = new URLSearchParams(menuUrl.split('?')[1]).get('id')?.trim()
  if (id) navigateTo({ path: 'views/chart/chart', query: { id, prevPeriod, entityName: menuLabel } })
  else navigateTo({ path: 'views/chart/voucherDetails', query: { entityName: menuLabel } })
}

/** The settings tile of the home apps: the apps tab opens in edit mode. */
function arrangeHomeApps() {
  useHomeHome().edit = true
  switchTab({ path: 'views/home/index' })
}
