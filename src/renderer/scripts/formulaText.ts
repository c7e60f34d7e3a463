const quoted = /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'/

/** As spreadsheets compare. */
const comparison = new RegExp(`${quoted.source}|<>|(?<![=!<>])=(?![=>])`, 'g')
const signs: Partial<Record<string, string>> = { '=': '==', '<>': '!=' }

/** Some designers put fields in braces, and some write a formula like a spreadsheet does. */
const plain = (formula: string) => formula
  .replace(/^\s*=/, '')
  .replace(/\{\s*([^{}\s]+)\s*\}/g, '$1')
  .replace(comparison, sign => signs[sign] ?? sign)

const isWord = (name: string) => /^[\p{L}_$][\p{L}\p{N}_$]*$/u.test(name)

/**
 * Elements without a field of the server are called by their label and gid, as in "单价money-1", where a program would subtract. Here
 * they get names that it can read. What stands in quotes is text.
 */
function withWords(formula: string, fields: readonly string[]) {
  const found = fields.filter(field => !isWord(field) && formula.includes(field)).sort((one, other) => other.length - one.length)
  const words = new Map(found.map((field, index) => [field, `$${index}`]))
  const names = found.map(field => field.replace(/[^\p{L}\p{N}]/gu, '\\$&'))
  return { words, code: found.length ? formula.replace(new RegExp([quoted.source, ...names].join('|'), 'g'), name => words.get(name) ?? name) : formula }
}

/** The fields that a formula reads. A name before a bracket is a function, and one in quotes is text. */
export function namesIn(formula: string, fields: readonly string[] = []): string[] {
  const { words, code } = withWords(formula, fields)
  const fieldOf = new Map(Array.from(words, ([field, word]) => [word, field]))
  const read = plain(code).replace(new RegExp(quoted, 'g'), ' ')
    .matchAll(/(?<![\p{L}\p{N}_.$])[\p{L}_$][\p{L}\p{N}_$]*(?![\p{L}\p{N}_$]|\s*\()/gu)
  return [...new Set(Array.from(read, ([word]) => fieldOf.get(word) ?? word))]
}

/** A program that works a formula out. Values enter it as literals: none of them is read as code. */
export function programOf(formula: string, values: Readonly<Record<string, string | number>>): string {
  const fields = Object.keys(values)
  const { words, code } = withWords(formula, fields)
  return `((${fields.map(field => words.get(field) ?? field).join()}) => (${plain(code)}\n))(...${JSON.stringify(Object.values(values))})`
}
