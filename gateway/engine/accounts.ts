import { entities, entityNamed } from '../entities/index.ts'
import { figuresOf } from './ledger.ts'
import type { Entity } from './model.ts'
import { forgetComputed, tableOf } from './records.ts'

/** The statement follows from the money records, and the accounts from the statement. */
export function settleAccounts(oid: string, { pays }: Entity) {
  const statement = entities().get('e__szmx')
  if (!pays || !statement) return
  forgetComputed(oid, statement)
  const lines = [...tableOf(oid, statement).values()]
  for (const [id, account] of tableOf(oid, entityNamed('e__yhzh'))) Object.assign(account, figuresOf(id, lines))
}
