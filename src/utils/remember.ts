import { shallowReactive } from 'vue'
import { ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'

/**
 * What the server says about entities, asked for once in a session. `known` holds its answers by entity, for what has to be
 * drawn without waiting. An answer without data is drawn, too, but the next caller asks again.
 */
export function remember<T extends object>(ask: (entity: string) => Promise<ResponseData<T>>) {
  const known = shallowReactive<Record<string, T>>({})
  const told = new Set<string>()
  const asked = new Map<string, Promise<ResponseData<T>>>()

  function load(entity: string): Promise<ResponseData<T>> {
    const running = asked.get(entity) ?? ask(entity).then(reply => {
      asked.delete(entity)
      if (reply.success && !(reply.isBlank && entity in known)) known[entity] = reply.data
      if (reply.success && !reply.isBlank) told.add(entity)
      return reply
    })
    asked.set(entity, running)
    return running
  }

  const of = async (entity: string): Promise<ResponseData<T>> =>
    told.has(entity) ? new ResponseData<T>().setData(known[entity]!) : load(entity)

  /** Asks again, while the known answer stays in use. True when another one came. */
  async function renew(entity: string): Promise<boolean> {
    const before = JSON.stringify(known[entity])
    const { success, data, isBlank } = await load(entity)
    return success && !isBlank && JSON.stringify(data) !== before
  }

  function forget(entity: string) {
    told.delete(entity)
    delete known[entity]
  }

  onSessionReset(() => {
    asked.clear()
    Object.keys(known).forEach(forget)
  })

  return { known, of, renew, forget }
}
