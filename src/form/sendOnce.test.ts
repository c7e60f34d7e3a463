import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Attempt, EntryKind } from './sendOnce.ts'

const stored = new Map<string, unknown>()
const answers: (number | null)[] = []
const asked: string[] = []
vi.mock('@/core/session.ts', () => ({ onSessionReset: () => {}, isVisit: () => false }))
vi.mock('@/core/storage.ts', () => ({
  storage: { get: (key: string) => stored.get(key), set: (key: string, value: unknown) => stored.set(key, value), remove: (key: string) => stored.delete(key) },
}))
vi.mock('@/platform/index.ts', () => ({
  toast: () => {},
  notice: async () => true,
  whileLoading: (_message: string, work: () => Promise<unknown>) => work(),
  actionSheet: async (_actions: string[], title: string) => {
    asked.push(title)
    return answers.shift()
  },
}))
const { failure, ResponseData, unsent } = await import('@/core/request/types.ts')
const { sendNew, sendOnce, findArrived } = await import('./sendOnce.ts')
const { presentTime } = await import('./serverClock.ts')

const second = 1000
/** The server lies eight hours ahead, and its clock ten minutes behind. */
const ahead = 8 * 60 * 60 * second - 600 * second
const server: { id: string; content: string; createdOn: string }[] = []
const serverText = () => new Date(Date.now() + ahead).toISOString().slice(0, 19).replace('T', ' ')

const kind: EntryKind<string> = {
  find: async (content, since) => new ResponseData<typeof server>()
    .setData(server.filter(entry => entry.content === content && entry.createdOn >= since).toReversed()),
}

let next = 0
/** Another phone of the same user does this, too. */
function store(content: string) {
  server.push({ id: `entry ${++next}`, content, createdOn: serverText() })
  return new ResponseData().setData({ record_id: `entry ${next}` })
}

async function send(attempt: Attempt<string>, content: string, how: 'answered' | 'unanswered' | 'broken' = 'answered') {
  const reply = await sendOnce(attempt, kind, content, async () => {
    vi.advanceTimersByTime(50)
    if (how !== 'broken') store(content)
    return how === 'answered' ? new ResponseData().setData({ record_id: `entry ${next}` }) : failure('timeout')
  })
  return reply.success
}

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 2, 1, 9) })
  stored.clear()
  server.length = answers.length = asked.length = 0
})
afterEach(() => vi.useRealTimers())

test('an entry whose answer got lost is there once, whatever the clocks say', async () => {
  await send({}, 'known')
  vi.advanceTimersByTime(60 * second)
  const attempt = {}
  expect(await send(attempt, 'once', 'unanswered')).toBe(false)
  vi.advanceTimersByTime(60 * second)
  expect(await send(attempt, 'once')).toBe(true)
  expect([server.length, asked]).toEqual([2, []])
})

test('an equal entry from before is not the lost one, nor is one that another phone made later', async () => {
  await send({}, '35')
  store('35')
  vi.advanceTimersByTime(5 * second)
  const attempt = {}
  await send(attempt, '35', 'broken')
  expect(await findArrived(attempt, kind)).toBeUndefined()

  await send(attempt, '35', 'broken')
  vi.advanceTimersByTime(600 * second)
  store('35')
  answers.push(null, 1)
  expect(await send(attempt, '35')).toBe(false)
  expect(await send(attempt, '35')).toBe(true)
  expect([server.length, asked.length]).toEqual([4, 2])
})

test('on a phone that does not know the server’s clock, the user says which entry it is', async () => {
  stored.clear()
  store('35')
  const attempt = {}
  await send(attempt, '35', 'unanswered')
  answers.push(0)
  expect(await send(attempt, '35')).toBe(true)
  expect([server.length, asked]).toEqual([2, [expect.stringContaining('2026-03-01 16:50:00')]])
})

test('a search without data proves nothing: the user decides whether the entry goes out again', async () => {
  const blank = { find: async () => Object.assign(new ResponseData<[]>().setData([]), { isBlank: true }) }
  const attempt: Attempt<string> = {}
  await send(attempt, '1', 'unanswered')
  answers.push(null, 0)
  expect(await findArrived(attempt, blank)).toBeNull()
  expect(await findArrived(attempt, blank)).toBeUndefined()
})

test('what never left the phone, or was refused, is not looked for', async () => {
  for (const reply of [unsent(), failure('refused')]) {
    const attempt: Attempt<string> = {}
    await sendOnce(attempt, kind, '1', async () => reply)
    expect(attempt.lost).toBeUndefined()
  }
})

test('an entry that the server stored without naming it is found at once, or by the next try', async () => {
  const attempt: Attempt<string> = {}
  const silent = async () => {
    store('1')
    return new ResponseData().setData(null)
  }
  expect((await sendNew(attempt, kind, '1', silent)).id).toBe(server[0]!.id)
  const away = { find: async () => failure<never>('timeout') }
  expect(await sendNew(attempt, away, '1', silent)).toMatchObject({ success: true, id: '' })
  expect(await findArrived(attempt, kind)).toMatchObject({ id: server[1]!.id })
})

test('whoever made an entry knows what time it is at the server', async () => {
  await send({}, 'known')
  vi.advanceTimersByTime(3600 * second)
  expect(Math.abs(Date.parse(presentTime()) - Date.parse(serverText()))).toBeLessThan(2 * second)
})
