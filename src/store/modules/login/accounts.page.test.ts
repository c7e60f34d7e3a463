/*
 * Checks which passwords stay on the phone after sign-ins and after a password change. Both tests
 * work on the real storage keys `user_list` and `cache_loginParams`, so what the first one leaves
 * is still there when the second starts.
 */
import { expect, test } from 'vitest'
import { CACHE_USERS, MEMORY_PASS } from './accounts.ts'
import { forgetOwnPassword } from '../my/passwords.ts'
import { storage } from '@/core/storage.ts'
import type { UserInfo } from '@/core/userinfo.ts'

test('an account keeps its password only while the user wants that, and one that was not listed is not added', () => {
  storage.remove('user_list')
  const signIn = (username: string, memory: boolean) => {
    const entered = { username, userpass: 'secret', memory, organization_id: '1001' }
    MEMORY_PASS(entered)
    CACHE_USERS(entered)
  }
  // The second sign-in of a moves it back to the front, giving a, b. Then b loses its password but
  // keeps its place, and c, never listed, leaves no entry.
  for (const [username, memory] of [['a', true], ['b', true], ['a', true], ['b', false], ['c', false]] as const) signIn(username, memory)
  expect(storage.get('user_list')).toMatchObject([{ name: 'a', pass: 'secret' }, { name: 'b', pass: '' }])
  expect(storage.get('cache_loginParams')).toMatchObject({ username: 'c', userpass: '' })
})

test('a new password makes that of the signed-in user forgotten, not that of who signed in with a password before them', () => {
  const remembered = { memory: true, userpass: 'secret', organization_id: '1001' }
  CACHE_USERS({ ...remembered, username: 'b' })
  CACHE_USERS({ ...remembered, username: 'a' })
  MEMORY_PASS({ ...remembered, username: 'a' })
  // The signed-in user is b, while the last remembered sign-in belongs to a. After a sign-in by
  // message, only b's password may go.
  storage.set('userinfo', { mobilePhone: 'b', loginName: 'b' } as UserInfo)
  const left = () => storage.get('user_list')!.filter(({ pass }) => pass).map(({ name }) => name)

  storage.set('loginMode', 'message')
  forgetOwnPassword()
  expect(left()).toEqual(['a'])
  expect(storage.get('cache_loginParams')).toMatchObject({ userpass: 'secret' })

  // With an e-mail address, which the server does not tell.
  storage.set('loginMode', 'password')
  forgetOwnPassword()
  expect(left()).toEqual([])
})
