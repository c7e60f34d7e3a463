import { onScopeDispose, ref, type Ref, watch } from 'vue'

/** What stands beside the texts of a card: its margins and padding, and the gaps between labels and values. */
const besideTexts = 84

/** Most lists have the same: a new one begins with it, and does not change its look when it is measured. */
let lastRoom = Infinity

/** How many letters a card has room for, as wide as the given one: a phone may be narrow, or its letters large. */
export function useCardRoom(cards: Readonly<Ref<HTMLElement | null>>, letter: Readonly<Ref<HTMLElement | null>>) {
  const room = ref(lastRoom)
  const size = new ResizeObserver(([entry]) => {
    const width = letter.value?.getBoundingClientRect().width
    if (width) room.value = lastRoom = (entry!.contentRect.width - besideTexts) / width
  })
  watch(cards, element => {
    size.disconnect()
    if (element) size.observe(element)
  })
  onScopeDispose(() => size.disconnect())
  return room
}
