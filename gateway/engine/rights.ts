import { Refusal } from '../call.ts'
import { entityNamed, entityOfRecord, masterOf } from '../entities/index.ts'
import { keepsReceiptsApart, names, type User } from '../organisation/people.ts'
import { unlocked } from '../sessions.ts'
import { state } from '../state.ts'
import type { Entity, Field, Operation, Rights } from './model.ts'
import { recordOf, tableOf } from './records.ts'
import type { Values } from './values.ts'

const everything = { sees: 'all', may: ['create', 'update', 'delete', 'assign', 'share'] } as const

/** Lines follow their document: who may see or change it may do so with them, and they are added with it only. */
export function rightsOn(user: User, entity: Entity): Rights {
  if (entity.ofReceiptsApart && !keepsReceiptsApart(user.oid)) return { sees: 'nothing', may: [] }
  const master = masterOf(entity)
  if (!master) return entity.rights?.[user.role] ?? everything
  const { sees, may } = rightsOn(user, master)
  return { sees, may: may.includes('update') ? ['update', 'delete'] : [] }
}

export const may = (user: User, entity: Entity, operation: Operation) =>
  !entity.virtual && rightsOn(user, entity).may.includes(operation)

/** An entity whose records the user may look at; others are refused, and guarded ones until their passwords came. */
export function openEntity(user: User, name: string): Entity {
  const entity = entityNamed(name)
  if (rightsOn(user, entity).sees === 'nothing') throw new Refusal(`${entity.label}模块已对您隐藏`)
  const given = unlocked().get(user.userId)
  if (entity.setting?.isSysSecondPwd && !given?.has(name)) throw new Refusal('请先验证模块密码')
  if (entity.setting?.isSecondPwd && !given?.has('second')) throw new Refusal('请先验证二级密码')
  return entity
}

/** The users whom a record is shared with, by its id. */
export const shares = state(() => new Map<string, Set<string>>())

export const visibleRecords = (user: User, entity: Entity): Values[] =>
  [...tableOf(user.oid, entity).values()].filter(sightOf(user, entity))

/** Tells which records of an entity a user may see. */
function sightOf(user: User, entity: Entity): (record: Values) => boolean {
  const { sees: range } = rightsOn(user, entity)
  if (range !== 'own') return () => range === 'all'
  const { about } = entity
  if (about) return record => record.owningUser === user.userId || seesRecord(user, record[about]!)
  const master = masterOf(entity)
  if (!master) return record => record.owningUser === user.userId || approves(user, record)
    || !!shares().get(record[entity.id]!)?.has(user.userId)
    || !!entity.seenBy?.split(' ').some(field => names(record[field] ?? '', user))
  const documents = tableOf(user.oid, master)
  const seesDocument = sightOf(user, master)
  return line => seesDocument(documents.get(line[master.lines!.reference]!) ?? {})
}

function seesRecord(user: User, id: string): boolean {
  const entity = entityOfRecord(id)
  const record = entity && tableOf(user.oid, entity).get(id)
  return !!record && sees(user, entity, record)
}

const approves = ({ userId }: User, { nextAuditers = '', auditedBy = '' }: Values) =>
  `${nextAuditers},${auditedBy}`.split(',').includes(userId)

export const sees = (user: User, entity: Entity, record: Values) => sightOf(user, entity)(record)

export function visibleRecord(user: User, entity: Entity, id: string): Values {
  const record = recordOf(user.oid, entity, id)
  if (!sees(user, entity, record)) throw new Refusal('您没有查看该数据的权限')
  return record
}

export interface Found {
  entity: Entity
  record: Values
}

/** A record by its id alone, which tells the entity. */
export function findRecord(user: User, id: string): Found {
  const known = entityOfRecord(id)
  if (!known) throw new Refusal(`记录 ${id} 不存在`)
  const entity = openEntity(user, known.name)
  return { entity, record: visibleRecord(user, entity, id) }
}

export function demandRight(user: User, entity: Entity, operation: Operation) {
  if (!may(user, entity, operation)) throw new Refusal(`您没有权限对${entity.label}进行此操作`)
}

/** What belongs to one person is theirs alone, whatever the rights of others. */
export function demandOwner(user: User, entity: Entity, record: Values) {
  if (entity.isPersonal && record.owningUser !== user.userId) throw new Refusal(`不能操作别人的${entity.label}`)
}

/** What came of some records stays, and so do they. */
export function demandDeletable(user: User, entity: Entity, record: Values) {
  demandRight(user, entity, 'delete')
  demandOwner(user, entity, record)
  if (entity.isKept?.(record)) throw new Refusal(`已通过的${entity.label}不能删除`)
}

export const reads = (user: User, field: Field) => user.role === 'manager' || !field.clerk || field.clerk === 'reads'
export const writes = (user: User, field: Field) => !field.readOnly && (user.role === 'manager' || !field.clerk || field.clerk === 'writes')
/** Some fields are written without being read. */
export const reaches = (user: User, field: Field) => reads(user, field) || writes(user, field)

/** Finds fields by name for one user: unknown ones are refused, and so are those that the user may not read. */
export const fieldFinder = (user: User, entity: Entity, isOpen = reads) => (name: string) => {
  const field = entity.fields.get(name === 'id' ? entity.id : name)
  if (!field) throw new Refusal(`${entity.label}没有字段 ${name}`)
  if (!isOpen(user, field)) throw new Refusal(`您没有权限查看${entity.label}的${field.label}`)
  return field
}
