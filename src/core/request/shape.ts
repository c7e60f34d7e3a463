/** What a reply is for. */
class Needed {
  constructor(readonly shape?: unknown) {}
}

/** Without this, a call has failed. */
export const needed = (shape?: unknown) => new Needed(shape)

/**
 * What stands where the server sent nothing: servers leave out what is empty. The one entry of a list, if any, is the
 * shape of its rows.
 */
export type Shape<T> = Needed | (
  [T] extends [readonly (infer Row)[]] ? readonly [] | readonly [Shape<Row>]
    : [T] extends [object] ? { readonly [Key in ListKeys<T>]: Shape<T[Key]> } & { readonly [Key in keyof T]?: Shape<NonNullable<T[Key]>> }
      : T)

/** The lists that a record always has. */
type ListKeys<T> = T extends object ? keyof T & keyof { [Key in keyof T as T[Key] extends readonly unknown[] ? Key : never]: 0 } : never

/** Whoever promises lists or a record says so. */
export type ShapeOf<T> = [T] extends [object] ? [shape: Shape<T>] : [shape?: Shape<T>]

/** What the server sent, with all that it left out; undefined when something needed is missing. */
export function fill(sent: unknown, shape: unknown): unknown {
  if (shape instanceof Needed) return sent === null || sent === undefined ? undefined : fill(sent, shape.shape)
  if (Array.isArray(shape)) {
    const rows = Array.isArray(sent) ? sent : []
    return shape.length ? whole(rows.map(row => fill(row, shape[0]))) : rows
  }
  if (typeof shape !== 'object' || !shape) return sent ?? shape
  const parts = Object.entries(shape).map(([name, part]) => [name, fill((sent as Record<string, unknown> | null)?.[name], part)])
  return parts.every(([, part]) => part !== undefined) ? { ...sent as object, ...Object.fromEntries(parts) } : undefined
}

const whole = (rows: unknown[]) => rows.includes(undefined) ? undefined : rows
