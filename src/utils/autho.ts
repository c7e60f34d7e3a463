/** Whether a form field shows and can be edited; null leaves the cell's other settings in force. */
export interface RightVerdict {
  g_entity: boolean | null
  eisable: false | null
}

/** Judges a layout cell's rights. A field that may be written is shown, even where it may not be read. */
export function authoFun(mode = 'edit', readable?: boolean, canCreate?: boolean, canUpdate?: boolean): RightVerdict {
  if (mode !== 'add' && mode !== 'edit') return { g_entity: null, eisable: null }
  const writable = mode === 'add' ? canCreate : canUpdate
  if (writable) return { g_entity: true, eisable: null }
  return readable ? { g_entity: null, eisable: false } : { g_entity: false, eisable: null }
}
