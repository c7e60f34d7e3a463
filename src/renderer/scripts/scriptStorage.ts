import { getActivePinia } from 'pinia'
import { credentials, done, fail, missing, type ScriptResult, withoutCredentials } from './scriptResult.ts'
import { isVisit } from '@/core/session.ts'
import { storage, type StoredValues } from '@/core/storage.ts'

/** What the sign-in stands on: whoever could write it would choose the server that gets the token. */
const guarded = ['userinfo', 'cache_loginParams', 'user_list', 'sessionKey', 'domain_list', 'organization', 'organizationId', 'loginMode']

/** What guests of one phone leave behind is theirs alone; nothing of its user is shown to them. */
const keyOf = (name: string) => (isVisit() ? `visit ${name}` : name) as keyof StoredValues

function reading(member: string, name: string, read: () => unknown): ScriptResult {
  const wrongCall = missing(member, { name })
  if (wrongCall) return wrongCall
  try {
    return done(credentials.includes(name.split('/').at(-1)!) ? undefined : withoutCredentials(read()))
  } catch (error) {
    return fail(String(error))
  }
}

/** The values, stores and facts of the client that scripts may know. */
export const scriptStorage = {
  $storage: {
    set(name = '', value: unknown = undefined) {
      if (value === undefined || value === null) return missing('$storage.set', { value })
      if (guarded.includes(name)) return fail(`Function $storage.set error: "${name}" belongs to the sign-in`)
      storage.set(keyOf(name), value as never)
      return done()
    },
    get: (name = '') => reading('$storage.get', name, () => guarded.includes(name) && name !== 'userinfo' ? undefined : storage.get(keyOf(name))),
  },
  $store: {
    getState: (name = '') => reading('$store.getState', name, () => getActivePinia()!.state.value[name]),
    getGetter: (name = '') => reading('$store.getGetter', name, () => {
      const at = name.lastIndexOf('/')
      return (getActivePinia()!._s.get(name.slice(0, at)) as Record<string, unknown> | undefined)?.[name.slice(at + 1)]
    }),
  },
  $info: {
    loginInfo() {
      const last = !isVisit() && storage.get('cache_loginParams')
      if (!last) return fail('Function $info.loginInfo error: can not find login info')
      const { username, memory, organization_id } = last
      return done({ username, memory, organization_id })
    },
  },
}
