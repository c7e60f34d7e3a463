import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { onSessionReset } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { tellAt, whileLoadingAt } from '@/form/atPage.ts'
import type { Page } from '@/platform/index.ts'
import {
  getRememberlayout, getUserRememberlayout, type RememberedLayout, req_getUserAndBusinessUnit, saveUserRememberlayout,
} from '@/services/rendererMetadata.ts'

/** One of the forms that a company drew itself. */
export interface FormEntry {
  layoutId: string
  layoutName: string
  layoutIcon: string
  show: boolean
}

/** The forms that the user may fill in, in the order that they like. */
export const useRenderer = defineStore('renderer', () => {
  const list = ref<readonly FormEntry[]>([])
  const userBusiness = shallowRef<object>({})

  /** Until it has ended, the server has the former order. */
  let saving: Promise<true | null> = Promise.resolve(null)

  onSessionReset(() => {
    saving = Promise.resolve(null)
    list.value = []
    userBusiness.value = {}
  })

  /** Those that the user has arranged come first; what is new stands behind them. */
  async function COLLECTION_REQUEST(): Promise<readonly FormEntry[] | null> {
    await saving
    const [whole, chosen] = await Promise.all([getRememberlayout(), getUserRememberlayout()])
    const failed = [whole, chosen].find(({ success }) => !success)
    if (failed) return tell(failed.msg)
    const offered = whole.data.flatMap(({ layoutContext }) => layoutContext)
    const arranged = (chosen.data[0]?.rememberContext ?? []).filter(({ layoutId }) => offered.some(form => form.layoutId === layoutId))
    const entries = [...arranged.map(entryOf), ...offered.map(form => ({ ...form, show: true }))]
    list.value = entries.filter(({ layoutId }, index) => entries.findIndex(form => form.layoutId === layoutId) === index)
    return list.value
  }

  /** The same, but asked for once. */
  async function arrangedForms(): Promise<readonly FormEntry[] | null> {
    await saving
    return list.value.length ? list.value : COLLECTION_REQUEST()
  }

  /** Saves how the user arranged the forms, on this page. */
  const SET_LAYOUT = (arranged: readonly FormEntry[], page?: Page): Promise<true | null> => saving = save(arranged, page)

  async function save(arranged: readonly FormEntry[], page?: Page): Promise<true | null> {
    const rememberContext = arranged.map(({ show, layoutIcon, layoutId, layoutName }): RememberedLayout =>
      ({ layoutIcon, layoutId, layoutName, state: show ? 1 : 0 }))
    const { success, msg } = await whileLoadingAt(page, '提交中...', () => saveUserRememberlayout({ rememberContext }))
    if (!success) return tellAt(page, msg)
    list.value = arranged
    return true
  }

  /** Who the user is, and where they work; asked for once. */
  async function GET_USER_AND_BUSINESS_INFO(): Promise<object> {
    if (!('user' in userBusiness.value)) {
      const { success, data } = await req_getUserAndBusinessUnit()
      if (success && data) userBusiness.value = data
    }
    return userBusiness.value
  }

  return { list, userBusiness, COLLECTION_REQUEST, arrangedForms, SET_LAYOUT, GET_USER_AND_BUSINESS_INFO }
})

/** Some servers keep numbers as texts. */
const entryOf = ({ state, ...form }: RememberedLayout): FormEntry => ({ ...form, show: String(state) !== '0' })
