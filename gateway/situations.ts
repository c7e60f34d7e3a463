import { setTimeout } from 'node:timers/promises'
import { type Call, demand, type Endpoints, type Envelope } from './call.ts'
import { playEdition } from './organisation/people.ts'
import { expireSessions } from './sessions.ts'
import { resetState, state } from './state.ts'

/** What a test asked for: how the next calls of a path are answered. */
interface Situation {
  path: string
  times: number
  delay: number
  /** The answer waits until the test lets it go. */
  held: boolean
  status: number
  reply: Partial<Envelope>
}

const situations = state<Situation[]>(() => [])

const manners = state(() => ({ isLoose: false }))

/** Answers come in other types, as `loosen` has them. */
export const isLoose = () => manners().isLoose

/** Stands only here: a real server has no such addresses. */
export const control: Endpoints<Call> = {
  'POST /sample/next': ({ body }) => {
    const { times = 1, delay = 0, held = false, status = 200, reply = {} } = body as Partial<Situation>
    situations().push({ path: demand(body, 'path'), times, delay, held, status, reply })
  },
  /** Answers when every call that a test prepared for has come. */
  'POST /sample/asked': async ({ body }) => {
    while (situations().some(({ path, times }) => path === body.path && times > 0)) await setTimeout(20)
  },
  'POST /sample/release': ({ body }) => {
    for (const situation of situations()) if (situation.path === body.path) situation.held = false
  },
  'POST /sample/expire': expireSessions,
  'POST /sample/loosen': () => { manners().isLoose = true },
  /** Starts over, for a test of another edition with all companies in that one. */
  'POST /sample/reset': ({ body }) => {
    resetState()
    if (body.edition) playEdition(String(body.edition))
  },
}

/** Takes the situation that the next call of a path meets, if there is one. */
export function nextSituation(path: string): Situation | undefined {
  const situation = situations().find(each => each.path === path && each.times > 0)
  if (situation) situation.times--
  return situation
}

export async function waitFor(situation: Situation) {
  await setTimeout(situation.delay)
  // The next test starts without those that this one forgot.
  while (situation.held && situations().includes(situation)) await setTimeout(20)
}
