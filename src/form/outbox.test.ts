/*
 * Runs the outbox against a server that is an array, a phone whose clock moves as the tests move
 * it, and a user whose taps are queued beforehand. A test types an entry, taps with a chosen fate
 * for the request, and then compares what the server holds with what the user was asked and told.
 * Leaving swaps the page object, and a new start calls the registered resets while the storage
 * keeps its content. The mocks and the helpers share the variables at the top, which `beforeEach`
 * sets back for the most part.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reactive, watch } from 'vue'
import type { EntryKind } from './entryKinds.ts'
import type { NewEntry as Entry } from './outbox.ts'

/**
 * Holds JSON text, so what is read back is a copy and survives a new start as it would on a phone.
 */
const stored = new Map<string, unknown>()
/**
 * Calling all of these empties what modules keep in memory for a session; together with `stored`
 * left alone, that plays a new start of the client.
 */
const resets: (() => void)[] = []
/** What the user taps, and what they read. */
const answers: (number | boolean | null)[] = []
const asked: string[] = []
const told: string[] = []
let page = reactive({ opened: true, visible: true })
/**
 * Governs what `list` and `read` answer. `transmit` does not look at it: an entry can be stored
 * while the phone is offline.
 */
let isOnline = true
let isAtText = false
/**
 * Counting it up plays another sign-in: whatever `rememberUser` returned before then answers
 * false.
 */
let session = 0

vi.mock('@/core/session.ts', () => ({
  onSessionReset: (reset: () => void) => resets.push(reset),
  presentCredentials: () => ({ owner: 'user' }),
  rememberUser() {
    const mine = session
    return () => session === mine
  },
}))
vi.mock('@/core/storage.ts', () => ({
  storage: {
    get: (key: string) => stored.has(key) ? JSON.parse(stored.get(key) as string) as unknown : undefined,
    set: (key: string, value: unknown) => stored.set(key, JSON.stringify(value)),
  },
}))
vi.mock('@/core/request/gwRequest.ts', () => ({ quietly: (ask: () => unknown) => ask() }))
vi.mock('@/core/tell.ts', () => ({
  tell(text: string) {
    told.push(text)
    return null
  },
}))
vi.mock('@/core/globalData.ts', () => ({
  communalModalBox: async ({ content }: { content: string }) => {
    told.push(content)
    return false
  },
}))
vi.mock('@/utils/changes.ts', () => ({ recordChanged: () => {} }))
vi.mock('@/platform/index.ts', () => ({
  toast: () => {},
  withdrawQuestions: () => {},
  emitEvent: () => {},
  notice: async (text: string) => void told.push(text),
  pause: (time: number) => new Promise(resolve => setTimeout(resolve, time)),
  // Needs the reactive `page`: the promise resolves once `leave` sets `opened` to false. For a
  // page that has gone already there is nothing to wait for.
  untilGone: (left: typeof page) => left.opened ? new Promise<void>(resolve => watch(() => left.opened, () => resolve(), { once: true })) : undefined,
  isAtText: () => isAtText,
  isAnswering: () => false,
  actionSheet: async (_actions: string[], title: string) => {
    asked.push(title)
    // With no tap queued, the question counts as dismissed. A test that expects no question
    // therefore has to check `asked` as well.
    return answers.shift() ?? null
  },
}))
vi.mock('./entryKinds.ts', () => ({ kindOf: () => kind }))

/**
 * Imported here rather than at the top, since loading these modules may already call
 * `onSessionReset`, and `resets` has to exist by then. `kind` may follow below because `kindOf`
 * reads it when called.
 */
const { failure, mapReply, ResponseData, unsent } = await import('@/core/request/types.ts')
const { followKept, NewEntry, sendOnce } = await import('./outbox.ts')

const second = 1000
const server: { id: string; content: string; createdOn: string; modifiedOn: string }[] = []
/**
 * Whole seconds without a time zone: 5000 ms on the performance clock give “2026-03-01 16:50:05”.
 * The phone starts at 09:00 UTC, so the two clocks are 7 hours 50 minutes apart and their times
 * cannot be compared directly.
 */
const serverText = () => new Date(Date.UTC(2026, 2, 1, 16, 50) + performance.now()).toISOString().slice(0, 19).replace('T', ' ')
const answer = <Data>(data: Data) => isOnline ? new ResponseData<Data>().setData(data) : failure<Data>('offline')

const kind: EntryKind = {
  entity: 'Account',
  isKept: true,
  hasPage: true,
  // Newest first, while `server` itself is in the order of arrival.
  list: async () => answer(server.toReversed()),
  read: async id => mapReply(answer(server.find(each => each.id === id)!), ({ content }) =>
    ({ entityMessage: [{ fieldName: 'name', fieldValue: content }] })),
}

/**
 * Not set back between tests, so no id comes twice in the whole run.
 */
let next = 0
function store(content: string) {
  server.push({ id: `entry ${++next}`, content, createdOn: serverText(), modifiedOn: serverText() })
  return new ResponseData().setData({ record_id: `entry ${next}` })
}

/**
 * “answered” and “unanswered” both store at once, but the latter reports a timeout. “broken”
 * stores nothing, and “late” stores ten seconds after its timeout was reported.
 */
type Fate = 'answered' | 'unanswered' | 'broken' | 'late'

/** The server may still be at work when the phone gives up. */
const transmit = (content: string, how: Fate) => async () => {
  if (how === 'late') setTimeout(() => store(content), 10 * second)
  else if (how !== 'broken') store(content)
  return how === 'answered' ? new ResponseData().setData({ record_id: server.at(-1)!.id }) : failure('timeout')
}

/**
 * The default is evaluated with each call: every entry gets a form object of its own, on the page
 * that is open at that moment. `begin` is not awaited; the second that passes gives it time to
 * look at the server before anything goes out.
 */
async function type(form: object = { page }, of = kind): Promise<Entry> {
  const entry = new NewEntry(of, form)
  void entry.begin()
  await vi.advanceTimersByTimeAsync(second)
  return entry
}

const tap = async (entry: Entry, content: string, how: Fate = 'answered') =>
  (await sendOnce(entry, { values: { name: content }, words: content }, transmit(content, how))).success

const contents = () => server.map(({ content }) => content)
const wait = (time: number) => void vi.advanceTimersByTime(time)
/**
 * Times are cut to seconds, so the suffix makes sure that `modifiedOn` differs from `createdOn`
 * even within the same second.
 */
const correct = () => { Object.assign(server.at(-1)!, { content: '39', modifiedOn: `${serverText()} later` }) }
/**
 * The old object has to be closed before it is replaced: forms typed so far hold on to it and see
 * that their page is gone, while later ones get the new page.
 */
function leave() {
  page.opened = page.visible = false
  page = reactive({ opened: true, visible: true })
}
/**
 * Positions of the buttons in the action sheet; null stands for closing it without a choice.
 */
const [yes, no] = [0, 1]

// The modules are loaded once for all tests, so their memory has to be emptied through `resets`.
// The server then starts with one entry, “35”, which is five seconds old when a test begins.
beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 2, 1, 9) })
  for (const reset of resets) reset()
  stored.clear()
  server.length = answers.length = asked.length = told.length = 0
  isOnline = true
  isAtText = false
  store('35')
  wait(5 * second)
})
afterEach(() => vi.useRealTimers())

// The older “35” reads exactly like the lost one, and must neither be taken for it nor lead to a
// question.
test('a lost answer comes late: the entry is there once, and nobody is asked', async () => {
  expect(await tap(await type(), '35', 'unanswered')).toBe(true)
  expect([contents(), asked]).toEqual([['35', '35'], []])
})

test('without a network, the answer comes once there is one', async () => {
  const tapped = tap(await type(), '12', 'unanswered')
  isOnline = false
  await vi.advanceTimersByTimeAsync(10 * 60 * second)
  isOnline = true
  await vi.advanceTimersByTimeAsync(5 * second)
  expect(await tapped).toBe(true)
  expect(contents()).toEqual(['35', '12'])
})

// The numbers are the seconds between the two taps and the entries at the end, “35” of the start
// included. A late entry arrives after 10 seconds, so after 20 the second tap has to find it: a
// third entry would mean it was sent twice.
test.each<[string, Fate, number, number]>([
  ['that did not arrive goes out with the next tap', 'broken', 5, 2],
  ['that arrived after all is found by the next tap', 'late', 20, 2],
  ['that arrived after all is found, however long the user waits', 'late', 600, 2],
])('an entry %s', async (_name, how, seconds, count) => {
  const entry = await type()
  expect(await tap(entry, '35', how)).toBe(false)
  await vi.advanceTimersByTimeAsync(seconds * second)
  expect(await tap(entry, '35')).toBe(true)
  expect([server.length, asked]).toEqual([count, []])
})

test.each<[string, Fate, number[], string[]]>([
  ['may want it once', 'unanswered', [yes], ['35', '12']],
  ['may want a second one', 'unanswered', [no], ['35', '12', '12']],
  ['has it once if it did not arrive', 'broken', [], ['35', '12']],
])('who leaves before the answer comes, and types it again, %s', async (_name, how, taps, has) => {
  const first = await type()
  isOnline = false
  // Not awaited: offline, the fate of this try stays open, and the user leaves in the meantime.
  void tap(first, '12', how)
  await vi.advanceTimersByTimeAsync(second)
  leave()
  answers.push(...taps)
  const again = tap(await type(), '12')
  await vi.advanceTimersByTimeAsync(10 * second)
  // As long as nobody can tell what became of the first “12”, the second one must not go out.
  expect(contents().length).toBeLessThan(3)
  isOnline = true
  await vi.advanceTimersByTimeAsync(100 * second)
  expect(await again).toBe(true)
  expect([contents(), asked.length, told]).toEqual([has, taps.length, []])
})

test('who begins anew on the same page is asked; equal lines of one form are what they want', async () => {
  const form = { page }
  // Both entries get the same form object, which makes them lines of one form. Within this test,
  // `second` is an entry and not a span of time.
  const [first, second] = [await type(form), await type(form)]
  for (const entry of [first, second]) await entry.send({ values: { name: '12' } }, transmit('12', 'answered'))
  expect([contents(), asked]).toEqual([['35', '12', '12'], []])
  // The third entry has a new form object on the same page. “Yes” takes the stored one for it, so
  // the server stays at three.
  answers.push(yes)
  expect(await tap(await type(), '12')).toBe(true)
  expect([server.length, asked.length]).toEqual([3, 1])
})

test('who has left reads once what became of it, and only when they do not type', async () => {
  const tapped = tap(await type(), '12')
  leave()
  // While the user types, even 100 seconds bring no message; it is held back, not dropped, and
  // comes once they stop.
  isAtText = true
  expect(await tapped).toBe(true)
  await vi.advanceTimersByTimeAsync(100 * second)
  expect(told).toEqual([])
  isAtText = false
  await vi.advanceTimersByTimeAsync(100 * second)
  expect(told).toEqual([expect.stringContaining('“12”已经保存')])
})

// `next` says what is still to be done and is appended to the message. Though the entry is stored,
// typing it again leads to a question, and “yes” keeps it at one “12”.
test('who leaves a form that is stored, but not finished, reads that, and is asked when they type it again', async () => {
  await (await type()).send({ values: { name: '12' }, words: '12', next: '请补充明细' }, transmit('12', 'answered'))
  leave()
  await vi.advanceTimersByTimeAsync(100 * second)
  expect(told).toEqual(['“12”已经保存。请补充明细'])
  answers.push(yes)
  expect(await tap(await type(), '12')).toBe(true)
  expect([contents(), asked.length]).toEqual([['35', '12'], 1])
})

// The second tap stores before the ten seconds of the first are over, hence the order “35”,
// `again`, “12”. The user has to learn of the extra entry whether or not both read the same.
test.each(['12', '13'])('a first try that arrives after the second one, with %s, is told of', async again => {
  const entry = await type()
  await tap(entry, '12', 'late')
  expect(await tap(entry, again)).toBe(true)
  leave()
  await vi.advanceTimersByTimeAsync(100 * second)
  expect([contents(), told]).toEqual([['35', again, '12'], [expect.stringContaining('“12”后来还是保存了')]])
})

test('who leaves while the next tap finds it reads that, and is asked if they soon type it again', async () => {
  const entry = await type()
  await tap(entry, '12', 'late')
  await vi.advanceTimersByTimeAsync(20 * second)
  const tapped = tap(entry, '12')
  leave()
  expect(await tapped).toBe(true)
  await vi.advanceTimersByTimeAsync(10 * second)
  expect(told).toEqual(['“12”已经保存'])
  // Closing the question sends nothing and the tap fails. An hour later the same content counts as
  // a new wish and goes out without a question.
  answers.push(null)
  expect(await tap(await type(), '12')).toBe(false)
  await vi.advanceTimersByTimeAsync(3600 * second)
  expect(await tap(await type(), '12')).toBe(true)
  expect([contents(), asked.length]).toEqual([['35', '12', '12'], 1])
})

// The kept record of the first try must not claim the “12” of the second: neither “saved” nor
// “missing” would be news to the user.
test('after a new start, what went out a second time is not taken for the first try', async () => {
  const entry = await type()
  await tap(entry, '12', 'broken')
  await tap(entry, '12')
  for (const reset of resets) reset()
  followKept()
  await vi.advanceTimersByTimeAsync(100 * second)
  expect([contents(), told]).toEqual([['35', '12'], []])
})

// Unlike above, the second tap belongs to another entry, typed anew. That settles the first one as
// well.
test('after a new start, nobody reads again that something is missing, nor takes an equal entry for it', async () => {
  await tap(await type(), '12', 'broken')
  await tap(await type(), '12')
  for (const reset of resets) reset()
  followKept()
  await vi.advanceTimersByTimeAsync(100 * second)
  expect([contents(), told, asked]).toEqual([['35', '12'], [], []])
})

test.each<[string, Fate, string]>([
  ['is stored', 'unanswered', '“12”已经保存'],
  ['is not there', 'broken', '“12”没有保存'],
  ['is stored a little later', 'late', '“12”已经保存'],
])('after a new start, the user learns that what was on its way %s', async (_name, how, text) => {
  const entry = await type()
  isOnline = false
  void tap(entry, '12', how)
  await vi.advanceTimersByTimeAsync(second)
  // The tap is still pending here. From now on `followKept` has nothing but the storage to go by,
  // and that has to be an empty list once the user has been told.
  for (const reset of resets) reset()
  isOnline = true
  followKept()
  await vi.advanceTimersByTimeAsync(100 * second)
  expect(told).toEqual([expect.stringContaining(text)])
  expect(stored.get('sentEntries')).toBe('[]')
})

test.each<[string, boolean, string[]]>([
  ['before it went out is missing', false, ['“12”没有保存，请重新填写']],
  ['in one tab goes out there, and no other tab says that it is missing', true, []],
])('what was saved %s', async (_name, goesOn, texts) => {
  const entry = await type()
  // Puts the words into the storage before any request exists. If nothing follows, they are
  // reported missing; if the tap comes two seconds later, `followKept` must not have spoken
  // already.
  entry.keep('12')
  followKept()
  await vi.advanceTimersByTimeAsync(2 * second)
  if (goesOn) await tap(entry, '12')
  await vi.advanceTimersByTimeAsync(10 * second)
  expect([contents().length, told]).toEqual([goesOn ? 2 : 1, texts])
})

test('what was missing, and saved once more right before the client was closed, is told of', async () => {
  const entry = await type()
  await tap(entry, '12', 'broken')
  // The earlier failure was known to the user, but keeping the entry again makes it open once
  // more, so its loss is reported.
  entry.keep('12')
  for (const reset of resets) reset()
  followKept()
  await vi.advanceTimersByTimeAsync(100 * second)
  expect(told).toEqual(['“12”没有保存，请重新填写'])
})

test('what was missing, and is saved once more when its author signs out, is told of after the next sign-in', async () => {
  const entry = await type()
  await tap(entry, '12', 'broken')
  await sendOnce(entry, { values: { name: '12' }, words: '12' }, async () => {
    // The sign-out happens while the request is under way: the refusal comes back to a session
    // that is no longer its own, and must not wipe out what is kept.
    for (const reset of resets) reset()
    session++
    return failure('refused')
  })
  followKept()
  await vi.advanceTimersByTimeAsync(100 * second)
  expect(told).toEqual(['“12”没有保存，请重新填写'])
})

test('what was on its way long ago is told of at once', async () => {
  const entry = await type()
  isOnline = false
  void tap(entry, '12', 'broken')
  // After an hour the search needs no more patience: five seconds suffice, where the other tests
  // allow a hundred.
  await vi.advanceTimersByTimeAsync(3600 * second)
  for (const reset of resets) reset()
  isOnline = true
  followKept()
  await vi.advanceTimersByTimeAsync(5 * second)
  expect(told).toEqual([expect.stringContaining('“12”没有保存')])
})

test('what a colleague has corrected meanwhile is recognised by the user', async () => {
  const entry = await type()
  isOnline = false
  const tapped = tap(entry, '12', 'unanswered')
  await vi.advanceTimersByTimeAsync(second)
  // The stored “12” now reads “39”, so its content no longer proves whose it is. Its changed time
  // makes it a candidate, and the user is asked about “39”.
  correct()
  answers.push(yes)
  isOnline = true
  await vi.advanceTimersByTimeAsync(5 * second)
  expect([await tapped, contents(), asked]).toEqual([true, ['35', '39'], [expect.stringContaining('“39”')]])
})

test('what the user makes elsewhere meanwhile is not it', async () => {
  const entry = await type()
  // New since the entry was begun, as a lost one would be, but with other content and two equal
  // times. That is no reason to ask.
  store('8')
  expect(await tap(entry, '12', 'broken')).toBe(false)
  expect(await tap(entry, '12')).toBe(true)
  expect([contents(), asked]).toEqual([['35', '8', '12'], []])
})

test.each<[string, string, Fate, number[], string[]]>([
  ['an equal entry', '35', 'broken', [no], ['35', '35']],
  ['an equal entry', '35', 'unanswered', [yes], ['35', '35']],
  ['nothing else', '12', 'broken', [], ['35', '12']],
])('who had no network until the entry went out is asked about %s', async (_name, content, how, taps, has) => {
  // Offline from the start, the entry cannot learn what the server held before, so the old “35”
  // may be its own and the user has to decide.
  isOnline = false
  const entry = await type()
  const tapped = tap(entry, content, how)
  await vi.advanceTimersByTimeAsync(5 * second)
  isOnline = true
  answers.push(...taps)
  await vi.advanceTimersByTimeAsync(5 * second)
  // After “no”, or when nothing was found, the first tap has failed and a second one sends the
  // entry.
  if (!await tapped) await tap(entry, content)
  expect([contents(), asked.length]).toEqual([has, taps.length])
})

// The “12” belongs to the finished round. It must not pass for the result of “13”, whose first try
// did not arrive.
test('an entry that was finished makes another one when it is used again', async () => {
  const entry = await type()
  await tap(entry, '12')
  expect(await tap(entry, '13', 'broken')).toBe(false)
  expect(await tap(entry, '13')).toBe(true)
  expect([contents(), asked]).toEqual([['35', '12', '13'], []])
})

test('what a list without times of changes names is not taken for a corrected entry', async () => {
  // Leaves out `modifiedOn`, so nothing shows whether “8” was changed after it was created.
  const bare = { ...kind, list: async () => mapReply(answer(server.toReversed()), all => all.map(({ id, createdOn }) => ({ id, createdOn }))) }
  const entry = await type(undefined, bare)
  store('8')
  expect(await tap(entry, '12', 'broken')).toBe(false)
  expect(asked).toEqual([])
})

test('forms whose answers got lost at the same time find what is theirs', async () => {
  const sent: [string, Fate][] = [['20', 'broken'], ['35', 'unanswered'], ['35', 'unanswered'], ['12', 'unanswered']]
  const forms = await Promise.all(sent.map(() => type()))
  await Promise.all(sent.map(([content, how], index) =>
    forms[index]!.send({ values: { name: content } }, transmit(content, how))))
  // Three ids found, and none for “20”, make four different values. If two forms claimed the same
  // “35”, there would be three.
  expect([new Set(forms.map(({ id }) => id)).size, asked]).toEqual([4, []])
})

test('a search without data proves nothing: the user decides whether the entry goes out again', async () => {
  // The list succeeds and is empty, but is marked as blank, so it must not be read as “not
  // stored”.
  const blank: EntryKind = { entity: 'Account', isSingle: true, list: async () => Object.assign(new ResponseData<[]>().setData([]), { isBlank: true }) }
  const entry = new NewEntry(blank)
  expect(await tap(entry, '1', 'broken')).toBe(false)
  // The closed question makes the second tap fail; the first button lets the third one succeed.
  answers.push(null, 0)
  expect(await tap(entry, '1')).toBe(false)
  expect(await tap(entry, '1')).toBe(true)
})

test('a first try that arrives after the second one was refused is found by the next tap', async () => {
  const entry = await type()
  await tap(entry, '12', 'late')
  // The refusal concerns this try alone: the timeout of “12” has to stay open, or the last tap
  // would store it twice.
  await entry.send({ values: { name: '13' } }, async () => failure('refused'))
  await vi.advanceTimersByTimeAsync(20 * second)
  expect(await tap(entry, '12')).toBe(true)
  expect(contents()).toEqual(['35', '12'])
})

test('a first try that arrived meanwhile is found at once where the server takes no second one', async () => {
  const entry = await type()
  await tap(entry, '12', 'broken')
  const { success } = await entry.send({ values: { name: '12' } }, async () => {
    // Plays the first try arriving just before the second is refused as a duplicate. The refusal
    // must turn into a success.
    store('12')
    return failure('refused', '已经存在')
  })
  expect(success).toBe(true)
})

test('what has no page is done once the server has said that it is stored, whatever that names', async () => {
  // The list stays empty and the reply names no id. Without a page to open, neither is needed.
  const entry = await type(undefined, { ...kind, hasPage: false, list: async () => answer([]) })
  await tap(entry, '12', 'broken')
  const { success } = await entry.send({ values: { name: '12' } }, async () => new ResponseData().setData(null))
  expect(success).toBe(true)
})

test('what never left the phone, or was refused, is not looked for', async () => {
  // In both cases it is certain that nothing was stored. The very same reply is handed back, and
  // an equal entry that appears later belongs to somebody else.
  for (const reply of [unsent(), failure('refused')]) {
    const entry = await type()
    expect(await entry.send({ values: { name: '35' } }, async () => reply)).toBe(reply)
    store('35')
    expect(await entry.find({ values: { name: '35' } })).toBeUndefined()
  }
})

// The reply is a success without an id, so the entry has to be looked up by its content, and a
// difference in case must not hide it.
test.each(['1a', '1A'])('an entry that the server stored without naming it is found, also as %s', async content => {
  const entry = await type()
  await entry.send({ values: { name: '1a' } }, async () => {
    store(content)
    return new ResponseData().setData(null)
  })
  expect(entry.id).toBe(server.at(-1)!.id)
})

test('what the server stored without naming it is not taken for an earlier try', async () => {
  const gift = { ...kind, hasPage: false }
  await tap(await type(undefined, gift), '12', 'broken')
  leave()
  // The earlier “12” is still being looked for after its page was left. This one reads the same,
  // but must not be reported as that try arriving late.
  await sendOnce(await type(undefined, gift), { values: { name: '12' } }, async () => {
    store('12')
    return new ResponseData().setData(null)
  })
  await vi.advanceTimersByTimeAsync(100 * second)
  expect([contents(), told]).toEqual([['35', '12'], []])
})
