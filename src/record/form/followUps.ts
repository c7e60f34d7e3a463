import { onScopeDispose } from 'vue'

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
