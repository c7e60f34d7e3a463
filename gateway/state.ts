import { AsyncLocalStorage } from 'node:async_hooks'

const served = new AsyncLocalStorage<string>()
const memories = new Map<string, Map<unknown, unknown>>()

/** Answers from a sample organisation of this name: until it is done, all states mean its own. */
export const inOrganisation = <T>(name: string, answer: () => T): T => served.run(name, answer)

function memory() {
  const name = served.getStore() ?? ''
  const known = memories.get(name)
  if (known) return known
  const made = new Map<unknown, unknown>()
  memories.set(name, made)
  return made
}

/** A part of the sample organisation's memory: made when first asked for, and made afresh after a reset. */
export const state = <T>(make: () => T) => (): T => {
  const values = memory()
  if (!values.has(make)) values.set(make, make())
  return values.get(make) as T
}

export const resetState = () => memory().clear()
