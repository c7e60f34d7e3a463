import { afterEach, expect, test, vi } from 'vitest'
import { remember } from './remember.ts'
import { failure, ResponseData } from '@/core/request/types.ts'
import { resetCaches } from '@/core/session.ts'

afterEach(() => { vi.useRealTimers() })

test('an empty reply is asked for again, and changes nothing for those who wait for changes', async () => {
  let asked = 0
  const { known, of } = remember<{ fields: string[] }>(async () => {
    asked++
    return Object.assign(new ResponseData<{ fields: string[] }>().setData({ fields: [] }), { isBlank: true })
  })
  await of('Account')
  const first = known.Account
  await of('Account')
  expect(asked).toBe(2)
  expect(known.Account).toBe(first)
})

test('an answer that is too old is asked for again, and counts while no other comes in time', async () => {
  vi.useFakeTimers()
  const replies: Promise<ResponseData<{ flow: string }>>[] = []
  const reply = (flow: string, isBlank = false) => Object.assign(new ResponseData<{ flow: string }>().setData({ flow }), { isBlank })
  const say = (flow: string, isBlank?: boolean) => void replies.push(Promise.resolve(reply(flow, isBlank)))
  const { known, of, lastOf } = remember(() => replies.shift()!, 60_000)
  say('none')
  await of('Account')
  await vi.advanceTimersByTimeAsync(59_999)
  const { data: none } = await of('Account')
  expect(none).toEqual({ flow: 'none' })

  vi.advanceTimersByTime(1)
  say('none')
  await of('Account')
  expect(known.Account).toBe(none)

  vi.advanceTimersByTime(60_000)
  for (const reason of ['offline', 'refused'] as const) {
    replies.push(Promise.resolve(failure(reason)))
    expect((await of('Account')).data).toBe(none)
  }
  say('', true)
  expect((await of('Account')).data).toBe(none)

  let answer = (_reply: ResponseData<{ flow: string }>) => {}
  replies.push(new Promise(resolve => { answer = resolve }))
  expect((await lastOf('Account')).data).toBe(none)
  const waiting = of('Account')
  await vi.advanceTimersByTimeAsync(1000)
  expect((await waiting).data).toBe(none)
  answer(reply('two steps'))
  await vi.advanceTimersByTimeAsync(0)
  expect((await of('Account')).data).toEqual({ flow: 'two steps' })
})

test('who has signed out gets no other answer', async () => {
  const replies = [new ResponseData<{ flow: string }>().setData({ flow: 'none' }), failure<{ flow: string }>('refused')]
  const { of, renew } = remember(async () => replies.shift()!)
  await of('Account')
  const renewing = renew('Account')
  resetCaches()
  expect(await renewing).toBe(false)
})
