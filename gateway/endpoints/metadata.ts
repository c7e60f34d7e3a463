/*
 * Answers what a client needs to know before it shows an entity: rights, settings, layouts, fields
 * and their choices. Handlers resolve the entity by the name in the request and shape its model
 * for the client, often narrowed by what the user may see. The two password calls at the end are
 * the ones that change state: they note in the unlocked map what a user has opened.
 */
import type { EntityAuthority, EntitySetting } from '../../src/services/universal/entities.ts'
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import { formLayout, layoutsOf } from '../engine/layout.ts'
import type { Operation } from '../engine/model.ts'
import { tableOf } from '../engine/records.ts'
import { fieldFinder, may, openEntity, reads, rightsOn, writes } from '../engine/rights.ts'
import { numbersInLayout } from '../engine/stock.ts'
import { entities, entityNamed, masterOf } from '../entities/index.ts'
import { roleNames, sampleModulePassword, type User } from '../organisation/people.ts'
import { unlocked } from '../sessions.ts'

/** What an entity is like: its settings, the user's rights, its fields, choices and layouts. */
export const metadata: Endpoints = {
  'GET /gw/entity/EntityCheckPrivileges': ({ query, user }) => {
    const entity = entityNamed(demand(query, 'entityName'))
    // A user who sees nothing of the entity is refused here, which is why read can be a plain true
    // below.
    if (rightsOn(user, entity).sees === 'nothing') throw new Refusal(`您没有${entity.label}的查看权限`)
    const can = (operation: Operation) => may(user, entity, operation)
    // The three account switches share one condition: the entity is User and the caller may update
    // it.
    const isUser = entity.name === 'User' && can('update')
    return {
      read: true,
      comment: true,
      create: can('create'),
      addPrivilege: can('create'),
      update: can('update'),
      updatePrivilege: can('update'),
      delete: can('delete'),
      deletePrivilege: can('delete'),
      copyPrivilege: can('create'),
      assign: can('assign'),
      share: can('share'),
      disableUser: isUser,
      userReset: isUser,
      userUnlink: isUser,
      showYongYouSyncBtn: Boolean(entity.pushedOn) && can('update'),
      isMainEntity: !masterOf(entity),
    } satisfies EntityAuthority
  },

  'GET /gw/entity/entitySetting': ({ query }) => {
    // The entity's own setting is spread last and so overrides the defaults before it. An entity
    // whose setting has isUseComment true reports true, and one without a setting keeps false.
    const entity = entityNamed(demand(query, 'entity'))
    return {
      entityType: entity.virtual ? 1 : 0,
      isInventory: false,
      inventoryVersions: 'V1',
      isSysSecondPwd: false,
      isSecondPwd: false,
      isUseShare: false,
      isUseComment: false,
      isUseAuditFlow: Boolean(entity.flows),
      ...entity.setting,
    } satisfies EntitySetting
  },

  'GET /gw/entity/getEntitys': ({ user }) => [...entities().values()]
    .filter(entity => rightsOn(user, entity).sees !== 'nothing')
    .map(({ name, label }) => ({ entityName: name, entityLabel: label, name, label })),

  'GET /gw/layout/mobileLayoutV2': readLayout,
  'GET /gw/layout/mobileLayout': readLayout,
  'GET /gw/layout/getMultipleLayout': ({ query }) =>
    ({ mLayouts: layoutsOf(entityNamed(demand(query, 'entity'))) }),

  'GET /gw/metadata/picklist': ({ query, user }) => choicesOf(user, query).map(({ name, options = [] }) =>
    ({ field: name, values: options.map(({ label, value }) => ({ label, value })) })),
  'GET /gw/metadata/multi': ({ query, user }) => choicesOf(user, query).map(({ name, choices = [] }) =>
    ({ field: name, values: choices.map(choice => ({ label: choice, value: choice })) })),
  'GET /gw/metadata/field': ({ query, user }) => [...entityNamed(demand(query, 'entity')).fields.values()]
    .filter(field => reads(user, field))
    .map(({ name, label, type }) => ({ field: name, name: label, data_type: type })),

  'GET /gw/entity/getFieldPrivilegeInfo': ({ query, user }) =>
    Object.fromEntries([...entityNamed(demand(query, 'entity')).fields.values()].map(field => {
      // One right to write answers for both createable and writable, so the two never differ.
      const writable = writes(user, field)
      return [field.name, { readable: reads(user, field), createable: writable, writable }]
    })),

  'GET /gw/user/bizunit-tree': ({ user }) => [...tableOf(user.oid, entityNamed('BusinessUnit')).values()]
    .map(({ businessUnitId, parentBusinessUnitId, name }) => ({ businessUnitId, parentBusinessUnitId, name })),
  'GET /gw/user/privileges-tree': () => Object.entries(roleNames).map(([roleId, name]) => ({ roleId, name })),

  'GET /gw/secondarypassword/isEnableSecondaryPassword': ({ query }) =>
    Boolean(entityNamed(demand(query, 'entityName')).setting?.isSecondPwd),
  'POST /gw/secondarypassword/verificationSecondPwd': ({ body, user }) => {
    if (demand(body, 'inputPwd') !== user.secondPassword) throw new Refusal('二级密码错误')
    // The second password is noted under the fixed word 'second', whatever the entity, while a
    // module password is noted under the entity's name and so opens that entity alone.
    unlock(user.userId, 'second')
  },
  'POST /gw/sysSecondPwd/checkSysSecondPwd': ({ body, user }) => {
    const entity = entityNamed(demand(body, 'entity'))
    if (demand(body, 'sysSecondPwd') !== sampleModulePassword) throw new Refusal('模块密码错误')
    unlock(user.userId, entity.name)
  },
}

/**
 * Serves both mobile layout routes. Without a record id it returns the bare form layout; with one,
 * it also looks up the stock numbers for that record and writes them into the quantity cell of the
 * detail area.
 */
function readLayout({ query, user }: UserCall) {
  const entity = openEntity(user, demand(query, 'entity'))
  // An empty multipleLayoutId is turned into undefined, so it counts as not given. The last
  // argument is true when no record id came with the request.
  const layout = formLayout(user, entity, query.multipleLayoutId || undefined, !query.id)
  // Without an id this stays empty, and the steps below then leave the layout as it is. The same
  // happens if the layout has no detail area or no cell named c__shuliang.
  const numbers = query.id && numbersInLayout(user.oid, entity, query.id)
  const cells = layout.hasDetail?.detailInfoAreas.flatMap(({ rows }) => rows.flatMap(row => row.cells))
  const quantity = numbers && cells?.find(({ name }) => name === 'c__shuliang')
  // Double quotes are replaced by their HTML entity, so {"a":1} is written as {&quot;a&quot;:1}.
  if (quantity) quantity.text = numbers.replaceAll('"', '&quot;')
  return layout
}

/**
 * Splits the comma-separated names and resolves each for this user, keeping their order: "a,b"
 * gives the fields a and b. The picklist route then reads their options, the multi route their
 * choices, and a field that lacks these gets an empty list.
 */
function choicesOf(user: User, query: Arguments<string>) {
  const entity = entityNamed(demand(query, 'entity'))
  return demand(query, 'fields').split(',').map(fieldFinder(user, entity))
}

function unlock(userId: string, what: string) {
  // Set.add returns the set itself, so this stores the old set, or a new one at the first unlock,
  // with the word already in it. Unlocking the same thing twice changes nothing.
  unlocked().set(userId, (unlocked().get(userId) ?? new Set()).add(what))
}
