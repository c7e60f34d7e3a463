import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { signedInUser } from '@/core/session.ts'
import type { UserInfo } from '@/core/userinfo.ts'

/** The signed-in user; after a sign-out still the last one. */
export const useLoginUser = defineStore('loginUser', () => {
  const userinfo = ref<UserInfo | undefined>(signedInUser())
  const SAVE_USERINFO = (record: UserInfo) => void (userinfo.value = record)

  /** The whole record, as its readers expect it. */
  const token = computed(() => userinfo.value)

  /** Settles when the home apps and boards that this user arranged have come to the phone. */
  const arranged = shallowRef<Promise<unknown>>(Promise.resolve())

  return { userinfo, token, SAVE_USERINFO, arranged }
})
