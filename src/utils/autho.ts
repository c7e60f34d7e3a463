export interface RightVerdict {
  g_entity: boolean | null
  eisable: false | null
}

/** A field that may be written is shown, even where it may not be read. */
export function authoFun(mode = 'edit', readable?: boolean, canCreate?: boolean, canUpdate?: boolean): RightVerdict {
  if (mode !== 'add' && mode !== 'edit') return { g_entity: null, eisable: null }
  const writable = mode === 'add' ? canCreate : canUpdate
  if (writable) return { g_entity: true, eisable: null }
  return readable ? { g_entity: null, eisable: false } : { g_entity: false, eisable: null }
}
