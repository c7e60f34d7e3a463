import { Refusal } from '../call.ts'
import { entityNamed, entityOfRecord, masterOf } from '../entities/index.ts'
import { roleNames } from '../organisation/people.ts'
import { state } from '../state.ts'
import { asFigure } from './figures.ts'
import { compute } from './formula.ts'
import { Maker } from './maker.ts'
import type { Entity, Field } from './model.ts'
import { stored, type Values } from './values.ts'

type Table = Map<string, Values>

const tables = state(() => new Map<string, Table>())
/** How many records a table ever had: ids of deleted ones are not given again. */
const positions = state(() => new Map<Table, number>())
/** What users entered: nothing is made up about it. */
const entered = new WeakSet<Values>()

/** All records of an entity in one company, by id; they are made when first asked for. */
export function tableOf(oid: string, entity: Entity): Table {
  const { partOf } = entity
  if (partOf) return new Map([...tableOf(oid, entityNamed(partOf.entity))].filter(([, record]) => partOf.test(record)))
  const key = `${oid} ${entity.name}`
  const known = tables().get(key)
  if (known) return known
  const table: Table = new Map()
  tables().set(key, table)
  const make = new Maker(oid, entity.name, name =>
    [...tableOf(oid, entityNamed(name)).values()].filter(record => entity.virtual || !entered.has(record)))
  const records = entity.records?.(make) ?? []
  positions().set(table, records.length)
  const staff = entity.name === 'User' ? [] : make.rows('User')
  const sellers = staff.filter(({ jobTitle }) => /销售|区域|店长|茶艺师/.test(jobTitle!))
  const owners = sellers.length ? sellers : staff
  records.forEach((values, index) => {
    const id = values[entity.id] ??= idAt(oid, entity, records.length - index)
    table.set(id, entity.virtual ? values : complete(values, make, owners, index / records.length))
    Object.assign(values, codesOf(entity, id))
    calculate(oid, entity, values)
  })
  return table
}

/** Computed records are computed anew when they are next asked for. */
export const forgetComputed = (oid: string, entity: Entity) => entity.virtual && tables().delete(`${oid} ${entity.name}`)

const idAt = (oid: string, { code }: Entity, position: number) =>
  `${code}-${oid}${String(position).padStart(5, '0')}`

/** Puts a new record into its table, with the numbers, states and codes that the server gives it; answers its id. */
export function emptyRecord(oid: string, entity: Entity): string {
  const table = tableOf(oid, entity)
  const position = positions().get(table)! + 1
  positions().set(table, position)
  const id = idAt(oid, entity, position)
  const fields = [...entity.fields.values()]
  const numbers = fields.filter(({ type, code }) => type === 'autonumber' || type === 'barcode' && !code)
  const states = fields.filter(({ readOnly, defaultValue }) => readOnly && defaultValue)
  const today = stored(new Date(), 3)
  const number = today.replaceAll('-', '') + String(position).padStart(3, '0')
  const record = {
    ...entity.pays && { [entity.pays.date]: today },
    ...Object.fromEntries(numbers.map(({ name, prefix = '' }) => [name, prefix + number])),
    ...Object.fromEntries(states.map(({ name, defaultValue }) => [name, defaultValue!])),
    ...codesOf(entity, id),
  }
  entered.add(record)
  table.set(id, record)
  return id
}

const codesOf = (entity: Entity, id: string) => Object.fromEntries([...entity.fields.values()]
  .flatMap(({ name, code }) => code ? [[name, code.replace('$ID$', id)]] : []))

/** Adds the system fields; the first records are the newest, and all of them spread over two years. */
function complete(values: Values, make: Maker, owners: Values[], age: number): Values {
  values.createdOn ??= make.moment(age * 730)
  values.modifiedOn ??= values.createdOn
  if (values.owningUser === undefined) {
    const owner = make.one(owners)
    values.owningUser = owner.userId!
    values.owningBusinessUnit = owner.businessUnitId!
  }
  values.createdBy ??= values.owningUser
  values.modifiedBy ??= values.owningUser
  return values
}

export function recordOf(oid: string, entity: Entity, id: string): Values {
  const values = tableOf(oid, entity).get(id)
  if (!values) throw new Refusal(`${entity.label}不存在或已被删除`)
  return values
}

/** Computes the formulas of a record; those of lines may read their document, as in `{orderId.c__youhui}`. */
export function calculate(oid: string, entity: Entity, record: Values) {
  const formulas = [...entity.fields.values()].filter(field => field.compute && field.express)
  if (!formulas.length) return
  const master = masterOf(entity)
  const document = master && tableOf(oid, master).get(record[master.lines!.reference]!)
  const values = {
    ...valuesOf(entity, record),
    ...master && valuesOf(master, document ?? {}, `${master.lines!.reference}.`),
  }
  for (const field of formulas) record[field.name] = values[field.name] = asFigure(field, compute(field.express!, values))
}

/** All fields under their names, with or without a value. */
const valuesOf = ({ fields }: Entity, record: Values, prefix = '') =>
  Object.fromEntries([...fields.keys()].map(name => [prefix + name, record[name]]))

/** The detail lines of a document. */
export function linesOf(oid: string, { lines }: Entity, id: string) {
  if (!lines) return []
  const entity = entityNamed(lines.entity)
  return [...tableOf(oid, entity).values()]
    .filter(line => line[lines.reference] === id)
    .map(values => ({ entity, id: values[entity.id]!, values }))
}

export function nameOf(oid: string, entity: Entity, id: string): string {
  const { nameField } = entity
  return shown(oid, entity.fields.get(nameField)!, tableOf(oid, entity).get(id)?.[nameField])
}

/** The text that users read in place of a stored value. */
export function shown(oid: string, field: Field, value = ''): string {
  if (!value) return ''
  if (field.relates) return nameOf(oid, entityOfRecord(value)!, value)
  if (field.type === 'people') return value.split(',').map(id => personNamed(oid, id)).join(',')
  if (field.options) return labelsOf(field, value).join(',')
  if (field.to) return value.split(',').map(id => nameOf(oid, entityNamed(field.to!), id)).join(',')
  if (field.type === 'docComponent') return (JSON.parse(value) as { content: string }).content
  return value
}

function personNamed(oid: string, id: string): string {
  const entity = entityOfRecord(id)
  return entity ? nameOf(oid, entity, id) : roleNames[id] ?? id
}

const labelsOf = ({ options = [] }: Field, value: string) =>
  value.split(',').map(each => options.find(option => option.value === each)?.label ?? each)
