import { expect, test } from 'vitest'
import { CACHE_USERS, MEMORY_PASS } from './accounts.ts'
import { storage } from '@/core/storage.ts'

test('an account keeps its password only while the user wants that, and one that was not listed is not added', () => {
  storage.remove('user_list')
  const signIn = (username: string, memory: boolean) => {
    const entered = { username, userpass: 'secret', memory, organization_id: '1001' }
    MEMORY_PASS(entered)
    CACHE_USERS(entered)
  }
  for (const [username, memory] of [['a', true], ['b', true], ['a', true], ['b', false], ['c', false]] as const) signIn(username, memory)
  expect(storage.get('user_list')).toMatchObject([{ name: 'a', pass: 'secret' }, { name: 'b', pass: '' }])
  expect(storage.get('cache_loginParams')).toMatchObject({ username: 'c', userpass: '' })
})
