import { shallowReactive } from 'vue'
import type { ResponseData } from '@/core/request/types.ts'
import { onSessionReset } from '@/core/session.ts'
import {
  entitySetting, getMultipleLayout, getParentChildModule, req_EntityCheckPrivileges,
} from '@/services/universal/entities.ts'

/**
 * What the server says about entities, asked for once in a session. `of` answers as the server did, at once when it is
 * known; `known` holds the answers by entity, for what has to be drawn now.
 */
function remember<T extends object>(ask: (entity: string) => Promise<ResponseData<T>>) {
  const known = shallowReactive<Record<string, T>>({})
  const asked = new Map<string, Promise<ResponseData<T>>>()

  async function load(entity: string): Promise<ResponseData<T>> {
    const reply = await ask(entity)
    // A server with nothing to say about an entity answers null.
    if (reply.success) known[entity] = reply.data ??= {} as T
    else asked.delete(entity)
    return reply
  }

  onSessionReset(() => {
    asked.clear()
    for (const entity of Object.keys(known)) delete known[entity]
  })

  function of(entity: string): Promise<ResponseData<T>> {
    if (!asked.has(entity)) asked.set(entity, load(entity))
    return asked.get(entity)!
  }

  return { known, of }
}

export const { known: settings, of: settingOf } = remember(entitySetting)

/** What the signed-in user may do with the records of an entity. */
export const { known: rights, of: rightsOn } = remember(req_EntityCheckPrivileges)

/** The layouts among which a new record's form is chosen. */
export const { of: formLayoutsOf } = remember(getMultipleLayout)

/** Documents and their detail lines. */
export const { known: modules, of: moduleOf } = remember(entityName => getParentChildModule({ entityName }))
