/*
 * Feeds the stream client a reply that sends one piece and then falls silent without closing, and
 * checks that the wait ends in the timeout text.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { gwStream } from './gwStream.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('an answer that stops coming ends like any request', async () => {
  vi.useFakeTimers()
  const silence = new ReadableStream({ start: body => body.enqueue(new TextEncoder().encode('data: 你\n\n')) })
  vi.spyOn(window, 'fetch').mockImplementation(async (_address, options) =>
    new Response(silence.pipeThrough(new TransformStream(), { signal: options!.signal! })))
  const answer = gwStream('/stream', {}, new AbortController().signal)
  expect((await answer.next()).value).toBe('你')
  // Asking for the next piece starts a new wait, so this comes before the clock moves; the
  // rejection also has its handler by then.
  const ended = expect(answer.next()).rejects.toThrow('请求超时')
  await vi.advanceTimersByTimeAsync(15_000)
  await ended
})
