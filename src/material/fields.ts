// How the keys of a layout are described. Each description says two things: what a new record holds there, and what reading
// puts there. Types, new records, reading and the order of the keys follow from it.

export interface Field<T> {
  fresh: () => T
  /** What becomes of the value in a layout; `undefined` stands for a missing key, and as an answer leaves the key out. */
  read: (given: unknown) => T
}

/** A field whose new value differs from what reading a record without it gives: [in a new one, after reading]. */
type Entry<T> = Field<T> | readonly [T, Field<T>]

export type Fields = Record<string, Entry<unknown>>

export type RecordOf<F> = F extends Fields
  ? { -readonly [K in keyof F]: F[K] extends Entry<infer T> ? T : never }
  : never

/** What reading such a field gives. */
export type Held<F> = F extends Field<infer T> ? T : never

export interface Part<F extends Fields> extends Field<RecordOf<F>> {
  fields: F
  /** The same part with other values, in a new record and where a layout lacks the whole part. */
  with: (values: Partial<RecordOf<F>>) => Part<F>
  /** The same part with samples, which only a new record holds. */
  newWith: (samples: Partial<RecordOf<F>>) => Part<F>
}

export type Plain = Record<string, unknown>

export const isRecord = (value: unknown): value is Plain =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isText = (value: unknown) => typeof value === 'string'
const isNumber = (value: unknown) => typeof value === 'number'
const isFlag = (value: unknown) => typeof value === 'boolean'

const field = <T>(fresh: T, read: (given: unknown) => unknown): Field<T> => ({
  fresh: typeof fresh === 'object' ? () => structuredClone(fresh) : () => fresh,
  read: read as Field<T>['read'],
})

/** Whatever the layout holds, nothing included. */
export const copied = <T>(fresh: T) => field<T | undefined>(fresh, given => given)

export const presentOr = <T>(other: T) => field<T>(other, given => given === undefined ? other : given)

/** Anything but an empty value. */
export const filledOr = <T>(other: T) => field<T>(other, given => given || other)

export const fixed = <T>(value: T) => {
  const { fresh } = field(value, given => given)
  return { fresh, read: fresh }
}

/** `T` names the words that layouts use; others pass too. */
export const text = <T extends string = string>(other = '' as T) => field<T>(other, given => isText(given) ? given : other)

export const number = (other = 0) => field<number>(other, given => isNumber(given) ? given : other)
export const flag = (other = false) => field<boolean>(other, given => isFlag(given) ? given : other)

export const numberOrNone = field<number | ''>('', given => isNumber(given) ? given : '')
export const flagOrNone = field<boolean | ''>('', given => isFlag(given) ? given : '')

/** As the field, but a missing key counts as this value. */
export const missingAs = <T>(other: T, { read }: Field<T>) =>
  field<T>(other, given => given === undefined ? other : read(given))

export const converted = (fresh: number) => field<number>(fresh, Number)

/** A list whose elements stay as they are. */
export const values = <T>(other: T[] = []) => field<T[]>(other, given => Array.isArray(given) ? given : structuredClone(other))

/** Records that keep all they hold; only what is missing takes its value from a new one. */
export const completed = <F extends Fields>({ fresh }: Part<F>) => field<RecordOf<F>[]>([], given =>
  Array.isArray(given) ? given.filter(isRecord).map(record => complete(record, fresh())) : [])

function complete(given: unknown, fresh: unknown): unknown {
  if (!isRecord(given) || !isRecord(fresh)) return given ?? fresh
  const missing = Object.entries(fresh).map(([key, value]) => [key, complete(given[key], value)])
  return { ...given, ...Object.fromEntries(missing) }
}

export const texts = field<string[]>([], given => Array.isArray(given) ? given.filter(isText) : [])

export const textsAndNumbers = field<(string | number)[]>([], given =>
  Array.isArray(given) ? given.filter(value => isText(value) || isNumber(value)) : [])

export const list = <T>({ read }: Field<T>): Field<T[]> => ({
  fresh: () => [],
  read: given => isRecord(given) || Array.isArray(given) ? Object.values(given).map(read) : [],
})

export function part<F extends Fields>(fields: F, always: Plain = {}, samples: Plain = {}): Part<F> {
  let described: ({ key: string } & Field<unknown>)[] | undefined
  /** A layout uses few of the many parts. */
  const entries = () => described ??= Object.entries(fields).map(([key, entry]) => {
    if ('read' in entry) return { key, ...entry }
    return { key, fresh: () => structuredClone(entry[0]), read: entry[1].read }
  })
  const begin = (values: Plain) =>
    Object.fromEntries(entries().map(({ key, fresh }) => [key, key in values ? structuredClone(values[key]) : fresh()]))
  const read = (given: Plain) => {
    const record: Plain = {}
    for (const entry of entries()) {
      const value = entry.read(given[entry.key])
      if (value !== undefined) record[entry.key] = value
    }
    return record
  }
  return {
    fields,
    fresh: () => begin({ ...always, ...samples }) as RecordOf<F>,
    read: given => (isRecord(given) ? read(given) : begin(always)) as RecordOf<F>,
    with: values => part(fields, { ...always, ...values }, samples),
    newWith: values => part(fields, always, { ...samples, ...values }),
  }
}
