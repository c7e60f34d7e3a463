/** One entry of the browser's history: the addresses of the open pages, and how many layers lie over the top one. */
export interface Place {
  pages: string[]
  layers: number
}

interface Mirror {
  /** The places that the history should hold, the present one last. */
  wanted: () => Place[]
  /** The user went back or forward; without a place an address was typed or a link followed. */
  moved: (place: Place | null, event: PopStateEvent) => void
}

let mirror: Mirror | undefined
/** Where the browser stands, and what its entries hold as far as we know. */
let at = 0
let written: (Place | undefined)[] = []
let arrived: (() => void) | null = null
let aligning = false

/** The pages that were open before a reload. */
export const openAddresses = (): readonly string[] => (history.state as Place | null)?.pages ?? []

/** Returns the place that a reloaded page had. */
export function startHistory(next: Mirror): Place | null {
  mirror = next
  const place = history.state as Place | null
  at = place ? positionOf(place) : 0
  written = place ? placesOf(place) : []
  addEventListener('popstate', follow)
  return place
}

const positionOf = (place: Place) => place.pages.length - 1 + place.layers

export const placesOf = ({ pages, layers }: Place): Place[] => [
  ...pages.map((_, index) => ({ pages: pages.slice(0, index + 1), layers: 0 })),
  ...Array.from({ length: layers }, (_, index) => ({ pages, layers: index + 1 })),
]

/**
 * Brings the browser's history into line with the open pages. Going back in it takes a moment; what changes
 * meanwhile is seen when it arrives, so any number of navigations may follow one another at once.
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

/** How long going back may take. A slow phone needs seconds, and what comes later would look like the user's own step. */
const patience = 10_000

function go(distance: number) {
  const target = at + distance
  return new Promise<void>(resolve => {
    /** The present entry takes the place of the missing one; nothing that we know lies after it. */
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
    // A distance would add up with the step of a user who leaves the page in the same moment.
    const { committed, finished } = navigation.traverseTo(entry.key)
    void Promise.allSettled([committed, finished])
  })
}

function follow(event: PopStateEvent) {
  const place = event.state as Place | null
  at = place ? positionOf(place) : at + 1
  if (!place) written.length = at
  written[at] = place ?? undefined
  // An address that is set while the browser still goes back is no arrival: that comes after it.
  if (place && arrived) arrived()
  else mirror?.moved(place, event)
}
