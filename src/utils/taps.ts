import { ref, watch } from 'vue'
import { useBusy } from './busy.ts'
import { $debounce } from './tools/timing.ts'
import { doubleTap, pause } from '@/platform/index.ts'

/** The second of two quick taps does nothing, whichever button it hits. */
export const useOnce = <Values extends unknown[]>(act: (...values: Values) => unknown) => useBusy(async (...values: Values) => {
  await act(...values)
  await pause(doubleTap)
})

/** For a list that calls `settle` when its rows have moved. While it is settling, a tap is meant for what stood there before. */
export function useSettling() {
  const isSettling = ref(false)
  const end = $debounce(() => { isSettling.value = false }, doubleTap)

  function settle() {
    isSettling.value = true
    end()
  }

  return { isSettling, settle }
}

/** The same for a list of records, whose rows move when one of them leaves it. */
export function useSettlingRows(rows: () => readonly { id: string }[]) {
  const { isSettling, settle } = useSettling()
  watch(rows, (next, before) => {
    if (next.length && before.some(({ id }, place) => id !== next[place]?.id)) settle()
  })
  return isSettling
}
