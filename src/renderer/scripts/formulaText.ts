const quoted = /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'/

/** As spreadsheets compare. */
const comparison = new RegExp(`${quoted.source}|<>|(?<![=!<>])=(?![=>])`, 'g')
const signs: Partial<Record<string, string>> = { '=': '==', '<>': '!=' }

/** Some designers put fields in braces, and some write a formula like a spreadsheet does. */
const plain = (formula: string) => formula
  .replace(/^\s*=/, '')
  .replace(/\{\s*([^{}\s]+)\s*\}/g, '$1')
  .replace(comparison, sign => signs[sign] ?? sign)

/** The names that a formula reads: what it calls is a function, and what stands in quotes is text. */
export function namesIn(formula: string): string[] {
  const code = plain(formula).replace(new RegExp(quoted, 'g'), ' ')
  const words = code.matchAll(/(?<![\p{L}\p{N}_.$])[\p{L}_$][\p{L}\p{N}_$]*(?![\p{L}\p{N}_$]|\s*\()/gu)
  return [...new Set(Array.from(words, ([word]) => word))]
}

/** A program that works a formula out. Values enter it as literals: none of them is read as code. */
export const programOf = (formula: string, values: Readonly<Record<string, string | number>>) =>
  `((${Object.keys(values).join()}) => (${plain(formula)}\n))(...${JSON.stringify(Object.values(values))})`
