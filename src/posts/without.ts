import type { Named } from '@/utils/choosePeople.ts'

/** Those who are not among the others. Namesakes differ in their ids; where these are missing, names have to do. */
export const without = (people: readonly Named[], others: readonly Named[]): Named[] => people.filter(({ id, name }) =>
  !others.some(other => id && other.id ? other.id === id : other.name === name))
