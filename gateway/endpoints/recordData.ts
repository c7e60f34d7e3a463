/*
 * Answers reading requests for records and turns stored values into what a form shows. A request
 * names an entity, openEntity and visibleRecord settle whether the user may see it, and readRecord
 * then collects fields, lines, related lists and the people it is shared with. Each field passes
 * through fieldsOf, which drops what the user may not read, and entityField, which shapes the
 * value by its type. Shorter answers return stored values without labels.
 */
import type { FilterGroup } from '../../src/core/condition.ts'
import type {
  EntityField, EntityRecordData, RelatedList, SharedUser, StoredDocument,
} from '../../src/services/universal/records.ts'
import { demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import type { Entity, Field } from '../engine/model.ts'
import { canBeVoid, documentStates, isVoid } from '../engine/movements.ts'
import { avatarPath, type Bucket, fileSize } from '../engine/objectStore.ts'
import { filterTest, sortBy } from '../engine/query.ts'
import { linesOf, nameOf, shown, tableOf } from '../engine/records.ts'
import { recordsWith, relationsOf } from '../engine/relations.ts'
import { fieldFinder, may, openEntity, reads, shares, visibleRecord, visibleRecords } from '../engine/rights.ts'
import { numbersInLayout } from '../engine/stock.ts'
import type { Values } from '../engine/values.ts'
import { entityNamed, entityOfRecord, masterOf } from '../entities/index.ts'
import { isAdministrator, type User, users } from '../organisation/people.ts'

/** Records as they are read, one by one. */
export const recordData: Endpoints = {
  'GET /gw/genericEntity/GetEntityDataV2': readRecord,
  'POST /gw/genericEntity/GetEntityDataV2': readRecord,

  'GET /gw/customentity/get': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    const record = visibleRecord(user, entity, demand(query, 'record_id'))
    const fields = demand(query, 'fields').split(',').map(fieldFinder(user, entity))
    return Object.fromEntries(fields.map(({ name }) => [name, record[name] ?? '']))
  },

  /** Stored values, the newest records first. */
  'POST /gw/entity/findEntityData': ({ body, user }) => {
    const entity = openEntity(user, demand(body, 'entityName'))
    const find = fieldFinder(user, entity)
    // With queryFields empty or missing, asked stays empty and the next line falls back to the
    // fields that the user may read.
    const asked = String(body.queryFields ?? '').split(',').filter(Boolean).map(find)
    const fields = asked.length ? asked : [...entity.fields.values()].filter(field => reads(user, field))
    const test = filterTest((body.filters ?? {}) as FilterGroup, user.oid, find)
    const rows = visibleRecords(user, entity).filter(test)
    // Rows of a virtual entity keep the order they come in. The id is added apart from the chosen
    // fields, so it is there even when nobody asked for it.
    return (entity.virtual ? rows : sortBy(rows, find('createdOn'), false, user.oid)).map(row =>
      ({ id: row[entity.id], ...Object.fromEntries(fields.map(({ name }) => [name, row[name] ?? ''])) }))
  },

  /** Which document and which lines belong together, or where a scanned record stands. */
  'GET /gw/get/entityInfo': ({ query, user }) => {
    // An id decides the entity by itself; entityName is demanded only without one.
    const found = query.id ? entityOfRecord(query.id) : entityNamed(demand(query, 'entityName'))
    // && binds tighter than ||: an id must belong to a known entity and also be in this
    // organisation's table, while a bare entity name needs no record.
    if (!found || query.id && !tableOf(user.oid, found).has(query.id)) throw new Refusal('NullPointerException')
    // Asked with a line entity, this climbs to its document; asked with a document, it stays
    // there. Both give the same answer, and an entity without lines gets an empty
    // detailEntityName.
    const master = masterOf(found) ?? found
    return {
      masterEntityName: master.name,
      masterEntityLabel: master.label,
      detailEntityName: master.lines?.entity ?? '',
    }
  },
}

function readRecord({ query, user, origin }: UserCall): EntityRecordData {
  const entity = openEntity(user, demand(query, 'entity'))
  const id = demand(query, 'entityId')
  const record = visibleRecord(user, entity, id)
  const fields = fieldsOf(user, entity, record, origin)
  const document = masterOf(entity)
  // Only a line entity has a document here. Its reference field holds the document's id, which
  // decides whether serialData is left out of the answer below.
  const isBare = document && numbersInLayout(user.oid, document, record[document.lines!.reference]!)
  // Spreading false adds nothing, so the keys of the conditional parts are absent, not false, when
  // their condition fails. Each line's own id field also carries the line's id as entityId.
  return {
    entityMessage: isBare ? fields.filter(({ fieldName }) => fieldName !== 'serialData') : fields,
    nameField: entity.nameField,
    idFieldName: entity.id,
    ReadMenu: relatedLists(user, entity, id),
    detail: {
      detailMessages: linesOf(user.oid, entity, id).map(line => fieldsOf(user, line.entity, line.values, origin).map(field =>
        field.fieldName === line.entity.id ? { ...field, entityId: line.id } : field)),
    },
    sharedUsers: sharedUsers(user.oid, id, origin),
    ...canBeVoid(entity) && may(user, entity, 'update') && {
      showToVoid: !isVoid(record), showConfirmComplete: record.c__zhuangtai === documentStates.open,
    },
    ...entity.name === 'AccountPool' && { applyStatus: Number(record.applyStatus || 0) },
    ...entity.name === 'User' && { isAdmin: isAdministrator(id, user.oid) },
  }
}

/** The fields of a record, as far as the user may read them. */
export const fieldsOf = (user: User, entity: Entity, values: Values, origin: string) => [...entity.fields.values()]
  .filter(field => reads(user, field))
  .map(field => entityField(user, field, values[field.name] ?? '', origin))

/**
 * The type decides the shape: pictures and attachments get file URLs and sizes, other types a
 * label to show. A referencelist also gets one value and label per id, so 'a,b' gives two. A
 * docComponent is parsed only when it has text, because JSON.parse throws on an empty string.
 */
function entityField(user: User, field: Field, value: string, origin: string): EntityField {
  const { name, type } = field
  return {
    fieldName: name,
    fieldValue: value,
    ...type === 'picture' ? storedFiles(value, '|', origin, 'img', 'photoFileSizes')
      : type === 'attachment' ? storedFiles(value, '|||', origin, 'file', 'attFileSizes')
        : { label: shown(user.oid, field, value) },
    ...type === 'referencelist' && {
      fieldValues: value.split(',').filter(Boolean).map(id =>
        ({ fieldValue: id, label: nameOf(user.oid, entityNamed(field.to!), id) })),
    },
    ...type === 'docComponent' && value && { follow_OA: storedDocument(value) },
  }
}

/**
 * The label keeps the separator of the stored value, but sizes are joined by '|||' for both kinds.
 * The picture value 'a.png|b.png' gives two URLs joined by '|' and two sizes joined by '|||'. An
 * empty value gives empty texts.
 */
function storedFiles(value: string, separator: string, origin: string, bucket: Bucket, sizes: string) {
  const paths = value.split(separator).filter(Boolean)
  return {
    label: paths.map(path => `${origin}/bucket/${bucket}/${path}`).join(separator),
    [sizes]: paths.map(path => fileSize(bucket, path)).join('|||'),
  }
}

/** A document control as it is read, from the text that was saved. */
function storedDocument(value: string): StoredDocument {
  const { docComponentId, content, tags, pictures, files } = JSON.parse(value) as StoredDocument & {
    pictures: { g_fieldValue: string }
    files: { g_fieldValue: string }
  }
  return {
    docComponentId,
    content,
    tags,
    pictures: { label: pictures.g_fieldValue, fieldValue: pictures.g_fieldValue.split('|').filter(Boolean) },
    files: { label: files.g_fieldValue, fieldValue: files.g_fieldValue },
  }
}

/**
 * Several fields of one entity may point at the record; they share one list, with their names
 * joined by commas. An entity related to itself is labelled as the level below.
 */
const relatedLists = (user: User, entity: Entity, id: string): RelatedList[] =>
  relationsOf(user, entity).map(({ entity: other, fields }) => ({
    menuName: other.name,
    name: other === entity ? `下级${other.label}` : other.label,
    referenceFieldName: fields.join(','),
    isUniversalTemplate: true,
    num: recordsWith(user, other, fields, id).length,
  }))

/**
 * A record that was never shared has no set in shares(), so the optional call gives undefined and
 * the list is empty.
 */
const sharedUsers = (oid: string, id: string, origin: string) => users()
  .filter(user => user.oid === oid && shares().get(id)?.has(user.userId))
  .map(({ userId, profile }): SharedUser =>
    ({ userId, userName: profile.userName!, head: `${origin}/bucket/img/${encodeURI(avatarPath(profile))}` }))
