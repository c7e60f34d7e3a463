/*
 * Gives scripts a fixed set of requests to the server, to a path of their own choosing or to the
 * records of a module. Reads and writes pass through `ask`, which filters the reply before a
 * script gets it, and writes also hand their promise to `keepPage`. A wrong argument to
 * `intraDomain` is answered with a failed result, and no request is sent.
 */
import { missing, type ScriptResult, withoutCredentials, wrong } from './scriptResult.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { gwRequest } from '@/core/request/gwRequest.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { currentPage, keepPage } from '@/platform/index.ts'
import { notDisabled } from '@/services/advQuery.ts'
import { req_shorturl } from '@/services/shareForm.ts'

type Values = Record<string, unknown>

const isRecord = (value: unknown): value is Values => typeof value === 'object' && value !== null && !Array.isArray(value)

async function ask(path: string, options: Parameters<typeof gwRequest>[1]): Promise<ResponseData> {
  const reply = await gwRequest(path, options)
  // A bare string has no field name by which `withoutCredentials` could leave it out, so the path
  // decides: one like "/gw/getToken" loses its string, while an object is still filtered by name.
  const isCredential = typeof reply.data === 'string' && /token/i.test(path)
  return Object.assign(reply, { data: isCredential ? undefined : withoutCredentials(reply.data) })
}

/**
 * The page is read when the call is made, not when the reply comes, by which time the user may
 * have moved on.
 */
const store = (path: string, data: Values, query: Values) =>
  keepPage(currentPage.value!, ask(path, { method: 'POST', data, query }))

/** The questions that scripts ask the server. The token travels with them, and is never shown to a script. */
export const scriptApi = {
  $require: {
    intraDomain(url = '', method = '', query: Values = {}, data: unknown = {}, condition: Values = {}): ScriptResult | Promise<ResponseData> {
      const wrongCall = missing('$require.intraDomain', { url })
      // What begins otherwise would become part of another server's name.
      if (wrongCall || !/^\/(?!\/)/.test(url)) return wrongCall ?? wrong('$require.intraDomain', 'not match param', 'url')
      // Takes "get" as "GET"; an empty method passes the check above and fails on the next line.
      const way = String(method).toUpperCase()
      if (way !== 'GET' && way !== 'POST') return wrong('$require.intraDomain', 'not match param', 'method')
      // Null and arrays fail here, while an omitted `data` has become an empty object.
      if (!isRecord(data)) return wrong('$require.intraDomain', 'typeof error param', 'data')
      return ask(url, { method: way, data, durl: query, condition })
    },
  },
  $api: {
    getModuleInformation: (
      entity: string, fields: string, filters: FilterCondition[] = [], page = 1, type: FilterGroup['type'] = 'AND', children: FilterGroup[] = [],
    ) => ask('/gw/entity/adv-queryZn', {
      method: 'POST',
      durl: { page_no: page },
      condition: { type, filters: [...entity === 'User' ? [notDisabled] : [], ...filters], children },
      query: { entity, fields },
    }),
    // Only the kind "mx" takes the path with details; the record is named in the query, and its
    // new values are the body.
    updataModuleInformation: (entity: string, record_id: string, data: Values, kind = '') =>
      store(kind === 'mx' ? '/gw/entity/updateWithDetail' : '/gw/customentity/update', data, { entity, record_id, entityName: entity }),
    addModuleInformation: (entity: string, data: Values) => store('/gw/customentity/add', data, { entity }),
    wholeModuleInformation: (entity: string, entityId: string) => ask('/gw/genericEntity/GetEntityDataV2', { query: { entity, entityId } }),
    shorturl: (address: string, validity: string) => req_shorturl(address, validity),
  },
}
