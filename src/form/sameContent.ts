import type { EntityField, EntityRecordData } from '@/services/universal/records.ts'

type Values = Record<string, string>

/** What went out, as plain data. */
export interface SentContent {
  /** Under the server's own field names: what it does not name counts as equal. */
  values: Values
  lines?: readonly Values[]
  /** By which the user knows it again. */
  words?: string
  /** What its user has to do if they left before it was known to be stored. */
  next?: string
}

export type StoredContent = Pick<EntityRecordData, 'entityMessage' | 'detail'>

export const holdsContent = ({ entityMessage, detail }: StoredContent, { values, lines = [] }: SentContent): boolean =>
  holdsSent(entityMessage, values) && holdsLines(detail?.detailMessages ?? [], lines)

/** Each stored line stands for one sent line only. */
function holdsLines(stored: readonly (readonly EntityField[])[], sent: readonly Values[]): boolean {
  const left = [...stored]
  return sent.every(values => left.splice(left.findIndex(line => holdsSent(line, values)) >>> 0, 1).length > 0)
}

/** What the user may not read, or the server keeps elsewhere, cannot be compared, and counts as equal. */
export function holdsSent(stored: readonly EntityField[], sent: Values): boolean {
  const fields = new Map(stored.map(field => [field.fieldName, field]))
  return Object.entries(sent).every(([name, value]) => {
    const field = fields.get(name)
    return !field || !value || value.startsWith('{') || readsSame(value, field.fieldValue ?? '') || readsSame(value, field.label ?? '')
      || field.fieldValues?.map(({ fieldValue }) => fieldValue).join() === value
  })
}

/** By which the user knows an entry again: two orders of one customer differ in their amounts and days. */
export function wordsOf(texts: readonly (string | undefined)[]): string {
  const [first, ...others] = texts.flatMap(text => !text ? [] : isTime(text) ? text.slice(0, 10) : text)
  const amount = others.find(text => /\d\.\d\d$/.test(text))
  const day = others.find(isTime)
  return [...new Set([first, amount, day, ...others])].filter(text => !!text).slice(0, 3).join('，')
}

/** The same of what is stored. */
export function storedWords(stored: readonly EntityField[], sent: Values): string {
  const fields = new Map(stored.map(field => [field.fieldName, field]))
  return wordsOf(Object.keys(sent).map(name => fields.get(name)?.label || fields.get(name)?.fieldValue || ''))
}

const isTime = (text: string) => /^\d{4}-\d\d(-\d\d([ T]\d\d(:\d\d){0,2}(\.\d+)?)?)?$/.test(text)

/** Servers write numbers and days in their own way. */
export function readsSame(sent: string, stored: string): boolean {
  const [one, other] = [sent.trim(), stored.trim()]
  return one === other
    || !!one && !!other && Number(one) === Number(other)
    || isRounded(one, other)
    || isTime(one) && isTime(other) && (one.startsWith(other) || other.startsWith(one))
}

const decimalsOf = (text: string) => /^-?\d*\.(\d{2,})$/.exec(text)?.[1]!.length ?? 0

/** Amounts are stored with two decimals, other numbers with some more, however many were typed. */
function isRounded(sent: string, stored: string): boolean {
  const kept = decimalsOf(stored)
  return kept > 0 && decimalsOf(sent) > kept && Math.abs(Number(sent) - Number(stored)) < 10 ** -kept
}

/** What phones fill in by themselves: where the user is, and when. */
const isFilledIn = (value: unknown) => typeof value === 'string' && (/\$\$[\d.,]*$/.test(value) || isTime(value) && value.length > 10)

const textOf = ({ values, lines = [] }: SentContent, isLeftOut = (_value: unknown) => false) =>
  JSON.stringify([values, lines], (_name, value: unknown) => isLeftOut(value) ? '' : value)

/** Whether nothing has changed in a form. */
export const isEqual = (before: SentContent, now: SentContent) => textOf(before) === textOf(now)

/** Whether somebody seems to have typed the same anew. */
export const isAlike = (before: SentContent, now: SentContent) => textOf(before, isFilledIn) === textOf(now, isFilledIn)
