import { onScopeDispose } from 'vue'
import type { Cause } from '../family.ts'

/** What an answer does to the form. */
export type Effect = (() => void) | undefined

/** What changes set off: questions to the server, whose answers change the form again. */
export interface FollowUps {
  /**
   * Asks after a while, in which the user may go on typing. What was planned under the same key before is dropped, also
   * when its question is on its way.
   */
  plan(key: string, delay: number, ask: () => Promise<Effect>): void
  /** Asks at once what is still to be asked, until nothing follows any more. */
  settle(): Promise<void>
}

const inherited: Partial<Record<Cause, Cause>> =
  { owner: 'mapped', default: 'mapped', parent: 'mapped', copied: 'mapped', mapped: 'mapped', brought: 'brought' }

/** What follows from something that a form or a line starts with belongs to that start, too. */
export const causeAfter = (cause: Cause, otherwise: Cause): Cause => inherited[cause] ?? otherwise

export function createFollowUps(): FollowUps {
  const planned = new Map<string, () => Promise<void>>()
  onScopeDispose(() => planned.clear())

  return {
    plan(key, delay, ask) {
      let running: Promise<void> | undefined
      const isPresent = () => planned.get(key) === start
      const start = () => running ??= ask().then(effect => {
        if (!isPresent()) return
        planned.delete(key)
        effect?.()
      })
      planned.set(key, start)
      setTimeout(() => isPresent() && start(), delay)
    },
    async settle() {
      while (planned.size) await Promise.all([...planned.values()].map(start => start()))
    },
  }
}
