import { momentText } from '../moment.ts'

/** What an example cannot say. */
abstract class Rule {
  /** What was sent, as this rule has it; undefined where that is nothing. */
  abstract take(sent: unknown): unknown
  /** What stands where the server sent nothing. */
  missing(): unknown { return undefined }
}

/** A part of a reply that may be missing. */
class Part extends Rule {
  constructor(private readonly isNeeded: boolean, private readonly shape?: unknown) { super() }

  override take(sent: unknown) {
    if (sent === '' && typeof this.shape !== 'string') return undefined
    if (this.isNeeded) return take(sent, this.shape)
    const taken = isRecord(sent) && !Object.keys(sent).length ? undefined : take(sent, this.shape)
    return taken === lacking ? undefined : taken
  }

  override missing() { return this.isNeeded ? lacking : undefined }
}

/** Records by names that nobody knows before. */
class Named extends Rule {
  constructor(private readonly shape: unknown) { super() }

  override take(sent: unknown) {
    if (!isRecord(sent)) return undefined
    return Object.keys(sent).every(name => put(sent, name, this.shape)) ? sent : lacking
  }

  override missing() { return {} }
}

class Either extends Rule {
  constructor(private readonly list: unknown, private readonly record: unknown) { super() }

  override take(sent: unknown) { return take(sent, Array.isArray(sent) ? this.list : this.record) }

  override missing() { return fill(undefined, this.record) }
}

class AsSent extends Rule {
  override take(sent: unknown) { return sent }
}

type Needed<T> = Part & { readonly needs?: T }
type Optional<T> = Part & { readonly mayHave?: T }
type NamedOf<T> = Named & { readonly each?: T }
type EitherOf<T> = Either & { readonly either?: T }

/** Without this, a call has failed. */
export const needed = <T = unknown>(...[shape]: NoInfer<Inner<T>>): Needed<T> => new Part(true, shape)

/** Where this is missing, or lacks what it needs, it stays away; where it is there, it has its shape. */
export const optional = <T>(...[shape]: NoInfer<Inner<T>>): Optional<T> => new Part(false, shape)

export const named = <T>(shape: NoInfer<Shape<T>>): NamedOf<T> => new Named(shape)

/** Some answers are a list at times, and a record around it at others. */
export const either = <T>(list: NoInfer<Shape<Extract<T, List>>>, record: NoInfer<Shape<Exclude<T, List>>>): EitherOf<T> =>
  new Either(list, record)

/** Whether something in it is a number, a text or null has a meaning of its own. */
export const asSent = new AsSent()

/**
 * What a reply looks like, by examples: each number, flag, list and record is named, and stands where the server sent
 * nothing. What is not named is a text. The one entry of a list, if any, is the shape of its rows.
 */
export type Shape<T> = Needed<T> | EitherOf<T> | AsSent | (
  [T] extends [List] ? readonly [Shape<T[number]>] | (IsPlain<T[number]> extends true ? readonly [] : never)
    : [T] extends [object] ? Fields<T> | (string extends keyof T ? NamedOf<T[keyof T]> : [T[keyof T]] extends [boolean | undefined] ? NamedOf<boolean> : never)
      : T)

type List = readonly unknown[]

type Fields<T> = T extends unknown
  ? { readonly [Key in keyof T as IsText<T[Key]> extends true ? never : Key]-?: Field<T[Key]> }
  & { readonly [Key in keyof T as IsText<T[Key]> extends true ? Key : never]?: Field<T[Key]> } : never
type Field<T> = undefined extends T ? Shape<NonNullable<T>> | Optional<NonNullable<T>> : Shape<T>

/** What nobody looks into counts, too. */
type IsText<T> = unknown extends T ? true : [Extract<T, string>] extends [never] ? false : true
/** Texts, and records of nothing but texts. */
type IsPlain<T> = IsText<T> extends true ? true : T extends List ? false : T extends object
  ? {} extends Fields<T> ? string extends keyof T ? IsText<T[keyof T]> : true : false : false

/** Whoever says what a reply is shows what it looks like. */
export type ShapeOf<T> = unknown extends T ? [] : [shape: Field<T>]

type Inner<T> = IsPlain<T> extends true ? [shape?: Shape<T>] : [shape: Shape<T>]

/** Something needed is missing. */
export const lacking = Symbol('lacking')

type Values = Record<string, unknown>

/** What the server sent, with all that it left out. It is filled in place: nobody else has it yet. */
export function fill(sent: unknown, shape: unknown): unknown {
  const taken = take(sent, shape)
  if (taken !== undefined) return taken
  if (shape instanceof Rule) return shape.missing()
  if (Array.isArray(shape)) return []
  return typeof shape === 'object' ? fillFields({}, shape as Values) : shape
}

function take(sent: unknown, shape: unknown): unknown {
  if (typeof sent === typeof shape && typeof sent !== 'object') return sent
  if (sent === null || sent === undefined) return undefined
  if (shape instanceof Rule) return shape.take(sent)
  if (Array.isArray(shape)) return Array.isArray(sent) ? fillRows(sent, shape[0]) : undefined
  if (typeof shape === 'object') return isRecord(sent) ? fillFields(sent, shape as Values) : undefined
  if (typeof sent !== 'object') return convert(sent, shape ?? '')
  return shape !== undefined ? undefined : isRecord(sent) ? fillFields(sent, {}) : sent
}

function convert(sent: unknown, example: unknown) {
  if (typeof example === 'string') return String(sent)
  if (sent === '') return undefined
  if (typeof example === 'boolean') return sent !== 0 && sent !== '0' && sent !== 'false'
  const number = Number(sent)
  return Number.isNaN(number) ? undefined : number
}

function fillRows(sent: unknown[], shape: unknown) {
  const rows = sent.map(row => take(row, shape)).filter(row => row !== undefined)
  return rows.includes(lacking) ? lacking : rows
}

/** Barcodes have 13 digits, too: only the name tells that it is a time. */
const tellsTime = /(On|Time|Deadline)$/
const isLikeTime = (value: unknown) =>
  typeof value === 'string' ? value.length === 13 && /^\d+$/.test(value) : typeof value === 'number' && value >= 1e12 && value < 1e13

function fillFields(record: Values, shape: Values) {
  for (const name in record) {
    const value = record[name]
    if (value === null) record[name] = undefined
    // Some servers write times as milliseconds; where that is promised, they stay so. Fields of records have their names beside
    // their values.
    else if (isLikeTime(value) && typeof shape[name] !== 'number' && tellsTime.test(String(record.fieldName ?? name))) {
      record[name] = momentText(new Date(Number(value)))
    }
    else if ((typeof value === 'number' || typeof value === 'boolean') && !Object.hasOwn(shape, name)) record[name] = String(value)
  }
  for (const name in shape) if (!put(record, name, shape[name])) return lacking
  return record
}

function put(into: Values, name: string, shape: unknown): boolean {
  const held = into[name]
  const filled = fill(held, shape)
  if (filled !== held && filled !== lacking) into[name] = filled
  return filled !== lacking
}

const isRecord = (value: unknown): value is Values => typeof value === 'object' && value !== null && !Array.isArray(value)
