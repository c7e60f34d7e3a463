import { iconNames } from './iconNames.ts'

/** The icon class of a menu entry. A part of a glyph's name is enough for the server's code to be taken. */
export const menuIconClass = (code?: string | null) =>
  code && iconNames.some(name => name.includes(code)) ? `icon${code}` : 'iconE24D'
