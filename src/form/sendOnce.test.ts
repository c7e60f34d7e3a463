/*
 * Plays lost, late and missing answers against a server that is just an array, and checks what is
 * stored in the end and how often the user was asked. `send` makes one try; calling it again with
 * the same attempt is the user's second tap. The mocked action sheet takes its choices from
 * `answers` and notes each title in `asked`, so a test has to queue the choices before the tap
 * that needs them. Time is faked, with the phone's clock apart from the server's.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Attempt, EntryKind } from './sendOnce.ts'

const stored = new Map<string, unknown>()
/**
 * Filled by the modules under test as they register with the mocked session; calling them all
 * makes the modules forget what they hold.
 */
const resets: (() => void)[] = []
/**
 * Choices by index, taken from the front; null stands for a sheet closed without a choice.
 */
const answers: (number | null)[] = []
const asked: string[] = []
vi.mock('@/core/session.ts', () => ({ onSessionReset: (reset: () => void) => resets.push(reset), isVisit: () => false }))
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
/**
 * Loaded here and not by a static import, which would run before `resets` is initialised: a module
 * that registers its reset while loading would then throw.
 */
const { failure, ResponseData, unsent } = await import('@/core/request/types.ts')
const { sendNew, sendOnce, findArrived } = await import('./sendOnce.ts')
const { presentTime } = await import('./serverClock.ts')

const second = 1000
const minute = 60 * second
const server: { id: string; content: string; createdOn: string }[] = []
/** Nobody sets the server's clock. */
const serverText = () => new Date(Date.UTC(2026, 2, 1, 16, 50) + performance.now()).toISOString().slice(0, 19).replace('T', ' ')

const kind: EntryKind<string> = {
  // Comparing texts gives the order in time because the format has a fixed width, provided `since`
  // has it too. The list is turned round to put the newest first, and an entry with other content
  // carries it as `otherWords`.
  find: async (content, since) => new ResponseData<{ id: string }[]>().setData(server.filter(({ createdOn }) => createdOn >= since)
    .map(entry => ({ ...entry, otherWords: entry.content === content ? undefined : entry.content })).toReversed()),
}

/**
 * Not set back between tests, so no id occurs twice in a run.
 */
let next = 0
/** Another phone of the same user does this, too. */
function store(content: string) {
  server.push({ id: `entry ${++next}`, content, createdOn: serverText() })
  return new ResponseData().setData({ record_id: `entry ${next}` })
}

/**
 * With 'broken' the entry never reaches the server; with 'unanswered' it is stored and only the
 * answer is lost. The sender gets the same timeout for both and has to find out which it was.
 */
async function send(attempt: Attempt<string>, content: string, how: 'answered' | 'unanswered' | 'broken' = 'answered') {
  const reply = await sendOnce(attempt, kind, content, async () => {
    vi.advanceTimersByTime(50)
    if (how !== 'broken') store(content)
    return how === 'answered' ? new ResponseData().setData({ record_id: `entry ${next}` }) : failure('timeout')
  })
  return reply.success
}

const contents = () => server.map(({ content }) => content)
const wait = (time: number) => void vi.advanceTimersByTime(time)
/**
 * Moves `Date.now` but not `performance.now`, on which the server's time rests, so only the
 * phone's clock jumps.
 */
const setClock = (by: number) => void vi.setSystemTime(Date.now() + by)

/**
 * A restart of the app: what the modules hold is forgotten, but the noted server clock is taken
 * out before the resets and put back after them.
 */
function startAnew() {
  const clock = stored.get('serverClock')
  for (const reset of resets) reset()
  stored.set('serverClock', clock)
}

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 2, 1, 9) })
  for (const reset of resets) reset()
  // Emptied in place, because the mocks and `kind` refer to these same arrays.
  server.length = answers.length = asked.length = 0
})
afterEach(() => vi.useRealTimers())

/**
 * Changes the newest entry only; its id and time stay, so it can still be found by them.
 */
const correct = () => { server.at(-1)!.content = '39' }
const [yes, no] = [0, 1]

/** What happens before the tap whose answer gets lost, and between that one and the next; the server has an "8" already. */
test.each<[string, { before?: () => unknown; isBroken?: boolean; after?: () => unknown; says?: (number | null)[]; has: string[] }]>([
  ['is there once', { has: ['35'] }],
  ['goes out again when it did not arrive', { isBroken: true, has: ['35'] }],
  ['is not an equal one from before', { before: () => store('35'), isBroken: true, has: ['35', '35'] }],
  ['may be an equal one that was made later', { isBroken: true, after: () => { wait(10 * minute); store('35') }, says: [no], has: ['35', '35'] }],
  ['keeps what a colleague corrected', { after: correct, says: [yes], has: ['39'] }],
  ['is not what the user made elsewhere meanwhile', { isBroken: true, after: () => store('12'), says: [no], has: ['12', '35'] }],
  ['has nothing to do with what was made elsewhere later', { isBroken: true, after: () => { wait(10 * minute); store('12') }, has: ['12', '35'] }],
  ['is found after a new start', { before: startAnew, has: ['35'] }],
  ['is found after the clock was set forward', { before: () => setClock(5 * minute), says: [yes], has: ['35'] }],
  ['is found after the clock was set back', { before: () => setClock(-5 * minute), says: [yes], has: ['35'] }],
  ['keeps what a colleague corrected after the clock was set forward', { before: () => setClock(5 * minute), after: correct, says: [yes], has: ['39'] }],
  ['keeps what a colleague corrected after the clock was set back', { before: () => setClock(-5 * minute), after: correct, says: [yes], has: ['39'] }],
  ['is not taken for one from before only because the clock was set', {
    before: () => { store('35'); store('35'); setClock(5 * minute) }, isBroken: true, says: [no], has: ['35', '35', '35'],
  }],
])('an entry without an answer %s', async (_name, { before, isBroken, after, says = [], has }) => {
  // The answered '8' lets the phone learn the server's time, which the cases rely on.
  await send({}, '8')
  wait(minute)
  before?.()
  wait(5 * second)
  // Shared by both taps: the second one knows of the first through this object alone.
  const attempt = {}
  expect(await send(attempt, '35', isBroken ? 'broken' : 'unanswered')).toBe(false)
  wait(5 * second)
  after?.()
  answers.push(...says)
  expect(await send(attempt, '35')).toBe(true)
  // The number of questions has to match exactly, so a needless question fails a case just as a
  // missing one does.
  expect([contents(), asked.length]).toEqual([['8', ...has], says.length])
})

test('on a phone that does not know the server’s clock, the user says once which entry it is', async () => {
  for (const content of ['35', '35', '12']) store(content)
  const attempt = {}
  await send(attempt, '35', 'broken')
  // Closing the sheet stops the second tap without storing anything; the third is told "no" and
  // sends, which makes the fourth entry. Each of the two taps asks once.
  answers.push(null, no)
  expect(await send(attempt, '35')).toBe(false)
  expect(await send(attempt, '35')).toBe(true)
  expect([contents(), asked]).toEqual([['35', '35', '12', '35'], Array(2).fill(expect.stringContaining('2026-03-01 16:50:00'))])

  // This makes the phone forget the server's clock again. The '7' is stored and then corrected to
  // '39', and one "yes" keeps it: five entries and three questions in all.
  for (const reset of resets) reset()
  await send(attempt, '7', 'unanswered')
  correct()
  answers.push(yes)
  expect(await send(attempt, '7')).toBe(true)
  expect([contents().at(-1), server.length, asked.length]).toEqual(['39', 5, 3])
})

test('once the user knows an entry again after the clock was set, a corrected one is found, too', async () => {
  await send({}, '8')
  setClock(5 * minute)
  // In the first pass the user recognises an unchanged entry; the second builds on that and has to
  // find '12' although it reads '39' by then.
  for (const [content, change] of [['35', () => {}], ['12', correct]] as const) {
    const attempt = {}
    await send(attempt, content, 'unanswered')
    wait(5 * second)
    change()
    answers.push(yes)
    expect(await send(attempt, content)).toBe(true)
  }
  expect(contents()).toEqual(['8', '35', '39'])
})

test('forms whose answers got lost find what is theirs, also when a colleague corrected one', async () => {
  await send({}, '8')
  wait(minute)
  // One entry that never arrived, two equal ones that did, and a last one that `correct` turns
  // into '39'.
  const forms = [['20', 'broken'], ['35', 'unanswered'], ['35', 'unanswered'], ['12', 'unanswered']] as const
  const attempts = forms.map(() => ({}))
  for (const [index, [content, how]] of forms.entries()) {
    await send(attempts[index]!, content, how)
    wait(2 * second)
  }
  correct()
  // What one form is not, another one still finds.
  answers.push(no, no, no, yes)
  // Tried again in the order of sending. Only '20' is stored now, so it stands last; a third '35'
  // or a second '12' would mean that a form missed its own entry.
  for (const [index, [content]] of forms.entries()) expect(await send(attempts[index]!, content)).toBe(true)
  expect([contents(), asked.length]).toEqual([['8', '35', '35', '39', '20'], 4])
})

test('a search without data proves nothing: the user decides whether the entry goes out again', async () => {
  const blank = { find: async () => Object.assign(new ResponseData<[]>().setData([]), { isBlank: true }) }
  const attempt: Attempt<string> = {}
  await send(attempt, '1', 'unanswered')
  // The closed sheet gives null, so nothing is decided yet; choice 0 gives undefined, which lets
  // the entry go out again.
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
  // The search fails here, yet the entry counts as sent, with an empty id. The attempt keeps
  // enough for the next search to supply it.
  expect(await sendNew(attempt, away, '1', silent)).toMatchObject({ success: true, id: '' })
  expect(await findArrived(attempt, kind)).toMatchObject({ id: server[1]!.id })
})

test('whoever made an entry knows what time it is at the server', async () => {
  await send({}, 'known')
  wait(60 * minute)
  // Both texts are parsed in the same time zone, so their difference is meaningful; the two
  // seconds allow for the fractions that `serverText` cuts off.
  expect(Math.abs(Date.parse(presentTime()) - Date.parse(serverText()))).toBeLessThan(2 * second)
})
