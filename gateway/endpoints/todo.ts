/*
 * Builds the menu of waiting work with a count beside each entry. Entities with approval flows and
 * the customers to call back are described by filter objects, counted by countOf and handed to the
 * client as JSON; the office lists use condition texts, counted by criteriaTest. Either way the
 * count runs over the records visible to the user and uses a condition that the client receives as
 * well, so changing a condition changes both.
 */
import type { FilterCondition, FilterGroup } from '../../src/core/condition.ts'
import type { TodoEntry, TodoGroup } from '../../src/services/universal/approval.ts'
import type { Endpoints } from '../call.ts'
import type { Entity } from '../engine/model.ts'
import { criteriaTest, filterTest } from '../engine/query.ts'
import { fieldFinder, rightsOn, visibleRecords } from '../engine/rights.ts'
import { stored } from '../engine/values.ts'
import { entities, entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

/** What waits for a user: records in approval, and lists that the company defined. */
export const todo: Endpoints = {
  'GET /gw/toDoCenter/getToDoCenterMenus': ({ user }): { menus: TodoGroup[] } => {
    // Entities without flows, and those of which the user sees nothing, get no entry at all.
    const inApproval = [...entities().values()].filter(entity => entity.flows && rightsOn(user, entity).sees !== 'nothing')
    return {
      menus: [
        { name: '审批', type: 'Approval', children: inApproval.map(entity => approvalEntry(user, entity)) },
        { name: '自定义待办', type: 'CustomizeToDo', children: [callbacks(user)] },
        { name: 'OA办公', type: 'OA', children: office(user) },
      ],
    }
  },
}

/**
 * An entity that is not listed takes its own name as icon.
 */
const icons: Record<string, string> = { e__bfjl: 'baifang' }

function approvalEntry(user: User, entity: Entity): TodoEntry {
  // Serves both as a class for the client and as the condition of the count.
  const waiting = all(equals('nextAuditers', user.userId))
  // AGREED needs two levels: its children replace the empty list that all() brings, so the state
  // must be 1 or 5 besides the condition on nextAuditers. Written before the spread, they would be
  // overwritten and the state ignored.
  const classes: Record<string, FilterGroup> = {
    TO_BE_APPROVED_BY_ME: waiting,
    I_HAVE_APPROVED: all(equals('auditedBy', user.userId)),
    I_INITIATED: all(equals('submittedBy', user.userId)),
    AGREED: {
      ...all(equals('nextAuditers', '$NULL$')),
      children: [{ type: 'OR', filters: [equals('auditState', '1'), equals('auditState', '5')], children: [] }],
    },
    REJECTED: all(equals('auditState', '-1')),
  }
  return {
    name: entity.label,
    entityName: entity.name,
    index: `approval-${entity.name}`,
    icon: icons[entity.name] ?? entity.name,
    count: countOf(user, entity, waiting),
    isBatchApproval: Boolean(entity.batchApproval),
    filter: Object.fromEntries(Object.entries(classes).map(([name, filter]) => [name, JSON.stringify(filter)])),
  }
}

/** Customers whose next call is due. */
function callbacks(user: User): TodoEntry {
  const entity = entityNamed('Account')
  // Both conditions must hold; the first compares with the present time in the form that stored
  // gives it.
  const due = all({ fieldName: 'c__xiacigenjin', operator: '<=', value: stored(new Date(), 3) }, equals('owningHighSea', '$NULL$'))
  return {
    name: '待回访客户',
    entityName: entity.name,
    index: 'todo-callback',
    icon: entity.name,
    count: countOf(user, entity, due),
    isBatchApproval: false,
    filter: JSON.stringify(due),
  }
}

/** What colleagues want of one another: each list is divided by condition texts, and the first one waits for the user. */
function office(user: User): TodoEntry[] {
  // The first starts with the operator and is put behind a field name, while the second is a whole
  // condition: user 1001 gives (approverId='1001') and (createdBy='1001').
  const [mine, made] = [`='${user.userId}'`, `(createdBy='${user.userId}')`]
  // Code 4 is among those left out here, so no record is both a follow-up and a task.
  const followUps = '(systemTypeCode {not in (3,4,5,6)})'
  const tasks = '(systemTypeCode=4)'
  const lists: [entity: string, name: string, icon: string, classes: Record<string, string>][] = [
    ['Approval', '审批', 'Approval', {
      TO_BE_APPROVED_BY_ME: `(approverId${mine}) and (finished=0)`,
      I_HAVE_APPROVED: `(approverId${mine}) and (finished {not in (0,2)})`,
      I_INITIATED: made,
      AGREED: '(finished=1)',
      REJECTED: '(finished=-1)',
    }],
    ['Activity', '跟进', 'Activity', {
      WHEN_I_FINISH: `${followUps} and (finished=0) and (principalId${mine})`,
      UN_ACCOMPLISHED: `${followUps} and (finished=0)`,
      FINISHED: `${followUps} and (finished=1)`,
      I_POSTED: `${followUps} and ${made}`,
    }],
    ['Task', '任务', 'renwu', {
      WHEN_I_FINISH: `${tasks} and (finished=0) and (principalId${mine})`,
      I_AM_IN_CHARGE: `${tasks} and (principalId${mine})`,
      UN_ACCOMPLISHED: `${tasks} and (finished=0)`,
      FINISHED: `${tasks} and (finished=1)`,
      I_POSTED: `${tasks} and ${made}`,
    }],
    ['Fresh', '动态', 'Fresh', {
      WHEN_I_REVIEW: `(reportApprover${mine}) and (reportStatus=0)`,
      OVER_I_REVIEW: `(reportApprover${mine}) and (reportStatus=1)`,
      I_POSTED: made,
      UN_APPROVED: '(freshType {not in (0,1,2,3)}) and (reportStatus=0)',
      ALL: '(1=1)',
    }],
  ]
  return lists.map(([entityName, name, icon, filter]) => {
    const entity = entityNamed(entityName)
    // These keys keep the order in which they were written, so this takes the class listed first;
    // moving another one to the top would change what is counted.
    const [waiting] = Object.values(filter)
    const count = visibleRecords(user, entity).filter(criteriaTest(waiting!, user.oid, fieldFinder(user, entity))).length
    return { name, entityName, index: `oa-${entityName}`, icon, count, isBatchApproval: false, filter }
  })
}

const equals = (fieldName: string, value: string): FilterCondition => ({ fieldName, operator: '=', value })
const all = (...filters: FilterCondition[]): FilterGroup => ({ type: 'AND', filters, children: [] })

const countOf = (user: User, entity: Entity, filter: FilterGroup) =>
  visibleRecords(user, entity).filter(filterTest(filter, user.oid, fieldFinder(user, entity))).length
