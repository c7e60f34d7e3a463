/*
 * Sends real calls through `get` and `post` to a sample server, which plain `fetch` resets and
 * prepares, and checks how a refusal, a success and an HTTP error resolve.
 */
import { beforeEach, expect, test } from 'vitest'
import { storage } from '../storage.ts'
import type { UserInfo } from '../userinfo.ts'
import { get, post } from './service.ts'

const account = { mobilePhone: '13800000001', password: 'Tiv-sample-1', organizationId: '1001' }

beforeEach(async () => {
  await fetch('/sample/reset', { method: 'POST' })
  storage.remove('userinfo')
})

test('a signed-in user is answered, refusals and failures carry their reason', async () => {
  const wrong = await get('/appLogin/login', { ...account, password: 'x' })
  expect(wrong).toMatchObject({ success: false, reason: 'refused', msg: '账号或密码错误' })

  const { data: user } = await get<UserInfo>('/appLogin/login', account)
  // The client hands a sign-in reply back without keeping it, so the test stores the user for the
  // calls that follow.
  storage.set('userinfo', user)
  expect(await post('/gw/unipush/UniPushbindUserId', { uniPushUserId: 'a&b=1' })).toMatchObject({ success: true })
  expect(await get('/gw/user/GetUserGoldValue')).toMatchObject({ success: true, data: { goldValue: 1280 } })

  // A 502 leaves the outcome open, hence `http` here where the wrong password gave `refused`.
  await fetch('/sample/next', { method: 'POST', body: JSON.stringify({ path: '/gw/user/GetUserGoldValue', status: 502 }) })
  expect(await get('/gw/user/GetUserGoldValue')).toMatchObject({ success: false, reason: 'http', msg: '请求错误' })
})
