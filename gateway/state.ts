const forget: (() => void)[] = []

/** A part of the sample organisation's memory: made when first asked for, and made afresh after a reset. */
export function state<T>(make: () => T): () => T {
  let value: T | undefined
  forget.push(() => { value = undefined })
  return () => (value ??= make())
}

export function resetState() {
  for (const each of forget) each()
}
