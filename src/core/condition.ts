import type { Shape } from './request/shape.ts'

// The server's condition language, as in `(finished = 1) and (&accountId like '%科技%') order by createdOn desc`.
// The sample organisation reads it with the same parser.

/** The last one compares with the record that a dashboard's board is about: the client fills its id in. */
export type FilterOperator = '=' | '<>' | '<' | '>' | '<=' | '>=' | 'cl' | 'not in' | 'ANALYSIS_CURRENT_RECORD'

export interface FilterCondition {
  /** With "&" in front it means what a reference shows, not the id that it stores. */
  fieldName: string
  /**
   * "cl" contains; "=" on a choice field matches any of the values joined by ",", "not in" none of them. Filter groups
   * know neither "<", ">" nor "not in": these belong to condition texts.
   */
  operator: FilterOperator
  /** Placeholders such as "$NULL$" or "$THIS_WEEK$" are resolved by the server. */
  value: string
  type?: string
  filterType?: 'AND'
}

/** The filter tree of lists, rules and pickers. A group without content restricts nothing. */
export interface FilterGroup {
  type: 'AND' | 'OR'
  filters: FilterCondition[]
  children?: FilterGroup[]
  /** Comes from a dashboard chart and goes back to the server as it is. */
  analysisFilters?: unknown
}

export const filterGroup: Shape<FilterGroup> = {
  filters: [],
  get children(): Shape<FilterGroup[]> { return [filterGroup] },
}

export interface Criteria {
  condition: FilterGroup
  orderBy?: { fieldName: string; ascending: boolean }
}

/** The only way for a value into a condition: nothing in it can end the literal. */
export const quoteLiteral = (value: string | number) => `'${String(value).replaceAll("'", "''")}'`

function writeComparison({ fieldName, operator, value }: FilterCondition): string {
  if (operator === 'cl') return `${fieldName} like ${quoteLiteral(`%${value}%`)}`
  if (operator === 'not in') return `${fieldName} {not in (${value.split(',').map(quoteLiteral).join(',')})}`
  // Texts have no word of their own for the record of a board.
  return `${fieldName} ${operator === 'ANALYSIS_CURRENT_RECORD' ? '=' : operator} ${quoteLiteral(value)}`
}

/** Servers read one comparison as it is; of several, each stands in brackets. */
export function writeCondition({ type, filters, children = [] }: FilterGroup): string {
  const parts = [...filters.map(writeComparison), ...children.map(writeCondition).filter(Boolean)]
  const isSingle = parts.length === 1 && !parts[0]!.startsWith('(')
  return isSingle ? parts[0]! : parts.map(part => `(${part})`).join(` ${type.toLowerCase()} `)
}

/** Look-ups know no brackets: "or" binds closer than the commas between their tests, "and" closer still. */
export function writeLookUp({ type, filters, children = [] }: FilterGroup, and = ','): string {
  const inner = type === 'AND' ? and : ' and '
  const parts = [...filters.map(writeComparison), ...children.map(child => writeLookUp(child, inner)).filter(Boolean)]
  return parts.join(type === 'AND' ? and : ' or ')
}

export const parseCondition = (text: string): Criteria => new ConditionReader(text).readCriteria()

class ConditionReader {
  private readonly tokens: string[]
  private position = 0

  constructor(private readonly text: string) {
    this.tokens = text.match(/'(?:[^']|'')*'|-?\d+(?:\.\d+)?|&?[a-z_]\w*(?:\.\w+)*|<>|>=|<=|\S/gi) ?? []
  }

  readCriteria(): Criteria {
    const startsWithTest = /^(?!order$)./i.test(this.tokens[0] ?? '')
    const criteria: Criteria = { condition: startsWithTest ? this.readList() : join('AND', []) }
    if (this.accept('order', 'by')) {
      const fieldName = this.take(fieldPattern)
      const descending = this.accept('desc')
      if (!descending) this.accept('asc')
      criteria.orderBy = { fieldName, ascending: !descending }
    }
    if (this.position < this.tokens.length) this.fail()
    return criteria
  }

  private readonly readList = () => this.readJoined('AND', ',', this.readAlternatives)
  private readonly readAlternatives = (): FilterGroup => this.readJoined('OR', 'or', this.readConjunction)
  private readonly readConjunction = () => this.readJoined('AND', 'and', this.readTest)

  private readonly readTest = (): FilterGroup => {
    if (this.accept('1', '=', '1')) return join('AND', [])
    if (!this.accept('(')) return { type: 'AND', filters: [this.readComparison()], children: [] }
    const group = this.readAlternatives()
    this.demand(')')
    return group
  }

  private readJoined(type: FilterGroup['type'], separator: string, readPart: () => FilterGroup) {
    const parts = [readPart()]
    while (this.accept(separator)) parts.push(readPart())
    return join(type, parts)
  }

  private readComparison(): FilterCondition {
    const fieldName = this.take(fieldPattern)
    if (this.accept('{', 'not', 'in', '(')) {
      const values = [this.readValue()]
      while (this.accept(',')) values.push(this.readValue())
      this.demand(')', '}')
      return { fieldName, operator: 'not in', value: values.join(',') }
    }
    if (this.accept('like')) return { fieldName, operator: 'cl', value: unquote(this.take(/^'%.*%'$/s)).slice(1, -1) }
    const operator = this.take(/^(<>|<=|>=|=|<|>|cl)$/) as FilterCondition['operator']
    return { fieldName, operator, value: this.readValue() }
  }

  private readValue() {
    return unquote(this.take(/^'.*'$|^-?\d/s))
  }

  private take(pattern: RegExp): string {
    const token = this.tokens[this.position] ?? ''
    if (!pattern.test(token)) this.fail()
    this.position++
    return token
  }

  private accept(...words: string[]): boolean {
    const found = words.every((word, ahead) => this.tokens[this.position + ahead]?.toLowerCase() === word)
    if (found) this.position += words.length
    return found
  }

  private demand(...words: string[]) {
    if (!this.accept(...words)) this.fail()
  }

  private fail(): never {
    throw new SyntaxError(`条件有误，无法识别“${this.tokens[this.position] ?? '结尾'}”：${this.text}`)
  }
}

const fieldPattern = /^&?[a-z_]/i

const unquote = (token: string) => token.replace(/^'(.*)'$/s, '$1').replaceAll("''", "'")

/** Keeps the tree flat: single comparisons become filters, and what is always true falls away. */
function join(type: FilterGroup['type'], groups: FilterGroup[]): FilterGroup {
  const parts = groups.filter(group => !isEmpty(group))
  const alwaysTrue = parts.length === 0 || (type === 'OR' && parts.length < groups.length)
  if (alwaysTrue) return { type: 'AND', filters: [], children: [] }
  if (parts.length === 1) return parts[0]
  return {
    type,
    filters: parts.filter(isComparison).flatMap(part => part.filters),
    children: parts.filter(part => !isComparison(part)),
  }
}

const isEmpty = ({ filters, children = [] }: FilterGroup) => filters.length + children.length === 0
const isComparison = ({ filters, children = [] }: FilterGroup) => filters.length === 1 && children.length === 0
