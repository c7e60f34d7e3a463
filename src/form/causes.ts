/** What set a change off. The first five are what a form starts with. */
export type Cause =
  | 'owner' | 'default' | 'parent' | 'copied'
  /** The mapping of one of these filled the field. */
  | 'mapped'
  /** A stored record opened; nothing changed. */
  | 'stored'
  /** The user typed it, or a formula or a script did so for them. */
  | 'entered'
  /** The user picked it. Picking the same again counts. */
  | 'chosen'
  | 'mappedByChoice' | 'cascadedByChoice'
  /** It stands in a line that a chosen record brought. */
  | 'brought'

const inherited: Partial<Record<Cause, Cause>> =
  { owner: 'mapped', default: 'mapped', parent: 'mapped', copied: 'mapped', mapped: 'mapped', brought: 'brought' }

/** What follows from something that a form or a line starts with belongs to that start, too. */
export const causeAfter = (cause: Cause, otherwise: Cause): Cause => inherited[cause] ?? otherwise

/** These belong to what a new form starts with, in place of what the user put into it. */
export const starting: readonly Cause[] = ['default', 'parent', 'mapped']
