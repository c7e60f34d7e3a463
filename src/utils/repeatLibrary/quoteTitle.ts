import { storage } from '@/core/storage.ts'

export interface QuoteMenu {
  menuName?: string
  menuLabel?: string
  name?: string
}

const fixedMenus: Record<string, string> = { User: '用户', BusinessUnit: '部门', Contact: '联系人' }

/** An entity that the user cannot open has an empty menu. */
export function getQuoteTitle({ to }: { to: string }): QuoteMenu {
  const label = Object.hasOwn(fixedMenus, to) && fixedMenus[to]
  if (label) return { menuLabel: label, menuName: to, name: label }
  const apps = (storage.get('allAppList') ?? []) as QuoteMenu[]
  return apps.findLast(app => app.menuName === to) ?? {}
}
