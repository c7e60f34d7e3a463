/** A part of a reply that may be missing. */
class Part {
  constructor(readonly isNeeded: boolean, readonly shape?: unknown) {}
}

/** Records by names that nobody knows before. */
class Named {
  constructor(readonly shape: unknown) {}
}

class Either {
  constructor(readonly list: unknown, readonly record: unknown) {}
}

type Needed<T> = Part & { readonly needs?: T }
type Optional<T> = Part & { readonly mayHave?: T }
type NamedOf<T> = Named & { readonly each?: T }
type EitherOf<T> = Either & { readonly either?: T }

/** Without this, a call has failed. */
export const needed = <T = unknown>(...[shape]: NoInfer<Inner<T>>): Needed<T> => new Part(true, shape)

/** Where this is missing, it stays so; where it is there, it has all its lists. */
export const optional = <T>(...[shape]: NoInfer<Inner<T>>): Optional<T> => new Part(false, shape)

export const named = <T>(shape: NoInfer<Shape<T>>): NamedOf<T> => new Named(shape)

/** Some answers are a list at times, and a record around it at others. */
export const either = <T>(list: NoInfer<Shape<Extract<T, List>>>, record: NoInfer<Shape<Exclude<T, List>>>): EitherOf<T> =>
  new Either(list, record)

/**
 * What stands where the server sent nothing: servers leave out what is empty, or say null. The one entry of a list, if any,
 * is the shape of its rows. Every list is named, however deep it lies.
 */
export type Shape<T> = Needed<T> | EitherOf<T> | (
  [T] extends [readonly (infer Row)[]] ? HasLists<Row> extends true ? readonly [Shape<Row>] : readonly [] | readonly [Shape<Row>]
    : [T] extends [object] ? string extends keyof T ? NamedOf<T[keyof T]> | Fields<T> : Fields<T>
      : T)

type List = readonly unknown[]

type Fields<T> = { readonly [Key in ListKeys<T>]-?: Field<T[Key]> } & { readonly [Key in Exclude<keyof T, ListKeys<T>>]?: Field<T[Key]> }
type Field<T> = undefined extends T ? Shape<NonNullable<T>> | Optional<NonNullable<T>> : Shape<T>

/** Where a record has lists. */
type ListKeys<T> = { [Key in keyof T]-?: HasLists<NonNullable<T[Key]>> extends true ? Key : never }[keyof T]
type HasLists<T> = true extends (T extends List ? true : T extends object ? [ListKeys<T>] extends [never] ? false : true : false) ? true : false

/** Whoever promises lists or a record says so. */
export type ShapeOf<T> = [T] extends [object] ? [shape: Shape<T>]
  : HasLists<NonNullable<T>> extends true ? [shape: Field<T | undefined>] : [shape?: Field<T | undefined>]

type Inner<T> = HasLists<T> extends true ? [shape: Shape<T>] : [shape?: Shape<T>]

/** Something needed is missing. */
export const lacking = Symbol('lacking')

type Values = Record<string, unknown>

/** What the server sent, with all that it left out. It is filled in place: nobody else has it yet. */
export function fill(sent: unknown, shape: unknown): unknown {
  if (shape instanceof Part) return sent !== null && sent !== undefined ? fill(sent, shape.shape) : shape.isNeeded ? lacking : undefined
  if (shape instanceof Either) return fill(sent, Array.isArray(sent) ? shape.list : shape.record)
  if (typeof shape !== 'object' || !shape) return sent ?? shape
  if (Array.isArray(shape)) {
    const rows: unknown[] = Array.isArray(sent) ? sent.filter(row => row !== null) : []
    return !shape.length || rows.every((_row, index) => put(rows, index, shape[0])) ? rows : lacking
  }
  const record = typeof sent === 'object' && sent && !Array.isArray(sent) ? sent as Values : {}
  for (const name in record) if (record[name] === null) record[name] = undefined
  const isFilled = shape instanceof Named
    ? Object.keys(record).every(name => put(record, name, shape.shape))
    : Object.keys(shape).every(name => put(record, name, (shape as Values)[name]))
  return isFilled ? record : lacking
}

function put(into: Values | unknown[], place: string | number, shape: unknown): boolean {
  const held = (into as Values)[place]
  const filled = fill(held, shape)
  if (filled !== held && filled !== lacking) (into as Values)[place] = filled
  return filled !== lacking
}
