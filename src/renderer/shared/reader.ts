import { storage } from '@/core/storage.ts'

/** Tells one reader of shared forms from another: the messenger's own id, or one that this browser keeps. */
export function readerId(): string {
  const known = storage.get('openId')
  if (known) return known
  const made = crypto.randomUUID()
  storage.set('openId', made)
  return made
}
