/*
 * Writes records into the tables of a user's organisation and brings what is derived from them up
 * to date in the same call. A new record starts empty and then takes the path of any change.
 * Formulas are calculated before sums, and sums read whole tables again instead of adding
 * differences, so repeating them changes nothing. Stock moves by the difference between the old
 * values and the new.
 */
import { entities, entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { settleAccounts } from './accounts.ts'
import { asFigure, asMoney } from './figures.ts'
import { forgetStock } from './inventory.ts'
import type { Entity } from './model.ts'
import { emptyRecord, calculate, linesOf, recordOf, tableOf } from './records.ts'
import { moveStock } from './stock.ts'
import { stored, type Values } from './values.ts'

export function addRecord(user: User, entity: Entity, given: Values): string {
  const id = emptyRecord(user.oid, entity)
  const start = { createdBy: user.userId, createdOn: stored(new Date()), owningUser: user.userId }
  // The given values come last, so they win over these defaults, the owner among them.
  updateRecord(user, entity, id, { ...start, ...given })
  return id
}

const counted = new Set(['decimal', 'money', 'percent'])

/** Figures as records keep them. */
export function asStored({ fields }: Entity, name: string, value: string): string {
  const field = fields.get(name)
  // An empty text stays empty, since Number('') would turn it into zero.
  return value && field && counted.has(field.type) ? asFigure(field, Number(value)) : value
}

/** Changes a record in place, which other parts may hold; its department and formulas calculate. */
export function updateRecord(user: User, entity: Entity, id: string, given: Values) {
  const record = recordOf(user.oid, entity, id)
  // The record changes in place, so its old values need a copy. With a quantity going from 5 to 3,
  // moveStock returns 5 and takes 3.
  const before = { ...record }
  for (const [field, value] of Object.entries(given)) record[field] = asStored(entity, field, value)
  Object.assign(record, { [entity.id]: id, modifiedBy: user.userId, modifiedOn: stored(new Date()) })
  if (given.owningUser !== undefined) {
    record.owningBusinessUnit = tableOf(user.oid, entityNamed('User')).get(given.owningUser)?.businessUnitId ?? ''
  }
  calculate(user.oid, entity, record)
  for (const line of linesOf(user.oid, entity, id)) {
    calculate(user.oid, line.entity, line.values)
    addUp(user.oid, line.entity, line.values)
  }
  addUp(user.oid, entity, before, record)
  moveStock(user.oid, entity, before, record)
  forgetStock(user.oid)
  settleAccounts(user.oid, entity)
}

export function deleteRecord(user: User, entity: Entity, id: string) {
  const record = recordOf(user.oid, entity, id)
  // The row must go before addUp, which would otherwise still count it.
  tableOf(user.oid, entity).delete(id)
  addUp(user.oid, entity, record)
  moveStock(user.oid, entity, record, {})
  forgetStock(user.oid)
  settleAccounts(user.oid, entity)
}

/** Sums calculate the records that they add up: those that a changed one points at, and pointed at before. */
function addUp(oid: string, entity: Entity, ...changed: Values[]) {
  for (const target of entities().values()) {
    for (const { field, reference, of } of target.sums?.filter(sum => sum.entity === entity.name) ?? []) {
      // A line moved from one document to another recalculates both; an unchanged reference is
      // calculated once.
      for (const id of new Set(changed.map(values => values[reference]))) {
        const record = tableOf(oid, target).get(id ?? '')
        if (record) record[field] = sum([...tableOf(oid, entity).values()].filter(row => row[reference] === id), of)
      }
    }
  }
}

const sum = (rows: Values[], field: string) =>
  asMoney(rows.reduce((total, row) => total + Number(row[field] || 0), 0))
