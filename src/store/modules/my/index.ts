import { defineStore } from 'pinia'
import { useHomeConfiguration } from './homeConfiguration.ts'
import { usePasswords } from './passwords.ts'
import { useProfile } from './profile.ts'
import { useStatistics } from './statistics.ts'
import { presentCredentials, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { req_UserExit, UniPushUnbindUserId } from '@/services/signIn.ts'

/** The signed-in user's own affairs. */
export const useMy = defineStore('my', () => {
  /** Signs out at the server. By the time it answers, somebody else may have signed in here. */
  async function USER_EXIT(credentials = presentCredentials()): Promise<boolean> {
    await UniPushUnbindUserId(credentials)
    const { success } = await req_UserExit(credentials)
    if (signedInUser()?.loginToken === credentials.token) storage.remove('userinfo')
    return success
  }

  return { USER_EXIT, ...useProfile(), ...usePasswords(), ...useHomeConfiguration(), ...useStatistics() }
})
