import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import type { Entity, Field } from '../engine/model.ts'
import { compute } from '../engine/formula.ts'
import { addRecord, deleteRecord, linesOf, shown, tableOf, updateRecord } from '../engine/records.ts'
import { demandRight, fieldFinder, may, openEntity, visibleRecord, writes } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
import { entityNamed } from '../entities/index.ts'
import { isTaken, newUser, type User, users } from '../organisation/people.ts'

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
    demandRight(user, entity, 'delete')
    const id = demand(query, 'record_id')
    visibleRecord(user, entity, id)
    for (const line of linesOf(user.oid, entity, id)) deleteRecord(user, line.entity, line.id)
    deleteRecord(user, entity, id)
    if (entity.name === 'User') users().splice(users().findIndex(({ userId }) => userId === id), 1)
  },

  'POST /gw/entity/addWithDetail': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entityName'))
    const { entityData, detailData } = documentOf(body)
    const id = add(user, entity, entityData)
    saveLines(user, entity, id, detailData)
    return { record_id: id }
  },

  'POST /gw/entity/updateWithDetail': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entityName'))
    const { entityData, detailData } = documentOf(body)
    const id = update(user, entity, demand(query, 'record_id'), entityData)
    saveLines(user, entity, id, detailData)
    return { record_id: id }
  },

  /** Users edit their own profile; other users' records need the right on users. */
  'POST /gw/user/userAddORUpdate': ({ body, user }) => {
    const entity = entityNamed('User')
    const { userId, ...given } = body
    if (!userId) return { record_id: add(user, entity, given) }
    if (userId !== user.userId) demandRight(user, entity, 'update')
    const values = accept(user, entity, given, tableOf(user.oid, entity).get(String(userId)))
    updateRecord(user, entity, String(userId), values)
    return { record_id: userId }
  },

  'POST /gw/formula/execute': ({ body }) => {
    const value = compute(demand(body, 'formula'), (body.params ?? {}) as Record<string, unknown>)
    return { value: String(Math.round(value * 100) / 100) }
  },

  'POST /gw/checking/checkRepeat': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entityName'))
    const name = String(body[entity.nameField] ?? '').trim()
    const same = [...tableOf(user.oid, entity).values()]
      .filter(row => name && row[entity.nameField] === name && row[entity.id] !== body.recordId)
    const fields = [entity.id, ...entity.search.split(' '), 'owningUser'].map(field => entity.fields.get(field)!)
    return {
      isRepeat: same.length > 0,
      save: true,
      repeatData: {
        title: Object.fromEntries(fields.slice(1).map(field => [field.name, field.label])),
        cover: may(user, entity, 'update'),
        data: same.map(row => ({ rrb: { fields: fields.map(field => duplicateField(user, field, row)) } })),
      },
    }
  },
}

function add(user: User, entity: Entity, given: Arguments<unknown>): string {
  demandRight(user, entity, 'create')
  const values = acceptNew(user, entity, given)
  const id = addRecord(user, entity, values)
  if (entity.name === 'User') users().push(newUser(user.oid, id, 'clerk', tableOf(user.oid, entity).get(id)!))
  return id
}

export function update(user: User, entity: Entity, id: string, given: Arguments<unknown>): string {
  demandRight(user, entity, 'update')
  const values = accept(user, entity, given, visibleRecord(user, entity, id))
  if (values.owningUser) demandRight(user, entity, 'assign')
  updateRecord(user, entity, id, values)
  return id
}

function acceptNew(user: User, entity: Entity, given: Arguments<unknown>): Values {
  const values = accept(user, entity, given)
  const missing = [...entity.fields.values()].find(field => field.req && writes(user, field) && !values[field.name])
  if (missing) throw new Refusal(`“${missing.label}”不能为空`)
  return values
}

/** The values that a user may write; what comes back unchanged is no change. */
function accept(user: User, entity: Entity, given: Arguments<unknown>, stored: Values = {}): Values {
  const find = fieldFinder(user, entity)
  const values: Values = {}
  for (const [name, value] of Object.entries(given)) {
    const field = find(name)
    const text = value === null || value === undefined ? '' : String(value)
    if (field.name === entity.id || text === (stored[name] ?? '')) continue
    if (!writes(user, field)) throw new Refusal(`您没有权限修改${entity.label}的${field.label}`)
    if (!text && field.req) throw new Refusal(`“${field.label}”不能为空`)
    const options = field.options?.map(option => option.value)
    if (text && options && !text.split(',').every(each => options.includes(each))) {
      throw new Refusal(`${field.label}没有选项 ${text}`)
    }
    if (text && field.signsIn && isTaken(text)) throw new Refusal(`${field.label}已被其他用户使用`)
    values[name] = text
  }
  return values
}

function documentOf(body: Arguments<unknown>): Document {
  if (!body.entityData || !Array.isArray(body.detailData)) throw new Refusal('缺少参数 entityData 或 detailData')
  return body as unknown as Document
}

/** Writes the lines of a document as they came; lines that are missing were removed. */
function saveLines(user: User, entity: Entity, id: string, given: Record<string, unknown>[]) {
  if (!entity.lines) throw new Refusal(`${entity.label}没有明细`)
  const lineEntity = entityNamed(entity.lines.entity)
  const stored = new Map(linesOf(user.oid, entity, id).map(line => [line.id, line.values]))
  const kept = given.map(line => String(line.id ?? ''))
  const strange = kept.find(lineId => lineId && !stored.has(lineId))
  if (strange) throw new Refusal(`${entity.label}没有明细 ${strange}`)
  for (const lineId of stored.keys()) if (!kept.includes(lineId)) deleteRecord(user, lineEntity, lineId)
  for (const { id: lineId, ...line } of given) {
    const values = decodeLine(line)
    const known = stored.get(String(lineId))
    if (known) updateRecord(user, lineEntity, String(lineId), accept(user, lineEntity, values, known))
    else addRecord(user, lineEntity, { ...acceptNew(user, lineEntity, values), [entity.lines.reference]: id })
  }
}

/** Line values travel percent-encoded. */
function decodeLine(line: Record<string, unknown>) {
  try {
    return Object.fromEntries(Object.entries(line).map(([name, value]) =>
      [name, typeof value === 'string' ? decodeURI(value) : value]))
  } catch {
    throw new Refusal('明细的值没有编码')
  }
}

function duplicateField(user: User, field: Field, row: Values) {
  const value = row[field.name] ?? ''
  return { fieldName: field.name, fieldLabel: field.label, label: shown(user.oid, field, value), value }
}
