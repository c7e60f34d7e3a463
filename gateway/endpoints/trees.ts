/*
 * Answers questions about areas and subjects, either one level at a time or as a whole tree. Both
 * come from flat tables in which a row names its parent: below picks the rows of one parent, and
 * the two recursive functions call it again for each row found.
 */
import type { SubjectNode } from '../../src/services/rendererMetadata.ts'
import type { Area, ProductClass, Subject } from '../../src/services/universal/records.ts'
import { demand, type Endpoints, Refusal } from '../call.ts'
import { tableOf } from '../engine/records.ts'
import { entityNamed } from '../entities/index.ts'
import { productClasses } from '../entities/trees.ts'
import type { User } from '../organisation/people.ts'

/**
 * The country is no row of the table, so its code is exchanged for the top level when its areas
 * are asked for.
 */
const country = { area_id: 'CN', area_name: '中国' }

/** Trees whose branches are chosen level by level, and the classes of products as a whole. */
export const trees: Endpoints = {
  'GET /gw/area/root': (): Area[] => [country],
  'GET /gw/area/subarea': ({ query, user }) => {
    const parent = demand(query, 'parent')
    return below(user, 'Area', parent === country.area_id ? '' : parent).map(({ treeId, name }): Area =>
      ({ area_id: treeId!, area_name: name! }))
  },

  'GET /gw/subject/data': ({ query, user }) => {
    const type = demand(query, 'type_no')
    if (type !== productClasses) throw new Refusal(`没有科目类型 ${type}`)
    // Without a parent the default in below gives the top level.
    return below(user, 'Subject', query.parent).map(({ treeId, name }): Subject =>
      ({ subject_id: treeId!, subject_name: name! }))
  },

  'GET /gw/subject/getSubjectData': ({ query, user }) => {
    if (query.typeName !== entityNamed('Subject').label) throw new Refusal(`没有科目类型 ${query.typeName}`)
    return subjectsBelow(user, query.parentId)
  },

  'GET /gw/product/classTree': ({ user }) => classesBelow(user, ''),
}

const below = (user: User, entity: string, parent = '') =>
  [...tableOf(user.oid, entityNamed(entity)).values()].filter(({ parentId }) => parentId === parent)

/**
 * A branch ends where no row names it as parent; parents that form a loop would never end.
 */
const subjectsBelow = (user: User, parent = ''): SubjectNode[] => below(user, 'Subject', parent)
  .map(({ treeId, name }) => ({ subjectId: treeId!, subjectName: name!, label: name!, children: subjectsBelow(user, treeId!) }))

/**
 * The same walk with the property names that product classes use.
 */
const classesBelow = (user: User, parent: string): ProductClass[] => below(user, 'Subject', parent)
  .map(({ treeId, name }) => ({ id: treeId!, name: name!, children: classesBelow(user, treeId!) }))
