import { missing, type ScriptResult, withoutCredentials, wrong } from './scriptResult.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { gwRequest } from '@/core/request/gwRequest.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { notDisabled } from '@/services/advQuery.ts'
import { req_shorturl } from '@/services/shareForm.ts'

type Values = Record<string, unknown>

const isRecord = (value: unknown): value is Values => typeof value === 'object' && value !== null && !Array.isArray(value)

async function ask(path: string, options: Parameters<typeof gwRequest>[1]): Promise<ResponseData> {
  const reply = await gwRequest(path, options)
  const isCredential = typeof reply.data === 'string' && /token/i.test(path)
  return Object.assign(reply, { data: isCredential ? undefined : withoutCredentials(reply.data) })
}

/** The questions that scripts ask the server. The token travels with them, and is never shown to a script. */
export const scriptApi = {
  $require: {
    intraDomain(url = '', method = '', query: Values = {}, data: unknown = {}, condition: Values = {}): ScriptResult | Promise<ResponseData> {
      const wrongCall = missing('$require.intraDomain', { url })
      // What begins otherwise would become part of another server's name.
      if (wrongCall || !/^\/(?!\/)/.test(url)) return wrongCall ?? wrong('$require.intraDomain', 'not match param', 'url')
      const way = String(method).toUpperCase()
      if (way !== 'GET' && way !== 'POST') return wrong('$require.intraDomain', 'not match param', 'method')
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
    updataModuleInformation: (entity: string, record_id: string, data: Values, kind = '') =>
      ask(kind === 'mx' ? '/gw/entity/updateWithDetail' : '/gw/customentity/update', {
        method: 'POST', data, query: { entity, record_id, entityName: entity },
      }),
    addModuleInformation: (entity: string, data: Values) => ask('/gw/customentity/add', { method: 'POST', data, query: { entity } }),
    wholeModuleInformation: (entity: string, entityId: string) => ask('/gw/genericEntity/GetEntityDataV2', { query: { entity, entityId } }),
    shorturl: (address: string, validity: string) => req_shorturl(address, validity),
  },
}
