import { onScopeDispose } from 'vue'
import type { Cause, FollowUps } from '../family.ts'

const inherited: Partial<Record<Cause, Cause>> =
  { owner: 'mapped', default: 'mapped', parent: 'mapped', copied: 'mapped', mapped: 'mapped', brought: 'brought' }

/** What follows from something that a form or a line starts with belongs to that start, too. */
export const causeAfter = (cause: Cause, otherwise: Cause): Cause => inherited[cause] ?? otherwise

export function createFollowUps(): FollowUps {
  const planned = new Map<string, () => Promise<void>>()
  const unanswered = new Map<string, () => void>()

  function askAgain() {
    const missed = [...unanswered.values()]
    unanswered.clear()
    for (const plan of missed) plan()
  }

  addEventListener('online', askAgain)
  onScopeDispose(() => {
    removeEventListener('online', askAgain)
    planned.clear()
  })

  return {
    plan(key, delay, ask) {
      unanswered.delete(key)
      let running: Promise<void> | undefined
      const isPresent = () => planned.get(key) === start
      // An answer that nobody understands stops no save.
      const start = () => running ??= react().catch(error => console.error(error))

      const react = async () => {
        try {
          const effect = await ask()
          if (!isPresent()) return
          if (effect === null) unanswered.set(key, () => this.plan(key, 0, ask))
          effect?.()
        } finally {
          if (isPresent()) planned.delete(key)
        }
      }

      planned.set(key, start)
      setTimeout(() => isPresent() && start(), delay)
    },
    async settle() {
      askAgain()
      while (planned.size) await Promise.all([...planned.values()].map(start => start()))
    },
  }
}
