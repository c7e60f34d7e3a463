/*
 * Turns a raw value into the text of a table cell or figure. The value is first formatted by its
 * column's type, then an empty result may be replaced, then the mask is laid over it, and last
 * come prefix and suffix. The order matters: replacements look at the formatted value, not at the
 * raw one.
 */
import { numberIn, rounded } from '@/utils/tools/numbers.ts'
import { symbols } from '@/utils/tools/texts.ts'

/** As layouts have it for columns and figures. */
interface CellFormat {
  base: { type: string; decimal: number; unit: string; thousand?: boolean; timemode?: string }
  /** `types` names the empty values that `str` replaces. */
  replaces: { types: readonly string[]; str: string }
  prefix_str: string
  suffix_str: string
}

export type CellValue = string | number | null | undefined

/**
 * `decimal` is the least number of decimals, filled up with zeros, while up to three are kept:
 * with 2, 1.5 reads 1.50 and 1.2348 reads 1.235. What is no number comes back as it was, without
 * the unit.
 */
function numberText(value: CellValue, { decimal, unit, thousand }: CellFormat['base']): string {
  const number = numberIn(value)
  if (!Number.isFinite(number)) return String(value ?? '')
  const [whole = '', rest = ''] = String(rounded(number, Math.max(decimal, 3))).split('.')
  const decimals = rest.padEnd(decimal, '0')
  return (thousand ? symbols(whole) : whole) + (decimals && `.${decimals}`) + unit
}

/** A hundred times 0.07 is a little more than 7. */
const percentText = (value: CellValue, { decimal }: CellFormat['base']) =>
  Number.isFinite(numberIn(value)) ? `${rounded(Number((numberIn(value) * 100).toPrecision(12)), decimal, Math.ceil)}%` : String(value ?? '')

/**
 * Takes the runs of digits in order as year, month, day and so on, whatever stands between them.
 * Missing parts fall back to the first of January at midnight, so "2026年3月" as yyyy-MM-dd reads
 * 2026-03-01. Tokens are case-sensitive: MM is the month, mm the minute.
 */
function dateText(value: CellValue, { timemode = '' }: CellFormat['base']): CellValue {
  if (!value) return ''
  if (typeof value !== 'string') return value
  const [year = '', month = '1', day = '1', hour = '0', minute = '0', second = '0'] = value.match(/\d+/g) ?? []
  if (!year) return value
  const parts = { yyyy: year, MM: month, dd: day, HH: hour, mm: minute, ss: second }
  return Object.entries(parts).reduce((text, [token, part]) => text.replace(token, part.padStart(2, '0')), timemode)
}

/**
 * An undefined value has no kind, so it is never replaced and ends as an empty text. An empty
 * date, even a null one, arrives here as an empty text and has the kind "string".
 */
const kindOfEmpty = (value: CellValue) => value === null ? 'null' : value === '' ? 'string' : value === 0 ? '0' : undefined

function formatted(value: CellValue, base: CellFormat['base']): CellValue {
  if (base.type === 'time') return dateText(value, base)
  if (value === null || value === undefined || value === '') return value
  return base.type === 'numerical' ? numberText(value, base) : base.type === 'percent' ? percentText(value, base) : value
}

/** What stands in a cell, by the format and the mask of its column. */
export function _changeFormatCell(value: CellValue, { format, column }: { format: CellFormat; column?: { textencry: boolean } }): string {
  const { base, replaces, prefix_str, suffix_str } = format
  const text = formatted(value, base)
  const kind = kindOfEmpty(text)
  const shown = replaces.str && kind && replaces.types.includes(kind) ? replaces.str : text ?? ''
  // How long a number is would tell its size.
  const hidden = column?.textencry && (typeof shown === 'string' ? '*'.repeat([...shown].length) : '*')
  // An empty cell stays empty, without a prefix or suffix standing alone. A replacement text is
  // masked like any other.
  return shown === '' ? '' : prefix_str + (hidden || shown) + suffix_str
}
