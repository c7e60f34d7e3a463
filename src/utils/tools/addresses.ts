import { presentCredentials } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'

/** The address of a stored picture. */
export const imgUrl = (path: string) => withPrefix(path, storage.get('userinfo')?.imgBucketDomain)

/** The address of a stored file. */
export const attUrl = (path: string) => withPrefix(path, storage.get('userinfo')?.fileBucketDomain)

const withPrefix = (path: string, prefix = '') => path && path.includes(prefix) ? path : prefix + path

export function userPhoto(userId: string): string {
  const { address, token } = presentCredentials()
  return `${address}/appLogin/getUserPhoto?${new URLSearchParams({ loginToken: token, userId })}`
}
