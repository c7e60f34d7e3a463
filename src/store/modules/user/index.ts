import { defineStore } from 'pinia'
import { ref } from 'vue'
import { onSessionReset } from '@/core/session.ts'
import { advQuery } from '@/services/advQuery.ts'

/** Everybody of the organisation, also who left it: pages find the names behind stored ids here. */
export const useUser = defineStore('user', () => {
  const userList = ref<{ userId: string; userName: string }[]>([])
  onSessionReset(() => void (userList.value = []))

  /** Without the list, names stay away; that is no reason to disturb the user. */
  async function getUserList(): Promise<true | null> {
    const { success, data } = await advQuery({ entity: 'User', fields: 'userName', size: 1000 })
    if (!success) return null
    userList.value = data.data.map(({ id, userName }) => ({ userId: id, userName: String(userName ?? '') }))
    return true
  }

  return { userList, getUserList }
})
