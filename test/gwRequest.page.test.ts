/*
 * Checks how `get` and `post` sort answers into success, refusal and HTTP failure, and which
 * message and code they hand on. Each test starts with `startAfresh`, then asks either the server
 * or a reply prepared for one path.
 */
import { expect, test } from 'vitest'
import { manager, prepareReply, startAfresh } from './client.ts'
import { get, post } from '@/core/request/service.ts'

const points = '/gw/user/GetUserGoldValue'

test('a signed-in user is answered, refusals and failures carry their reason', async () => {
  await startAfresh(manager)
  const wrong = await get('/appLogin/login', { mobilePhone: manager, password: 'x', organizationId: '1001' })
  expect(wrong).toMatchObject({ success: false, reason: 'refused', msg: '账号或密码错误' })

  // The value contains & and =, which would split it into two parameters if it were sent
  // unescaped.
  expect(await post('/gw/unipush/UniPushbindUserId', { uniPushUserId: 'a&b=1' })).toMatchObject({ success: true })
  expect(await get(points)).toMatchObject({ success: true, data: { goldValue: 1280 } })

  expect(await get('/gw/nowhere')).toMatchObject({ reason: 'refused', msg: expect.stringContaining('GET /gw/nowhere') })
  // Without a reply text there is just the general message; the table below covers statuses that
  // bring their own.
  await prepareReply({ path: points, status: 502 })
  expect(await get(points)).toMatchObject({ success: false, reason: 'http', msg: '请求错误' })
})

test.each([
  [points, 409, 'refused'],
  // Whoever speaks then may be a proxy, and the work may be done.
  [points, 504, 'http'],
  ['/appLogin/login', 500, 'refused'],
])('what %s says with an HTTP status of %i counts as %s, in its own words', async (path, status, reason) => {
  await startAfresh(manager)
  await prepareReply({ path, status, reply: { error_code: 7, error_msg: '已停用' } })
  expect(await get(path)).toMatchObject({ success: false, reason, code: 7, msg: '已停用' })
})
