/** What set a change off. */
export type Cause =
  /** A new form starts with these. The parent is the record on whose page it was begun. */
  | 'owner' | 'default' | 'parent' | 'copied'
  /** The mapping of one of these filled the field. */
  | 'mapped'
  /** A stored record opened. */
  | 'stored'
  /** The user typed it, or a formula or a script did so for them. */
  | 'entered'
  /** The user picked it. Picking the same again counts. */
  | 'chosen'
  | 'mappedByChoice' | 'cascadedByChoice'
  /** It stands in a line that a chosen record brought. */
  | 'brought'

/** What that means for whoever reacts. */
interface Origin {
  /** What follows from it came this way; without this, each answer says how. */
  after?: Cause
  /** It takes no place of anything that the user put in, and is no change to what the form starts with. */
  isStart?: boolean
  /** Later than all that came before, also of what records still bring. */
  isEntered?: boolean
  /** It came with a record, and is as that one has it. */
  isRecorded?: boolean
  /** It follows from a chosen record, and may come late. */
  followsChoice?: boolean
  /** Nothing changed, so nothing is worked out anew. */
  isUnchanged?: boolean
}

export const causes: Readonly<Record<Cause, Origin>> = {
  owner: { after: 'mapped' },
  default: { after: 'mapped', isStart: true },
  parent: { after: 'mapped', isStart: true },
  copied: { after: 'mapped', isRecorded: true },
  mapped: { after: 'mapped', isStart: true, isRecorded: true },
  stored: { isUnchanged: true, isRecorded: true },
  entered: { isEntered: true },
  chosen: { isEntered: true },
  mappedByChoice: { followsChoice: true, isRecorded: true },
  cascadedByChoice: { followsChoice: true },
  brought: { after: 'brought', isRecorded: true },
}

/** What follows from something that a form or a line starts with belongs to that start, too. */
export const causeAfter = (cause: Cause, otherwise: Cause): Cause => causes[cause].after ?? otherwise
