/*
 * Keeps the customer categories, one of them marked as chosen, and a record list that reads them
 * through a callback. initCategory comes first, since SWITCH_CATEGORY does nothing while no
 * category is chosen. Switching changes the marks alone; updateCustomerList then hands the chosen
 * index to the list, and BACK_NEXT does both.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { onSessionReset } from '@/core/session.ts'
import { translate } from '@/core/translate.ts'
import { createRecordList } from '@/record/list/createRecordList.ts'
import { req_apiGridGridfilter } from '@/services/customerGrid.ts'
import type { ListCategory } from '@/services/universal/lists.ts'

export interface CustomerCategory extends ListCategory {
  choose: boolean
  /** Keeps its number wherever it moves. */
  gClass: string
}

/** The customers of a category, and the way from one category to the next. */
export const useCustomer = defineStore('customer/customer', () => {
  const category = shallowRef<readonly CustomerCategory[]>([])
  // With nothing chosen, findLastIndex gives -1, which becomes 0.
  const chosen = computed(() => Math.max(0, category.value.findLastIndex(({ choose }) => choose)))
  const createList = () => createRecordList({ entity: 'Account', classes: () => category.value })
  const list = shallowRef(createList())

  // Puts a new array in place, because a shallowRef does not notice changes inside the old one.
  const MU_BACK_NEXT = (index: number) =>
    void (category.value = category.value.map((each, at) => ({ ...each, choose: at === index })))

  const SWITCH_CATEGORY = (index: number) => { if (category.value.some(({ choose }) => choose)) MU_BACK_NEXT(index) }

  /** Puts one behind that of all customers; its class is "c0001", by which it is taken out again. */
  const MODIFY_CATEGORY = (type: number, added?: CustomerCategory) => void (category.value = type === 1 && added
    ? category.value.map(each => ({ ...each, choose: false })).toSpliced(1, 0, added)
    : category.value.filter(({ gClass }) => gClass !== 'c0001'))

  async function initCategory() {
    const { success, data } = await req_apiGridGridfilter()
    if (!success) return
    const all = { filterName: translate('customer.allCustomer'), filter: { type: 'AND' as const, filters: [], children: [] } }
    // With three categories from the server, the first entry gets c003 and the others c000, c001
    // and c002. No number here has a leading zero, so none equals "c0001".
    category.value = [all, ...data].map((each, index) => ({ ...each, choose: false, gClass: `c00${index ? index - 1 : data.length}` }))
    MU_BACK_NEXT(Math.max(0, category.value.findIndex(({ isDefault }) => isDefault)))
  }

  async function BACK_NEXT(way: 'next' | 'back') {
    const next = chosen.value + (way === 'next' ? 1 : -1)
    // Index -1 and the one behind the last hold no entry, so the list is not asked again there.
    if (!category.value[next]) return
    SWITCH_CATEGORY(next)
    await updateCustomerList()
  }

  /** From the first page on. */
  const updateCustomerList = () => list.value.choose(chosen.value)

  onSessionReset(() => {
    category.value = []
    list.value.close()
    list.value = createList()
  })

  return { category, list, initCategory, SWITCH_CATEGORY, MU_BACK_NEXT, MODIFY_CATEGORY, BACK_NEXT, switch_categorys: SWITCH_CATEGORY, updateCustomerList }
})
