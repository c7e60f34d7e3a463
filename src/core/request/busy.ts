/** Hears when calls begin and end, to show one loading indicator for all of them. */
export interface BusyCounter {
  add(): void
  accomplish(): void
}

/** Nobody counts until the store that shows the indicator was loaded. */
export const busy: { counter: BusyCounter | null } = { counter: null }
