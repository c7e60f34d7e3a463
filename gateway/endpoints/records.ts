/*
 * Checks what users want to write into records and writes it once it is accepted. Single records
 * go through add and update; documents go through documentOf, which completes lines from shared
 * forms, and then saveDocument, which accepts the lines, writes the header and writes the lines
 * last. Checks refuse by throwing, so they have to run before the first write. User records live
 * twice, as a row in the table and in the list of people, and adding or deleting one touches both.
 */
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { accept } from '../engine/acceptance.ts'
import { broughtBy } from '../engine/choices.ts'
import { asFigure } from '../engine/figures.ts'
import { compute } from '../engine/formula.ts'
import { demandStock, demandUnmoved } from '../engine/inventory.ts'
import type { Entity, Field } from '../engine/model.ts'
import { movementsOf } from '../engine/movements.ts'
import { demandOpen, settleOrder } from '../engine/orders.ts'
import { linesOf, shown, tableOf } from '../engine/records.ts'
import { demandDeletable, demandOwner, demandRight, may, openEntity, sees, visibleRecord } from '../engine/rights.ts'
import { checkSerials, checkSerialsOnce, countsSerials, demandProducts } from '../engine/stock.ts'
import type { Values } from '../engine/values.ts'
import { addRecord, asStored, deleteRecord, updateRecord } from '../engine/writing.ts'
import { entityNamed } from '../entities/index.ts'
import { isTree } from '../entities/trees.ts'
import { newUser, type User, users } from '../organisation/people.ts'

interface Document {
  entityData: Record<string, unknown>
  detailData: Record<string, unknown>[]
}

export const records: Endpoints = {
  'POST /gw/customentity/add': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    return { record_id: add(user, entity, body) }
  },

  'POST /gw/customentity/update': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    return { record_id: update(user, entity, demand(query, 'record_id'), body) }
  },

  'POST /gw/customentity/delete': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    demandUnmoved(entity)
    const id = demand(query, 'record_id')
    demandDeletable(user, entity, visibleRecord(user, entity, id))
    // The checks above come first, so a refusal leaves the document and its lines whole. Lines go
    // before their header.
    for (const line of linesOf(user.oid, entity, id)) deleteRecord(user, line.entity, line.id)
    deleteRecord(user, entity, id)
    if (entity.name === 'User') users().splice(users().findIndex(({ userId }) => userId === id), 1)
  },

  'POST /gw/entity/addWithDetail': call => {
    const entity = openEntity(call.user, demand(call.query, 'entityName'))
    return { record_id: saveDocument(call.user, entity, documentOf(call, entity)) }
  },

  'POST /gw/entity/updateWithDetail': call => {
    const entity = openEntity(call.user, demand(call.query, 'entityName'))
    const id = demand(call.query, 'record_id')
    // The id goes to documentOf as well, because completing a line of a shared form may need the
    // values already stored for it.
    return { record_id: saveDocument(call.user, entity, documentOf(call, entity, id), id) }
  },

  /** Users edit their own profile; other users' records need the right on users. */
  'POST /gw/user/userAddORUpdate': ({ body, user }) => {
    const entity = entityNamed('User')
    // userId is taken out so that it is not handled as a value to write. Without it a new user is
    // made, and add demands the right to create; with the user's own id no further right is asked.
    const { userId, ...given } = body
    if (!userId) return { record_id: add(user, entity, given) }
    if (userId !== user.userId) demandRight(user, entity, 'update')
    const values = accept(user, entity, given, tableOf(user.oid, entity).get(String(userId)))
    updateRecord(user, entity, String(userId), values)
    return { record_id: userId }
  },

  'POST /gw/formula/execute': ({ body }) => {
    const entity = entityNamed(demand(body, 'entityName'))
    // Parameters arrive as form input and are brought into the stored form of the entity's fields
    // before the formula sees them; null counts as empty text.
    const params = Object.entries(body.params ?? {}).map(([name, value]) => [name, asStored(entity, name, String(value ?? ''))])
    return { value: asFigure(entity.fields.get(demand(body, 'fieldName')), compute(demand(body, 'formula'), Object.fromEntries(params))) }
  },

  'POST /gw/checking/checkRepeat': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entityName'))
    // People share their names.
    const told = (entity.name === 'Contact' ? ['mobilePhone'] : [entity.nameField, 'phone']).flatMap(name => {
      // Values are trimmed, and blank ones are left out. A name ' A ' with an empty phone is
      // compared by the name 'A' alone; otherwise records without a phone would all count as
      // repeats of each other.
      const value = entity.fields.has(name) && String(body[name] ?? '').trim()
      return value ? [{ name, value }] : []
    })
    // One equal value is enough for a repeat. The record being edited is skipped by its id, or it
    // would match itself. The search covers the organisation's whole table, including rows the
    // user may not see, which valueIn masks below.
    const same = [...tableOf(user.oid, entity).values()]
      .filter(row => row[entity.id] !== body.recordId && told.some(({ name, value }) => row[name] === value))
    const shownFields = [entity.id, ...entity.search.split(' '), 'owningHighSea', 'owningUser']
    const fields = shownFields.flatMap(field => entity.fields.get(field) ?? [])
    // Of a record that they may not see, users are told its name and whose it is, and what they know already.
    const open = [entity.id, entity.nameField, 'owningHighSea', 'owningUser', ...told.map(({ name }) => name)]
    const valueIn = (row: Values, { name }: Field) => open.includes(name) || sees(user, entity, row) ? row[name] : ''
    // Covering needs the right to update and sight of each match: one hidden match among three
    // makes it false. Without matches, every() is true and only the right counts.
    return {
      isRepeat: same.length > 0,
      save: user.oid !== '1002',
      cover: may(user, entity, 'update') && same.every(row => sees(user, entity, row)),
      repeatData: {
        title: Object.fromEntries(fields.slice(1).map(field => [field.name, field.label])),
        data: same.map(row => ({ rrb: { fields: fields.map(field => duplicateField(user, field, valueIn(row, field))) } })),
      },
    }
  },
}

/** A document with its lines; nothing is written unless all of it is accepted. */
export function saveDocument(user: User, entity: Entity, { entityData, detailData }: Document, stored?: string): string {
  if (stored) demandUnmoved(entity)
  // Lines are accepted before the header is touched, so a bad line stops the save while nothing is
  // written yet.
  const lines = acceptLines(user, entity, detailData, stored)
  // A new header is accepted here only to check it against its order along with the lines; add
  // accepts it again before writing.
  if (!stored) demandOpen(user.oid, entity, accept(user, entity, entityData), lines.map(({ values }) => values))
  const id = stored ? update(user, entity, stored, entityData) : add(user, entity, entityData)
  // Lines follow the header because new ones need its id for their reference.
  writeLines(user, entity, id, lines)
  // Settling comes last, when header and lines are stored, and reads the order from the stored
  // header. An entity that settles no order looks up the empty name.
  if (!stored) settleOrder(user, entity, tableOf(user.oid, entity).get(id)![entity.settles?.order ?? ''])
  return id
}

export function add(user: User, entity: Entity, given: Arguments<unknown>): string {
  demandRight(user, entity, 'create')
  const values = accept(user, entity, given)
  // Stock is checked before addRecord, so a refused movement leaves no record behind.
  demandStock(user.oid, movementsOf(entity, values))
  const id = addRecord(user, entity, values)
  // The table row alone does not make a person: the new user also joins the list of people, as a
  // clerk, built from the row just stored.
  if (entity.name === 'User') users().push(newUser(user.oid, id, 'clerk', tableOf(user.oid, entity).get(id)!))
  return id
}

export function update(user: User, entity: Entity, id: string, given: Arguments<unknown>): string {
  updateRecord(user, entity, id, acceptUpdate(user, entity, id, given))
  return id
}

/** What may be written into a stored record; nothing is written yet. */
export function acceptUpdate(user: User, entity: Entity, id: string, given: Arguments<unknown>): Values {
  demandRight(user, entity, 'update')
  demandUnmoved(entity)
  const before = visibleRecord(user, entity, id)
  demandOwner(user, entity, before)
  const values = accept(user, entity, given, before)
  // Handing the record over needs the right to assign on top of the right to update.
  if (values.owningUser) demandRight(user, entity, 'assign')
  // The accepted values hold only what was given, so they are laid over the stored record to check
  // the products as they will be after the write.
  if (countsSerials(entity)) demandProducts(user.oid, [{ before, after: { ...before, ...values } }])
  return values
}

/**
 * Returns the body as it came unless openId is set and the entity has lines. For shared forms each
 * line first gets its tree paths replaced by ids, then the values that its choices bring along.
 * What the line itself gives is spread last and wins over what was brought.
 */
function documentOf({ query, body, user }: UserCall, entity: Entity, id = ''): Document {
  if (!body.entityData || !Array.isArray(body.detailData)) throw new Refusal('缺少参数 entityData 或 detailData')
  const { entityData, detailData } = body as unknown as Document
  // Shared forms say who filled them in. They show little of a line: the price comes with the product, whoever chose it.
  if (!query.openId || !entity.lines) return { entityData, detailData }
  const lineEntity = entityNamed(entity.lines.entity)
  const stored = new Map(linesOf(user.oid, entity, id).map(line => [line.id, line.values]))
  return {
    entityData,
    detailData: detailData.map(given => {
      const line = { ...given, ...branchesIn(user, lineEntity, given) }
      return { ...broughtBy(user, lineEntity, line, stored.get(String(line.id))), ...line }
    }),
  }
}

/** Lines of shared forms name what lies in trees by its whole way. */
function branchesIn(user: User, entity: Entity, line: Record<string, unknown>): Record<string, string> {
  // Returns only the fields it replaced, so the caller can lay them over the line. A value such as
  // 'A/B' is looked up among the full names of the tree and becomes that branch's treeId; empty
  // values are left alone, and an unknown path is refused.
  return Object.fromEntries(Object.entries(line).flatMap(([name, value]) => {
    const { to = '', label } = entity.fields.get(name) ?? {}
    if (!isTree(to) || !value) return []
    const branch = [...tableOf(user.oid, entityNamed(to)).values()].find(({ fullName }) => fullName === decodeURI(String(value)))
    if (!branch) throw new Refusal(`${label}没有 ${decodeURI(String(value))}`)
    return [[name, branch.treeId!]]
  }))
}

/**
 * One line that has passed the checks and waits to be written. Its values hold what was accepted,
 * not the merged line.
 */
interface Line {
  /** Empty for a new one. */
  id: string
  values: Values
}

/** The lines of a document as they may be written. Stored ones that are missing stay: each is deleted by itself. */
function acceptLines(user: User, entity: Entity, given: Record<string, unknown>[], id = ''): Line[] {
  if (!entity.lines) throw new Refusal(`${entity.label}没有明细`)
  const stored = new Map(linesOf(user.oid, entity, id).map(line => [line.id, line.values]))
  // An update may send no lines as long as the document has some stored; a new document without
  // lines is refused.
  if (!given.length && !stored.size) throw new Refusal('明细条数不能为空')
  const lineEntity = entityNamed(entity.lines.entity)
  const lines = given.map(({ id: known, ...line }) => {
    const lineId = String(known ?? '')
    // The id must be among this document's own lines, so a line of another document cannot be
    // changed through it.
    if (lineId && !stored.has(lineId)) throw new Refusal(`${entity.label}没有明细 ${lineId}`)
    const before = stored.get(lineId)
    const values = accept(user, lineEntity, decodeLine(line), before)
    // A stored line with quantity 5 and price 10 that is sent with quantity 7 has only 7 in
    // values, but 7 and 10 in after. Checks of the line as a whole use after; writing uses values.
    return { id: lineId, values, before, after: { ...before, ...values } }
  })
  if (countsSerials(lineEntity)) {
    for (const { before, after } of lines) checkSerials(user.oid, after, before)
    demandProducts(user.oid, lines)
    const written = new Set(lines.map(({ id: lineId }) => lineId))
    // Stored lines that were not sent remain in the document, so their serial numbers join the
    // comparison. Without them, a number already on an untouched line could be entered a second
    // time.
    const untouched = [...stored].flatMap(([lineId, values]) => written.has(lineId) ? [] : [values])
    checkSerialsOnce([...untouched, ...lines.map(({ after }) => after)])
  }
  // The movements of the given lines go into one call, so the stock is asked for the document as a
  // whole.
  demandStock(user.oid, lines.flatMap(({ values }) => movementsOf(lineEntity, values)))
  return lines
}

/**
 * Only new lines get the reference to the document; stored ones have it already. The entity must
 * have lines, which acceptLines has made sure of.
 */
function writeLines(user: User, { lines }: Entity, id: string, written: Line[]) {
  const entity = entityNamed(lines!.entity)
  for (const { id: lineId, values } of written) {
    if (lineId) updateRecord(user, entity, lineId, values)
    else addRecord(user, entity, { ...values, [lines!.reference]: id })
  }
}

/** Line values travel percent-encoded, except serial numbers. */
function decodeLine(line: Record<string, unknown>) {
  // '50%25' becomes '50%', while a bare '50%' makes decodeURI throw and is refused. Serial numbers
  // skip this, so a percent sign in them stays as typed.
  try {
    return Object.fromEntries(Object.entries(line).map(([name, value]) =>
      [name, typeof value === 'string' && name !== 'serialData' ? decodeURI(value) : value]))
  } catch {
    throw new Refusal('明细的值没有编码')
  }
}

function duplicateField(user: User, field: Field, value = '') {
  return { fieldName: field.name, fieldLabel: field.label, label: shown(user.oid, field, value), value }
}
