import { type AppMenuItem, type MenuEntry, menuIconClass } from '@/core/menu.ts'

export interface AppGroup {
  menuName: string
  menuLabel: string
  children: AppMenuItem[]
}

export interface MenuOptions {
  homeApps: readonly AppMenuItem[]
  /** The user opted for the contact book in the call settings. */
  contactBook: boolean
  copyWriter: boolean
  /** The product edition without bookkeeping. */
  withoutBookkeeping: boolean
  prevPeriod?: string
}

/** The home apps and the settings tile together. */
export const mostHomeApps = 24
const firstHomeApps = 7

export const settingsTile: AppMenuItem = {
  menuName: 'editConfig',
  menuLabel: '设置',
  name: '设置',
  img: 'icongongnengshezhi',
  operate: 'edit',
  fixed: true,
  color: '#999',
}

/** Entries that the phone has no page for, or shows elsewhere. */
const dropped = new Set([
  'EventCalendar', 'FreshStatistics', 'Analysis', 'CallRecord', 'ManageUser', 'Report', 'SmsMain', 'Home', 'manageUser',
  'e__kcydjl',
])

const contactBook: MenuEntry = { menuIcon: 'tongxunlu', menuLabel: '通讯录', menuName: 'mailList', menuUrl: '/acc/mailList' }

const colors = [
  { color: '#FF864B', bgColor: 'rgba(255,134,75,.15)' },
  { color: '#578DD9', bgColor: 'rgba(87,141,217,.15)' },
  { color: '#F26255', bgColor: 'rgba(242,98,85,.15)' },
]

/** The groups of the apps tab; entries without a group come last, under "更多". */
export function groupApps(menu: readonly MenuEntry[], options: MenuOptions): AppGroup[] {
  const chosen = new Set(options.homeApps.map(app => app.menuName))
  const groups: AppGroup[] = []
  const more: AppGroup = { menuLabel: '更多', menuName: '更多', children: [] }

  const shape = (entry: MenuEntry): AppMenuItem => ({
    ...entry,
    ...colors[groups.length % colors.length],
    ...entry.menuName === 'Link-Url' && { prevPeriod: options.prevPeriod },
    name: entry.menuLabel,
    img: menuIconClass(entry.menuIcon),
    operate: chosen.has(entry.menuName) ? 'empty' : 'add',
  })

  for (const entry of menu) {
    if (options.withoutBookkeeping && ['记账', '【记账】'].includes(entry.menuName)) continue
    if (entry.children?.length) {
      const children = entry.children
        .filter(child => child.menuName !== 'r_separator')
        .flatMap(child => options.contactBook && child.menuName === 'Account' ? [child, contactBook] : [child])
        .filter(child => !dropped.has(child.menuName))
      groups.push({ ...entry, children: children.map(shape) })
    } else if (!dropped.has(entry.menuName)) {
      more.children.push(shape(entry))
    }
  }
  if (options.copyWriter) {
    more.children.push({
      ...shape({ menuName: 'copyWriter', menuLabel: '测试模块', menuUrl: '/copyWriter/index', menuIcon: 'E24D' }),
      name: '文案设计器',
      operate: 'add',
    })
  }
  return [...groups, more]
}

/** What a new user finds among the home apps: the first of the first group. */
export function startingHomeApps(groups: readonly AppGroup[]): AppMenuItem[] {
  const first = groups[0]?.children.slice(0, firstHomeApps) ?? []
  return [...first.map(app => ({ ...app, operate: 'remove' as const })), settingsTile]
}

/** The tile that opens the arrangement always stands last. */
export function withSettingsTile(apps: readonly AppMenuItem[]): AppMenuItem[] {
  return apps.at(-1)?.img === settingsTile.img ? [...apps] : [...apps, { ...settingsTile, color: '#ff864b' }]
}
