/*
 * Runs questions after a delay and applies the effects of their answers, one plan for each key. A
 * question answered with null is kept and asked again when the browser is back online or the form
 * settles. Disposing of the scope drops all plans, so late answers change nothing.
 */
import { onScopeDispose } from 'vue'
import type { Cause, FollowUps } from '../family.ts'

const inherited: Partial<Record<Cause, Cause>> =
  { owner: 'mapped', default: 'mapped', parent: 'mapped', copied: 'mapped', mapped: 'mapped', brought: 'brought' }

/** What follows from something that a form or a line starts with belongs to that start, too. */
export const causeAfter = (cause: Cause, otherwise: Cause): Cause => inherited[cause] ?? otherwise

export function createFollowUps(): FollowUps {
  const planned = new Map<string, () => Promise<void>>()
  /** What got no answer. */
  const missed = new Map<string, Parameters<FollowUps['plan']>[2]>()

  // Planning a key again replaces its entry; the older run then finds itself no longer present and
  // its answer is ignored.
  const plan: FollowUps['plan'] = (key, delay, ask) => {
    missed.delete(key)
    let running: Promise<void> | undefined
    const isPresent = () => planned.get(key) === start
    // The timer and `settle` share one run, whichever comes first.
    const start = () => running ??= react()

    async function react() {
      try {
        const effect = await ask()
        if (!isPresent()) return
        if (effect === null) missed.set(key, ask)
        effect?.()
      } catch (error) {
        // An answer that nobody understands stops no save.
        console.error(error)
      }
      // The effect may have planned the same key anew, and that plan must stay.
      if (isPresent()) planned.delete(key)
    }

    planned.set(key, start)
    setTimeout(() => isPresent() && start(), delay)
  }

  const askAgain = () => [...missed].forEach(([key, ask]) => plan(key, 0, ask))

  addEventListener('online', askAgain)
  onScopeDispose(() => {
    removeEventListener('online', askAgain)
    planned.clear()
  })

  return {
    plan,
    async settle() {
      askAgain()
      // Starts plans without waiting for their delay, and loops because effects may plan more.
      while (planned.size) await Promise.all([...planned.values()].map(start => start()))
    },
  }
}
