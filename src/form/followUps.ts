import { onScopeDispose } from 'vue'

/** Puts an answer into the form. It returns null when a part of the answer got lost. */
export type Effect = (() => void | null) | undefined

/** Questions to the server that follow from changes, such as what a chosen customer means for the other fields. */
export interface FollowUps {
  /**
   * Asks after `delay` milliseconds. A newer question with the same key replaces this one, also while that is on its way. When
   * `ask` answers null, no reply came: the question is repeated once the phone is online again, and before the form is saved.
   * `chosen` is the label of the changed field, if others show what belonged to its former record until the answer is there.
   */
  plan(key: string, delay: number, ask: () => Promise<Effect | null>, chosen?: string): void
  /** Asks without the delay, and waits for the answer; without a key, for all. */
  answered(key?: string): Promise<void>
  /** Repeats what got no reply. */
  askAgain(): void
  /** Asks all without delay, repeats what got no reply, and waits until no answer leads to another question. */
  settle(): Promise<void>
  /** The `chosen` labels of questions that still have no reply, be it lost or on its way. */
  outdated(): string[]
}

export function createFollowUps(): FollowUps {
  const planned = new Map<string, () => Promise<void>>()
  /** Those without a reply: it is on its way while they are `planned`, or else got lost. */
  const open = new Map<string, Parameters<FollowUps['plan']>>()

  const plan: FollowUps['plan'] = (key, delay, ask, chosen) => {
    open.set(key, [key, 0, ask, chosen])
    let running: Promise<void> | undefined
    const isPresent = () => planned.get(key) === start
    const start = () => running ??= react()

    async function react() {
      let isAnswered = true
      try {
        const effect = await ask()
        if (!isPresent()) return
        isAnswered = effect !== null && effect?.() !== null
      } catch (error) {
        // An answer that cannot be used does not keep the form from being saved.
        console.error(error)
      }
      if (!isPresent()) return
      planned.delete(key)
      if (isAnswered) open.delete(key)
    }

    planned.set(key, start)
    setTimeout(() => isPresent() && start(), delay)
  }

  const askAgain = () => [...open.values()].forEach(question => planned.has(question[0]) || plan(...question))

  addEventListener('online', askAgain)
  onScopeDispose(() => {
    removeEventListener('online', askAgain)
    planned.clear()
    open.clear()
  })

  async function finish() {
    while (planned.size) await Promise.all([...planned.values()].map(start => start()))
  }

  return {
    plan, askAgain,
    async answered(key) {
      if (key === undefined) return finish()
      while (planned.has(key)) await planned.get(key)!()
    },
    async settle() {
      // What got no reply until now has one more chance.
      await finish()
      askAgain()
      await finish()
    },
    outdated: () => [...new Set([...open.values()].flatMap(([,,, chosen]) => chosen ?? []))],
  }
}
