/** An entry of the browser's history: the addresses of the open pages, and how many dialogs and panels lie over the top one. */
export interface Place {
  pages: string[]
  layers: number
}

interface Mirror {
  /** The entries that the history should have, the present one last. */
  wanted: () => Place[]
  /** The user went back or forward. Without a place, they typed an address or followed a link. */
  moved: (place: Place | null, event: PopStateEvent) => void
}

let mirror: Mirror | undefined
/** The index of the browser's present entry, and what we know of all entries: the browser shows us only the present one. */
let at = 0
let written: (Place | undefined)[] = []
let arrived: (() => void) | null = null
let aligning = false
/** The user has not touched the client since it started, or since they went back or forward. */
export let isUntouched = true

export const openAddresses = (): readonly string[] => (history.state as Place | null)?.pages ?? []

export function startHistory(next: Mirror): Place | null {
  mirror = next
  const place = history.state as Place | null
  at = place ? positionOf(place) : 0
  written = place ? placesOf(place) : []
  addEventListener('popstate', follow)
  addEventListener('pageshow', comeBack)
  // For browsers, Escape or Shift alone is no touch. A button that a key or a screen reader presses hears a click.
  for (const event of ['pointerup', 'click']) addEventListener(event, hearTouch, true)
  return place
}

function hearTouch() {
  if (!isUntouched) return
  isUntouched = false
  void alignHistory()
}

/** The site from which the user comes back has taken the place of all that lay ahead, and ended a step back that had just begun. */
function comeBack({ persisted }: PageTransitionEvent) {
  if (!persisted) return
  written.length = at + 1
  isUntouched = true
  arrived?.()
}

const positionOf = (place: Place) => place.pages.length - 1 + place.layers

export const placesOf = ({ pages, layers }: Place): Place[] => [
  ...pages.map((_, index) => ({ pages: pages.slice(0, index + 1), layers: 0 })),
  ...Array.from({ length: layers }, (_, index) => ({ pages, layers: index + 1 })),
]

/**
 * The phone's back button steps through the browser's history, so each open page and panel needs an entry there. This goes back
 * and adds entries until that is so. Going back takes a moment; pages that open or close meanwhile are dealt with in the next
 * turn of the loop.
 *
 * If an entry were added before the user touches anything, the next step back would pass over all of them and leave the client.
 * So those of dialogs and panels wait; until then, a step back leads to the page below, and closes the dialog all the same.
 */
export async function alignHistory() {
  if (aligning || !mirror) return
  aligning = true
  try {
    while (true) {
      const places = mirror.wanted()
      const differs = places.findIndex((place, index) => !isSame(place, written[index]))
      if (differs < 0 && at === places.length - 1) return
      const nearest = differs < 0 ? places.length - 1 : Math.min(Math.max(at, differs - 1), differs)
      if (nearest !== at) await go(nearest - at)
      else if (isUntouched && differs > at && places[differs]!.layers) return
      else write(places[differs]!, differs)
    }
  } finally {
    aligning = false
  }
}

const isSame = (one: Place, other?: Place) => JSON.stringify(one) === JSON.stringify(other)

function write(place: Place, position: number) {
  const address = place.pages.at(-1)
  if (position === at) history.replaceState(place, '', address)
  else history.pushState(place, '', address)
  if (position > at) written.length = position
  written[position] = place
  at = position
}

/** A slow phone needs seconds to go back. If we gave up earlier, the late event would look like a step of the user. */
const patience = 10_000

function go(distance: number) {
  const target = at + distance
  return new Promise<void>(resolve => {
    /** The browser did not move. From here on, its present entry counts as the one that we wanted. */
    const stay = () => {
      at = target
      written.length = target
      arrived!()
    }
    const timer = setTimeout(stay, patience)
    arrived = () => {
      clearTimeout(timer)
      arrived = null
      resolve()
    }
    if (!('navigation' in window)) return history.go(distance)
    const entry = navigation.entries()[navigation.currentEntry!.index + distance]
    // Browsers drop the oldest entries of a long history.
    if (!entry) return stay()
    // `history.go(distance)` would add up with a step that the user takes in the same moment.
    const { committed, finished } = navigation.traverseTo(entry.key)
    void Promise.allSettled([committed, finished])
  })
}

function follow(event: PopStateEvent) {
  const place = event.state as Place | null
  at = place ? positionOf(place) : at + 1
  if (!place) written.length = at
  written[at] = place ?? undefined
  // Without a place, somebody typed an address while `go` still waits for its own event.
  if (place && arrived) return arrived()
  isUntouched = true
  mirror?.moved(place, event)
}
