import { onScopeDispose, type Ref, shallowRef, watch } from 'vue'

interface Anchor {
  name: string
  /** In view. */
  type: boolean
  block: HTMLElement
}

/** How long a jump takes, in which the places that it passes do not count. */
const jumpTime = 500
/** Pixels that a jump leaves above its block, and those within which a block counts as reached. */
const gap = 8
const reached = 12

/**
 * The blocks of a long page, each marked with its name in `data-anchor`, and which of them is in view. The scrolling
 * element has one child, which holds them.
 */
export function useAnchors(scroller: Readonly<Ref<HTMLElement | null>>) {
  const anchors = shallowRef<Anchor[]>([])
  let jumpEnds = 0

  const blocksIn = (element: HTMLElement) => [...element.querySelectorAll<HTMLElement>('[data-anchor]')]

  /** How far below the upper edge a block begins. */
  const distanceOf = (block: HTMLElement) => block.getBoundingClientRect().top - scroller.value!.getBoundingClientRect().top

  function follow() {
    if (!scroller.value || performance.now() < jumpEnds) return
    const blocks = blocksIn(scroller.value)
    choose(blocks, Math.max(0, blocks.findLastIndex(block => distanceOf(block) <= reached)))
  }

  function choose(blocks: HTMLElement[], chosen: number) {
    const isSame = anchors.value.length === blocks.length && anchors.value[chosen]?.type
      && blocks.every((block, index) => block === anchors.value[index]!.block)
    if (!isSame) anchors.value = blocks.map((block, index) => ({ name: block.dataset.anchor!, type: index === chosen, block }))
  }

  function jump({ index }: { index: number }) {
    const blocks = anchors.value.map(({ block }) => block)
    choose(blocks, index)
    jumpEnds = performance.now() + jumpTime
    scroller.value!.scrollBy({ top: distanceOf(blocks[index]!) - gap, behavior: 'smooth' })
  }

  // The page changes its height whenever a block comes, goes, opens or closes.
  const observer = new ResizeObserver(follow)
  watch(scroller, element => {
    observer.disconnect()
    if (!element) return
    // A new page begins at its top: no size is needed to know the block in view, and the page is drawn but once.
    choose(blocksIn(element), 0)
    observer.observe(element.firstElementChild!)
  })
  onScopeDispose(() => observer.disconnect())

  return { anchors, follow, jump }
}
