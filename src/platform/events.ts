/** Events that concern the whole client. Other folders add theirs by declaration merging. */
export interface GlobalEvents {
  appHide: void
  appShow: void
}

type Listener<E extends keyof GlobalEvents> = (value: GlobalEvents[E]) => void

const listeners = new Map<keyof GlobalEvents, Set<Listener<never>>>()

export function onEvent<E extends keyof GlobalEvents>(event: E, listener: Listener<E>): () => void {
  const all = listeners.get(event) ?? new Set()
  listeners.set(event, all.add(listener as Listener<never>))
  return () => void all.delete(listener as Listener<never>)
}

export function emitEvent<E extends keyof GlobalEvents>(event: E, ...[value]: GlobalEvents[E] extends void ? [] : [GlobalEvents[E]]) {
  for (const listener of [...(listeners.get(event) ?? [])]) {
    try {
      (listener as (value: unknown) => void)(value)
    } catch (error) {
      // Whoever has just saved something must not take it for lost because another page stumbles over the news.
      reportError(error)
    }
  }
}

document.addEventListener('visibilitychange', () => emitEvent(document.hidden ? 'appHide' : 'appShow'))
