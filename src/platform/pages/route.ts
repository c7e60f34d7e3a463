/** One page of the client, as the route table of the app configuration describes it. */
export interface RouteEntry {
  /** Without a leading "/"; also the path of the page's file. */
  path: string
  title: string
  tab?: boolean
  quitOnBack?: boolean
  native?: boolean
  /** The page draws its own header in place of the title bar. */
  ownHeader?: boolean
  barColor?: string
  textColor?: string
  background?: string
  buttons?: TitleButton[]
  /** Whole-page scrolling is off; the page scrolls inside itself. */
  fixed?: boolean
  pullDownRefresh?: boolean
  subWindows?: SubWindow[]
}

export interface TitleButton {
  text?: string
  /** A character of the icon font, in place of a text. */
  glyph?: string
  color: string
  background?: string
  fontSize: number
  width?: number
}

/** A small page laid over a page; shown and moved by its id. */
export interface SubWindow {
  id: string
  path: string
  style: Record<string, string>
}

export interface TabItem {
  path: string
  text: string
  icon: string
  selectedIcon: string
}
