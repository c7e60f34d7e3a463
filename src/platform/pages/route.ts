export interface RouteEntry {
  /** Without the leading "/" that addresses carry; also the path of the page's file. */
  path: string
  title: string
  /** A page of the tab bar. Going back from there leaves the client. */
  tab?: boolean
  ownHeader?: boolean
  /** Colours of the title bar; without them it follows light and dark mode. */
  barColor?: string
  textColor?: string
  buttons?: readonly TitleButton[]
  /** The page scrolls parts of itself, and not as a whole. */
  fixed?: boolean
  pullDownRefresh?: boolean
  subWindows?: readonly SubWindow[]
}

/** Draws a text, or one glyph of the icon font; taps reach the page with the button's index. */
export interface TitleButton {
  text?: string
  glyph?: string
  color?: string
}

/** A small page that lies over its parent page; lengths are CSS pixels. */
export interface SubWindow {
  id: string
  path: string
  height: number
  bottom: number
  radius: number
}

export interface TabItem {
  path: string
  text: string
  icon: string
  selectedIcon: string
}
