/*
 * Hands records to a new owner or shows them to colleagues, and takes along related records of the
 * ticked kinds. A request is resolved to receivers and records, around adds the related ones, and
 * allowed checks the right on each before anything changes. Ownership is written into the records,
 * while sharing only adds user ids to the sets in shares(). Messages go out last, if asked for.
 */
import type { RelatedEntities } from '../../src/services/universal/approval.ts'
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { tell } from '../engine/messages.ts'
import type { Entity, Operation } from '../engine/model.ts'
import { recordsAround, referencesOf, relationsOf } from '../engine/relations.ts'
import { demandRight, findRecord, type Found, openEntity, shares } from '../engine/rights.ts'
import { updateRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import { type User, users } from '../organisation/people.ts'

/** Records get a new owner, or are shown to colleagues, together with the kinds of related records that were ticked. */
export const sharing: Endpoints = {
  'GET /gw/assignAndShare/GetRelationsV2': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    const relation = relationsOf(user, entity).map(kind)
    const reference = referencesOf(user, entity).map(kind)
    return {
      privilegeAssignRelation: relation,
      privilegeAssignReference: reference,
      privilegeShareRelation: relation,
      privilegeShareReference: reference,
    } satisfies RelatedEntities
  },

  'GET /gw/assignAndShare/assign': ({ query, user }) => {
    const [owner, ...others] = receivers(user, query)
    // A list of receivers is read as for sharing, but a record has one owner, so a second id is
    // refused.
    if (!owner || others.length) throw new Refusal('只能分配给一位用户')
    const records = chosenRecords(user, query)
    const assigned = allowed(user, 'assign', [...records, ...around(user, records, query.relationAssignEntities)])
    // Both checks finish before the first update: if sharing one related record is not allowed, no
    // owner changes either.
    const shared = allowed(user, 'share', around(user, records, query.relationShareEntities))
    for (const { entity, record } of assigned) updateRecord(user, entity, record[entity.id]!, { owningUser: owner.userId })
    // The new owner is also shown the related records that were ticked for sharing, though these
    // keep their owner.
    share([owner], shared)
    if (query.sendMessage === 'true') announce(user, [owner], 'Assign', records)
    return '分配成功'
  },

  'POST /gw/assignAndShare/share': ({ body, user }) => {
    const records = chosenRecords(user, body)
    const receiving = receivers(user, body)
    share(receiving, allowed(user, 'share', [...records, ...around(user, records, body.relationShareEntities)]))
    if (body.sendMessage === 'true') announce(user, receiving, 'Share', records)
    return '共享成功'
  },
}

/**
 * Only the chosen records are announced, one message each; related records that went along are not
 * mentioned.
 */
function announce(user: User, receiving: User[], happened: 'Assign' | 'Share', records: Found[]) {
  const verb = happened === 'Assign' ? '分配' : '共享'
  for (const found of records) {
    tell(user, receiving.map(({ userId }) => userId), happened, found, title => `${user.profile.userName}向您${verb}了${title}`)
  }
}

const kind = ({ entity: { name, label } }: { entity: Entity }) => ({ id: name, name: label })

function receivers(user: User, args: Arguments<unknown>): User[] {
  return demand(args, 'owningUser').split(',').map(id => {
    const found = users().find(({ userId, oid }) => userId === id && oid === user.oid)
    // Colleagues are looked up within the user's own organisation, and isDisabled must be exactly
    // '0'; a missing value is refused too.
    if (!found || found.profile.isDisabled !== '0') throw new Refusal('用户不存在或已停用')
    return found
  })
}

const chosenRecords = (user: User, args: Arguments<unknown>) => demand(args, 'ids').split(',').map(id => findRecord(user, id))

/** The related records of the kinds that were ticked; that shows nothing of them, so it asks for no password. */
function around(user: User, records: Found[], ticked: unknown): Found[] {
  // With nothing ticked, kinds is empty and no related record passes the filter.
  const kinds = String(ticked ?? '').split(',').filter(Boolean).map(entityNamed)
  return records.flatMap(found => recordsAround(user, found)).filter(({ entity }) => kinds.includes(entity))
}

function allowed(user: User, operation: Operation, records: Found[]): Found[] {
  // One refusal throws for the whole list, so callers get back either the full list or nothing.
  for (const { entity } of records) demandRight(user, entity, operation)
  return records
}

function share(receiving: User[], records: Found[]) {
  for (const { entity, record } of records) {
    const id = record[entity.id]!
    // New receivers join those already there, and the set drops duplicates: sharing with a and b
    // after a leaves a and b.
    shares().set(id, new Set([...shares().get(id) ?? [], ...receiving.map(({ userId }) => userId)]))
  }
}
