import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import type { Entity, Field } from './model.ts'
import { filterTest } from './query.ts'
import { fieldFinder, visibleRecords, writes } from './rights.ts'
import { filtersOf } from './rules.ts'
import { stored, type Values } from './values.ts'

// What a text says about a record: no more than stands in it.

const unit = '[台个套米件只盒罐饼箱]'
const quantity = new RegExp(`(\\d+(?:\\.\\d+)?)\\s*${unit}`)
/** A quantity ends a part of the text, with or without a comma. */
const separators = new RegExp(`[，,。；;、！!\n]|(?<=\\d\\s*${unit})`)

export interface Read {
  mainData: Values
  detailData: Values[]
}

/** Reads a new record out of a text: what stands behind the names of its fields, customers, products, quantities and dates. */
export function readRecord(user: User, entity: Entity, text: string): Read {
  const fields = writable(user, entity)
  const mainData = Object.fromEntries(fields.flatMap(field => {
    const value = valueBehind(field, text) ?? namedRecord(user, field, text) ?? dateOf(field, text)
    return value ? [[field.name, value]] : []
  }))
  return { mainData, detailData: entity.lines ? readLines(user, entityNamed(entity.lines.entity), text) : [] }
}

const writable = (user: User, { fields }: Entity) => [...fields.values()].filter(field => writes(user, field) && !field.compute)

/** One line for each product that is named together with a quantity. */
function readLines(user: User, lines: Entity, text: string): Values[] {
  const fields = writable(user, lines)
  const product = fields.find(({ to }) => to === 'Product')
  const number = fields.find(({ label }) => label.endsWith('数量'))
  if (!product || !number) return []
  return text.split(separators).flatMap(part => {
    const [counted, count] = quantity.exec(part) ?? []
    const name = counted && namedRecord(user, product, part.replace(counted, ''))
    return name ? [{ [product.name]: name, [number.name]: count! }] : []
  })
}

const typed = new Set(['text', 'textarea', 'phone', 'mobilephone', 'url', 'int', 'decimal', 'money', 'percent', 'picklist'])

/** As in "公司电话：0571-88886666". */
function valueBehind({ label, type }: Field, text: string): string | undefined {
  const value = text.split(`${label}：`)[1] ?? text.split(`${label}:`)[1]
  return typed.has(type) ? value?.split(/[，,。；;\n]/)[0]!.trim() : undefined
}

const findable = ['Account', 'e__gys', 'Product']

/** The full name of a customer, supplier or product that the field may take. */
function namedRecord(user: User, { to, only = [] }: Field, text: string): string | undefined {
  if (!to || !findable.includes(to)) return undefined
  const target = entityNamed(to)
  const fits = filterTest({ filters: filtersOf(only) }, user.oid, fieldFinder(user, target))
  return findNamed(user, target, text, fits)?.[target.nameField]
}

/** The record that a text names: companies wholly, products also by a part of their name. */
export function findNamed(user: User, entity: Entity, text: string, fits = (_record: Values) => true): Values | undefined {
  const least = entity.name === 'Product' ? 2 : Infinity
  let [best, length] = [undefined as Values | undefined, 0]
  for (const record of visibleRecords(user, entity)) {
    const common = longestPart(record[entity.nameField]!, text, least)
    if (common > length && fits(record)) [best, length] = [record, common]
  }
  return best
}

/** How much of a name stands in a text, from so many letters on; names count whole in any case. */
function longestPart(name: string, text: string, least: number): number {
  if (text.includes(name)) return name.length
  for (let length = name.length - 1; length >= least; length--) {
    for (let start = 0; start + length <= name.length; start++) if (text.includes(name.slice(start, start + length))) return length
  }
  return 0
}

const relativeDays: Record<string, number> = { 今天: 0, 明天: 1, 后天: 2 }

/** The date that stands beside what the field is about, as in "12月30日交货". What a text does, such as to order, it does today. */
function dateOf({ label, type, req, length }: Field, text: string): string | undefined {
  if (!type.startsWith('date')) return undefined
  const part = text.split(separators).find(each => each.includes(label.replace(/日期|时间/, '')))
  if (part === undefined) return undefined
  const now = new Date()
  const [, year = now.getFullYear(), month, day] = /(?:(\d{4})年)?(\d\d?)月(\d\d?)日/.exec(part) ?? /(\d{4})-(\d\d?)-(\d\d?)/.exec(part) ?? []
  if (month) return stored(new Date(Number(year), Number(month) - 1, Number(day)), length)
  const word = Object.keys(relativeDays).find(each => part.includes(each)) ?? (req ? '今天' : undefined)
  return word && stored(new Date(now.getFullYear(), now.getMonth(), now.getDate() + relativeDays[word]!), length)
}
