/*
 * Checks when a login token is accepted, renewed or refused, by calling the gateway without HTTP.
 * The tests sign in, may bring the token into another state, and read the reply: `codeOf` uses the
 * token for an ordinary call, `renew` offers it at login. The reset drops the stored sessions, so
 * it has to come before signing in.
 */
import { beforeEach, expect, test } from 'vitest'
import { call, signIn } from './testing.ts'

const codeOf = async (token: string) => (await call('GET /gw/user/GetUserGoldValue', { token })).error_code

/**
 * The password differs from the one in `signIn`, so a renewal has to rest on the token.
 */
const renew = (loginToken: string, organizationId = '1001', mobilePhone = '13800000001') =>
  call<{ loginToken: string }>('GET /appLogin/login', {
    query: { mobilePhone, organizationId, password: '00000', no_secret: 'true', loginToken },
  })

beforeEach(() => call('POST /sample/reset'))

test('a valid token renews itself and opens another company of the same phone number, but no other user', async () => {
  const token = await signIn()
  expect(await codeOf((await renew(token)).data.loginToken)).toBe(0)
  expect((await renew(token, '1002')).error_code).toBe(0)
  expect((await renew(token, '1001', '13800000002')).error_code).not.toBe(0)
  expect((await renew('')).error_code).not.toBe(0)
})

test('nobody can take the phone number that another user signs in with', async () => {
  const change = (token: string, body: object) =>
    call('POST /gw/user/userAddORUpdate', { token, body: { ...body } })
  const clerk = await signIn('13800000002')
  expect((await change(clerk, { userId: '027-100100002', mobilePhone: '13900000000' })).error_msg).toContain('手机')
  const number = { mobilePhone: '13800000001' }
  expect((await change(await signIn(), { userId: '027-100100002', ...number })).error_msg).toContain('手机')
  // For two different users `provesIdentity` compares phone numbers, so a change let through above
  // could have opened this account.
  expect((await renew(clerk)).error_code).not.toBe(0)
})

test('an expired token renews only itself', async () => {
  const token = await signIn()
  await call('POST /sample/expire')
  expect(await codeOf(token)).toBe('-400')
  // Expiry puts the end 1 ms into the past: still within the 30 days of grace for the same user,
  // but too late for another company.
  expect((await renew(token, '1002')).error_code).not.toBe(0)
  expect(await codeOf((await renew(token)).data.loginToken)).toBe(0)
})

test('a signed-out token proves nothing', async () => {
  const token = await signIn()
  await call('GET /gw/user/UserExit', { token })
  // The session stays stored with its mark, hence -100 and not the -400 of an unknown token.
  expect(await codeOf(token)).toBe('-100')
  expect((await renew(token)).error_code).not.toBe(0)
})

test('an argument in the wrong place is refused by name', async () => {
  const token = await signIn()
  const misplaced = await call('POST /gw/unipush/UniPushbindUserId', { token, query: { uniPushUserId: 'c1' } })
  expect(misplaced.error_msg).toContain('uniPushUserId')
})
