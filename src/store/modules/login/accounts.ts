import { storage } from '@/core/storage.ts'
import type { SignInParameters } from '@/core/userinfo.ts'

/** Keeps the parameters of the last sign-in, the password only where the user wants that. */
export function MEMORY_PASS(signIn: SignInParameters) {
  storage.set('cache_loginParams', { ...signIn, userpass: signIn.memory ? signIn.userpass : '' })
}

/** Keeps the list of accounts to choose from. An account that is no longer to be remembered loses its password. */
export function CACHE_USERS({ username, userpass, memory, organization_id }: SignInParameters) {
  const accounts = storage.get('user_list') ?? []
  const others = accounts.filter(account => account.name !== username)
  if (memory) storage.set('user_list', [{ name: username, pass: userpass, organization_id }, ...others])
  else if (others.length < accounts.length) withoutPassword(username)
}

/** The server refused the remembered password, so it is not tried again. */
export function forgetRefusedPassword(username: string) {
  storage.set('cache_loginParams', false)
  withoutPassword(username)
}

/** The user has a new password: the account stays remembered, the old password does not. */
export function forgetOldPassword(username: string) {
  const last = storage.get('cache_loginParams')
  if (last && last.username === username) storage.set('cache_loginParams', { ...last, userpass: '' })
  withoutPassword(username)
}

function withoutPassword(username: string) {
  const accounts = storage.get('user_list') ?? []
  storage.set('user_list', accounts.map(account => account.name === username ? { ...account, pass: '' } : account))
}
