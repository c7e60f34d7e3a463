import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { onSessionReset } from '@/core/session.ts'
import { type ProductClass, req_product_class } from '@/services/universal/records.ts'

/** What narrows the list of products beside its categories. */
export const useProduct = defineStore('product/product', () => {
  /** The tree of all classes. */
  const keepList = shallowRef<readonly ProductClass[]>([])
  /** The chosen class; empty for all. */
  const id = ref('')

  async function PRODUCT_CLASS() {
    const { success, data } = await req_product_class()
    if (success) keepList.value = data ?? []
  }

  onSessionReset(() => { keepList.value = [] })

  return { keepList, id, PRODUCT_CLASS }
})
