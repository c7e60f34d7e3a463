import { shallowReactive } from 'vue'
import { quietly } from '@/core/request/gwRequest.ts'
import { ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import { pause } from '@/platform/index.ts'

interface Question<T> {
  reply: Promise<ResponseData<T>>
  /** Whoever knows an earlier answer goes on with that. */
  isLate: Promise<void>
}

/** In milliseconds. */
const patience = 1000

/**
 * What the server says about entities, asked for once in a session, or again by the first caller after `lasts` milliseconds.
 * `known` holds its answers by entity, for what has to be drawn without waiting. An answer without data is drawn, too, but the
 * next caller asks again.
 */
export function remember<T extends object>(ask: (entity: string) => Promise<ResponseData<T>>, lasts = Infinity) {
  const known = shallowReactive<Record<string, T>>({})
  /** When the server said so. */
  const told = new Map<string, number>()
  const asked = new Map<string, Question<T>>()

  function load(entity: string): Question<T> {
    const question = asked.get(entity) ?? { reply: ask(entity).then(reply => take(entity, reply)), isLate: pause(patience) }
    asked.set(entity, question)
    return question
  }

  function take(entity: string, reply: ResponseData<T>): ResponseData<T> {
    asked.delete(entity)
    if (reply.success && !reply.isBlank) told.set(entity, Date.now())
    // Pages follow what is known: the same answer changes nothing for them.
    const isNews = !(entity in known) || !reply.isBlank && JSON.stringify(reply.data) !== JSON.stringify(known[entity])
    if (reply.success && isNews) known[entity] = reply.data
    return reply
  }

  const last = (entity: string) => new ResponseData<T>().setData(known[entity]!)

  async function of(entity: string): Promise<ResponseData<T>> {
    if (!told.has(entity)) return load(entity).reply
    const known = last(entity)
    if (Date.now() - told.get(entity)! < lasts) return known
    const question = quietly(() => load(entity))
    const reply = await Promise.race([question.reply, question.isLate])
    return reply?.success && !reply.isBlank ? reply : known
  }

  /** For taps: what is known counts at once, and may be asked for again meanwhile. */
  function lastOf(entity: string): Promise<ResponseData<T>> {
    const asked = of(entity)
    return told.has(entity) ? Promise.resolve(last(entity)) : asked
  }

  /** Asks again, while the known answer stays in use. True when another one came. */
  async function renew(entity: string): Promise<boolean> {
    const before = known[entity]
    const { success, isBlank } = await load(entity).reply
    return success && !isBlank && known[entity] !== before
  }

  function forget(entity: string) {
    told.delete(entity)
    delete known[entity]
  }

  onSessionReset(() => {
    asked.clear()
    Object.keys(known).forEach(forget)
  })

  return { known, of, lastOf, renew, forget }
}

/** By entity, the name of its id field, which only its records tell. What colleagues write to one another is not read as these are. */
export const idFields = new Map([['Activity', 'activityId'], ['Approval', 'approvalId']])
