export type Cause =
  /** What a new form starts with. The parent is the record on whose page it was begun; at first, only its id is known. */
  | 'owner' | 'default' | 'begun' | 'parent' | 'copied'
  | 'mapped'
  | 'stored'
  /** Somebody else has stored it since the form opened. */
  | 'adopted'
  /** The user typed it, or a formula or a script did so for them. */
  | 'entered'
  /** The user picked it. Picking the same again counts. */
  | 'chosen'
  | 'mappedByChoice' | 'cascadedByChoice'
  /** It stands in a line that a chosen record brought. */
  | 'brought'

interface Origin {
  /** The cause of what follows from such a change; without it, that depends on what follows. */
  after?: Cause
  /** Counts as what the form starts with: it replaces nothing that the user entered, and is not sent as a change. */
  isStart?: boolean
  /** Counts as newer than all before it, also than answers about an earlier choice that are still to come. */
  isEntered?: boolean
  isRecorded?: boolean
  /** Counts as newer than all else that the form starts with, and older than what the user enters, whenever it comes. */
  isParent?: boolean
  /** It follows from a chosen record, whose answers may come late. */
  followsChoice?: boolean
  /** Nobody changed it here: all that follows from it is stored, too. */
  isUnchanged?: boolean
}

export const causes: Readonly<Record<Cause, Origin>> = {
  owner: { after: 'mapped' },
  default: { after: 'mapped', isStart: true },
  begun: { after: 'mapped', isParent: true, isUnchanged: true },
  parent: { after: 'mapped', isStart: true, isParent: true },
  copied: { after: 'mapped', isRecorded: true },
  mapped: { after: 'mapped', isStart: true, isRecorded: true },
  stored: { isUnchanged: true, isRecorded: true },
  adopted: { isUnchanged: true, isRecorded: true },
  entered: { isEntered: true },
  chosen: { isEntered: true },
  mappedByChoice: { followsChoice: true, isRecorded: true },
  cascadedByChoice: { followsChoice: true },
  brought: { after: 'brought', isRecorded: true },
}

export const causeAfter = (cause: Cause, otherwise: Cause): Cause => causes[cause].after ?? otherwise
