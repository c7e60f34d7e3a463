import type { PushMessage } from '@/platform/index.ts'

/** What to tell the user about a message that arrived; some servers write it as `{title=Hello, content=World}`. */
export function readPushMessage({ title, content, payload }: PushMessage): { title: string; content: string } | null {
  if (!payload) return null
  if (typeof payload !== 'string') return { title, content }
  const pairs = payload.slice(1, -1).split(',').map(piece => piece.split('='))
  const values = Object.fromEntries(pairs.map(([name = '', value = '']) => [name.replace(/\s/g, ''), value]))
  return values.title || values.content ? { title: values.title ?? '', content: values.content ?? '' } : null
}
