import { shallowReactive } from 'vue'
import { ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'

/**
 * What the server says about entities, asked for once in a session. `known` holds its answers by entity, for what has to
 * be drawn now. A server that has nothing to say answers null, which counts as `nothing`.
 */
export function remember<T extends object>(ask: (entity: string) => Promise<ResponseData<T>>, nothing = {} as T) {
  const known = shallowReactive<Record<string, T>>({})
  const asked = new Map<string, Promise<ResponseData<T>>>()

  function load(entity: string): Promise<ResponseData<T>> {
    const running = asked.get(entity) ?? ask(entity).then(reply => {
      asked.delete(entity)
      if (reply.success) known[entity] = reply.data ??= nothing
      return reply
    })
    asked.set(entity, running)
    return running
  }

  /** Answers as the server did, at once when it is known. */
  const of = async (entity: string): Promise<ResponseData<T>> =>
    known[entity] ? new ResponseData<T>().setData(known[entity]) : load(entity)

  /** Asks again; until another answer comes, the known one counts. True when one came. */
  async function renew(entity: string): Promise<boolean> {
    const before = JSON.stringify(known[entity])
    const { success, data } = await load(entity)
    return success && JSON.stringify(data) !== before
  }

  const forget = (entity: string) => void delete known[entity]

  onSessionReset(() => {
    asked.clear()
    Object.keys(known).forEach(forget)
  })

  return { known, of, renew, forget }
}
