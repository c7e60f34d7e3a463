import { ref } from 'vue'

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
