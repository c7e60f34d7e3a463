import { onSessionReset } from './session.ts'

/** All who ask while a load runs share its answer; the next user gets one of their own. */
export function shareLoad<T>(load: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined
  const end = () => { running = undefined }
  onSessionReset(end)
  return () => running ??= load().finally(end)
}
