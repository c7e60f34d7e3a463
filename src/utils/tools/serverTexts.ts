/** A condition text without the terms that compare a field with 'null'. */
export const removeNullConditions = (condition: string) =>
  condition.replace(/ ?&?\w+\.\w+ *= *'null'(?: AND | |$)/gi, ' ').replace(/ AND *$/, '').trim()

interface Condition {
  operator?: string
  value?: unknown
  filters?: Condition[]
  children?: Condition[]
}

/** Puts a value into every condition of a filter group (JSON) that waits for the current record. */
export function assignEmptyValues(group: string, value: string): string {
  function assign(condition: Condition) {
    if (condition.operator === 'ANALYSIS_CURRENT_RECORD') condition.value ||= value
    for (const inner of [...condition.filters ?? [], ...condition.children ?? []]) assign(inner)
  }
  const parsed = JSON.parse(group) as Condition
  assign(parsed)
  return JSON.stringify(parsed)
}

/** The fields that a formula reads; of `c__kehuId.c__dengji` that is the field of the referenced record. */
export function regGetField(formula: string | null | undefined): string[] {
  if (!formula) return []
  const names = formula.startsWith('=')
    ? Array.from(formula.matchAll(/\{([^}]*)\}/g), match => match[1]!)
    : formula.match(/c__\w+(\.c__\w+)?/g) ?? []
  return names.map(name => name.includes('Id.') ? name.split('.')[1]! : name)
}

const escaped: Record<string, string> = {
  '&quot;': '"', '&#34;': '"', '&apos;': '\'', '&#39;': '\'', '&lt;': '<', '&gt;': '>', '&nbsp;': ' ', '&amp;': '&',
}

/** Layout cells store JSON with escaped characters; the caller parses the result. */
export const replaceSpecialChar = (text: string | null | undefined) =>
  (text ?? '').replace(/&(?:quot|apos|lt|gt|nbsp|amp|#34|#39);/g, character => escaped[character]!)

export function groupArray<T>(list: readonly { group: string; value: T }[]): Record<string, T[]> {
  const groups = new Map<string, T[]>()
  for (const { group, value } of list) groups.set(group, [...(groups.get(group) ?? []), value])
  return Object.fromEntries(groups)
}
