/*
 * Replaces `post` with a spy and checks the path, body and query that the list requests hand to
 * it, so nothing goes over the network. The cases centre on how further conditions join a group
 * that is already there: beside its own under AND, around it under OR. The spy is shared, and just
 * its last call is read.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { equals } from './advQuery.ts'
import { req_advReferenceList, req_advUniversalEntityList, req_advUniversalRelationsData } from './universal/lists.ts'
import type { FilterGroup } from '@/core/condition.ts'

/**
 * `vi.mock` is lifted above the imports, so the spy has to be made by `vi.hoisted` to exist when
 * the factory runs.
 */
const post = vi.hoisted(() => vi.fn())
vi.mock('@/core/request/service.ts', () => ({ get: vi.fn(), post }))

/**
 * Going through JSON drops members that are undefined, such as an unset `times`. Throws when
 * nothing was posted.
 */
const sent = () => {
  const [path, body, query] = JSON.parse(JSON.stringify(post.mock.lastCall)) as [string, unknown, unknown]
  return { path, body, query }
}
const city = equals('city', '1')
const level = equals('level', '2')
const enabled = { fieldName: 'isDisabled', operator: '<>', value: '1' }

beforeEach(() => post.mockClear())

test('adds the filter to the category without touching it', () => {
  const category: FilterGroup = { type: 'AND', filters: [city], children: [] }
  // A copy, since comparing the category with itself would pass even if it had been changed.
  const before = structuredClone(category)
  req_advUniversalEntityList('Account', 'name', '', [level], '科技', 2, category, 'name', '', 17)
  expect(sent()).toEqual({
    path: '/gw/entity/adv-queryZn',
    body: { times: 17, type: 'AND', filters: [city, level], children: [] },
    query: {
      page_no: 2, keyword: '科技', isDeleted: 0, sortField: 'name', ascending: '', entity: 'Account', fields: 'name',
    },
  })
  expect(category).toEqual(before)
})

// Beside city and level, the owner condition would be a third alternative and let more in. So the
// OR group moves into `children`, while `analysisFilters` stays on the outer group.
test('narrows a category of alternatives', () => {
  const category: FilterGroup = { type: 'OR', filters: [city, level], children: [], analysisFilters: 'x' }
  const extra = equals('owner', 'me')
  req_advUniversalEntityList('Account', 'name', '', [extra], '', 1, category, '', true)
  expect(sent().body).toEqual({
    type: 'AND',
    filters: [extra],
    children: [{ type: 'OR', filters: [city, level], children: [] }],
    analysisFilters: 'x',
  })
})

test('sends a ready filter in place of category and extra conditions', () => {
  const category: FilterGroup = { type: 'AND', filters: [city], children: [] }
  req_advUniversalEntityList('Account', 'name', '', [level], '', 1, category, '', '', undefined, { sql: 1 }, false)
  expect(sent()).toMatchObject({ body: { sql: 1 }, query: { isParseSeniorFilterJson2Sql: false } })
  expect(sent().body).not.toHaveProperty('filters')
})

test('sends a reference filter as it is', () => {
  req_advReferenceList('Account', 'name', { type: 'AND', filters: [city] }, '', 1)
  expect(sent()).toEqual({
    path: '/gw/entity/adv-queryZn',
    body: { type: 'AND', filters: [city] },
    query: { page_no: 1, keyword: '', entity: 'Account', fields: 'name' },
  })
})

// An empty field list puts no condition on "7"; for users the rule about disabled ones still
// remains.
test.each([
  ['Contact', 'a,b', true, { type: 'OR', filters: [equals('a', '7'), equals('b', '7')] }],
  ['Contact', 'a', false, { type: 'AND', filters: [equals('a', '7')] }],
  ['User', 'a', false, { type: 'AND', filters: [equals('a', '7'), enabled] }],
  ['User', '', false, { type: 'AND', filters: [enabled] }],
  // Among alternatives the rule would list every user.
  ['User', 'a,b', true, {
    type: 'AND',
    filters: [enabled],
    children: [{ type: 'OR', filters: [equals('a', '7'), equals('b', '7')], children: [] }],
  }],
])('relates %s by "%s", any match %s', (entity, matchFields, anyMatch, body) => {
  req_advUniversalRelationsData(entity, 'name', matchFields, '7', '', 1, anyMatch)
  expect(sent().body).toEqual(body)
})
