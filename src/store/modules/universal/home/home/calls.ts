import { ref } from 'vue'
import type { ListRecord } from '@/services/advQuery.ts'

/** The customers who are to be called, and those whom the last run left over. */
export function useCalls() {
  const preselection = ref<readonly ListRecord[]>([])
  const awaitDial = ref<readonly ListRecord[]>([])

  const ADD_PRESELECTION = (customers: readonly ListRecord[]) => { preselection.value = customers }

  /** Parks the list, or brings it back. */
  function SAVE_AWAIT_DIAL(parks: boolean) {
    if (parks) awaitDial.value = preselection.value
    preselection.value = parks ? [] : awaitDial.value
  }

  /** Whoever was called leaves the list, also when it was parked meanwhile. */
  function dropCustomer(id: string) {
    preselection.value = preselection.value.filter(customer => customer.id !== id)
    awaitDial.value = awaitDial.value.filter(customer => customer.id !== id)
  }

  function emptyCalls() {
    preselection.value = []
    awaitDial.value = []
  }

  return { preselection, awaitDial, ADD_PRESELECTION, SAVE_AWAIT_DIAL, dropCustomer, emptyCalls }
}
