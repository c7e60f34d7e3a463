import { entities, entityNamed } from '../entities/index.ts'
import { figuresOf } from './ledger.ts'
import type { Entity } from './model.ts'
import { forgetComputed, tableOf } from './records.ts'

/** The statement, and receipts that are kept apart, follow from the money records, and the accounts from the statement. */
export function settleAccounts(oid: string, { pays }: Entity) {
  const statement = entities().get('e__szmx')
  if (!pays || !statement) return
  for (const computed of [statement, entityNamed('e__skjl')]) forgetComputed(oid, computed)
  const lines = [...tableOf(oid, statement).values()]
  for (const [id, account] of tableOf(oid, entityNamed('e__yhzh'))) Object.assign(account, figuresOf(id, lines))
}
