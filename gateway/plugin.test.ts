import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { serve } from './plugin.ts'

test('an unforeseen error is answered like any other, and logged', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const server = createServer((request, response) => serve(request, response, () => response.end('no gateway')))
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/appLogin/login`
  const reply = await fetch(address, { method: 'POST', body: '{' })
  expect([reply.status, await reply.json()]).toEqual([200, { error_code: 500, error_msg: expect.any(String), data: null }])
  expect(log).toHaveBeenCalledWith(expect.any(SyntaxError))
})
