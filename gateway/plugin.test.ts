/*
 * Runs the gateway handler behind a real HTTP server on a free local port, so that requests,
 * cookies and error replies pass through serve as they do in use.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { serve } from './plugin.ts'
import { signIn } from './testing.ts'

const server = createServer((request, response) => serve(request, response, () => response.end('no gateway')))
let origin: string
beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => server.close())

test('an unforeseen error is answered like any other, and logged', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // The body is cut short, so JSON.parse throws and serve's own catch has to answer.
  const reply = await fetch(`${origin}/appLogin/login`, { method: 'POST', body: '{' })
  expect([reply.status, await reply.json()]).toEqual([200, { error_code: 500, error_msg: expect.any(String), data: null }])
  expect(log).toHaveBeenCalledWith(expect.any(SyntaxError))
})

test.each([['Asia/Shanghai', '2026-07-02 02:30'], ['America/New_York', '2026-07-01 14:30']])('on a phone in %s it is %s', async (zone, time) => {
  const { TZ } = process.env
  // Only Date is faked, as the request still needs real timers. 18:30 UTC is 02:30 the next day in
  // Shanghai and 14:30 in New York in summer.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-07-01T18:30:00Z') })
  onTestFinished(() => {
    vi.useRealTimers()
    // The request changes TZ for the whole process, so it is put back; assigning undefined would
    // store the text 'undefined'.
    if (TZ) process.env.TZ = TZ
    else delete process.env.TZ
  })
  const reply = await fetch(`${origin}/gw/document/addDocument?loginToken=${await signIn()}`, {
    method: 'POST', headers: { Cookie: `timeZone=${zone}` }, body: JSON.stringify({ documentFileName: '合同.pdf', documentFileUrl: 'document/合同.pdf' }),
  })
  expect(await reply.json()).toMatchObject({ data: { createdOn: time } })
})
