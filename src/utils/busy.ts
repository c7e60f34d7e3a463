import { ref } from 'vue'
import { pause } from '@/platform/index.ts'

export function useBusy<Values extends unknown[]>(action: (...values: Values) => Promise<unknown>) {
  const isBusy = ref(false)

  async function run(...values: Values) {
    if (isBusy.value) return
    isBusy.value = true
    try {
      await action(...values)
    } finally {
      isBusy.value = false
    }
  }

  return { isBusy, run }
}

/** In milliseconds. */
const doubleTap = 300

/** The second of two quick taps does nothing, whichever button has come under the finger by then. */
export const useOnce = <Values extends unknown[]>(act: (...values: Values) => unknown) => useBusy(async (...values: Values) => {
  await act(...values)
  await pause(doubleTap)
})
