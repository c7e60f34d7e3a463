/*
 * Fetches an unknown path and expects a JSON error naming method and path.
 */
import { expect, test } from 'vitest'

test('the sample organisation answers on the client’s own origin and names a path that it lacks', async () => {
  const reply = await fetch('/gw/nowhere').then(response => response.json())
  expect(reply).toMatchObject({ error_msg: expect.stringContaining('GET /gw/nowhere') })
})
