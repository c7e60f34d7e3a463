import { iconNames } from './iconNames.ts'
import { optional, type Shape } from './request/shape.ts'

export interface MenuEntry {
  menuName: string
  menuLabel: string
  menuUrl?: string
  menuIcon?: string
  children?: MenuEntry[]
}

export const menuEntry: Shape<MenuEntry> = { get children() { return optional<MenuEntry[]>([menuEntry]) } }

export interface AppMenuItem extends MenuEntry {
  name: string
  /** A class of the icon font; one that holds "svg" is the path of a picture. */
  img: string
  color?: string
  bgColor?: string
  /** What edit mode offers: add to the home apps, nothing (already there), remove, or start editing. */
  operate: 'add' | 'empty' | 'remove' | 'edit'
  /** Of links into the bookkeeping reports: the accounting period before this one. */
  prevPeriod?: string
  fixed?: boolean
  show?: boolean
}

/** The icon class of a menu entry; unknown codes get the usual one, which is a sheet of paper. */
export const menuIconClass = (code?: string | null) => code && iconNames.includes(code) ? `icon${code}` : 'iconE24D'
