import type { Named } from '@/utils/choosePeople.ts'

/**
 * The names of people, after each of the others took away one that is theirs. Ids do not help: behind a deleted colleague,
 * names stand beside the wrong ones.
 */
export function namesOf(people: readonly Named[], others: readonly Named[] = []): string {
  const names = people.map(({ name }) => name).filter(Boolean)
  for (const { name } of others) if (names.includes(name)) names.splice(names.indexOf(name), 1)
  return names.join('、')
}
