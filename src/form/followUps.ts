import { onScopeDispose } from 'vue'

/** What an answer does to the form; null says that some of it is missing. */
export type Effect = (() => void | null) | undefined

/** What changes set off: questions to the server, whose answers change the form again. */
export interface FollowUps {
  /**
   * Asks after a while, in which the user may go on typing. What was planned under the same key before is dropped, also
   * when its question is on its way. What got no answer, and says so with null, is asked again once there is a network,
   * at the latest when the form is saved. `chosen` names a field which stands beside what belongs to its
   * former record until then.
   */
  plan(key: string, delay: number, ask: () => Promise<Effect | null>, chosen?: string): void
  /** Asks at once what is planned under that key, until nothing is any more. */
  answered(key: string): Promise<void>
  /** Asks at once what is still to be asked, until nothing follows any more. */
  settle(): Promise<void>
  /** The chosen fields that got no answer all the same. */
  outdated(): string[]
}

export function createFollowUps(): FollowUps {
  const planned = new Map<string, () => Promise<void>>()
  /** What got no answer. */
  const missed = new Map<string, Parameters<FollowUps['plan']>>()

  const plan: FollowUps['plan'] = (key, delay, ask, chosen) => {
    missed.delete(key)
    let running: Promise<void> | undefined
    const isPresent = () => planned.get(key) === start
    const start = () => running ??= react()

    async function react() {
      try {
        const effect = await ask()
        if (!isPresent()) return
        if ((effect === null || effect?.() === null) && isPresent()) missed.set(key, [key, 0, ask, chosen])
      } catch (error) {
        // An answer that nobody understands stops no save.
        console.error(error)
      }
      if (isPresent()) planned.delete(key)
    }

    planned.set(key, start)
    setTimeout(() => isPresent() && start(), delay)
  }

  const askAgain = () => [...missed.values()].forEach(question => plan(...question))

  addEventListener('online', askAgain)
  onScopeDispose(() => {
    removeEventListener('online', askAgain)
    planned.clear()
  })

  async function finish() {
    while (planned.size) await Promise.all([...planned.values()].map(start => start()))
  }

  return {
    plan,
    async answered(key) {
      while (planned.has(key)) await planned.get(key)!()
    },
    async settle() {
      // Its answer may get lost while a save waits for it.
      await finish()
      askAgain()
      await finish()
    },
    outdated: () => [...new Set([...missed.values()].flatMap(([,,, chosen]) => chosen ?? []))],
  }
}
