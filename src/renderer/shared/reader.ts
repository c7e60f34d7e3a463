import { storage } from '@/core/storage.ts'
import { randomString } from '@/utils/tools/texts.ts'

/** Tells one reader of shared forms from another: the messenger's own id, or one that this browser keeps. */
export function readerId(): string {
  const known = storage.get('openId')
  if (known) return known
  const made = randomString(32)
  storage.set('openId', made)
  return made
}
