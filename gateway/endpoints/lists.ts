/*
 * Answers what list screens ask: pages of records, look-ups for reference fields, sums, and the
 * layout of filters and columns. Both page queries run through search, which filters and sorts the
 * records visible to the user, and then pageOf cuts the page. Field names from a request are
 * resolved by fieldFinder for that user and entity. The filter screen also has a memory:
 * saveGridSearch writes a user's choice to filterChoices, and gridSearch and getGridSearch read it
 * under the same key.
 */
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { asFigure } from '../engine/figures.ts'
import { countedIn } from '../engine/inventory.ts'
import { cardLayout, fieldsIn, pickerFields } from '../engine/layout.ts'
import type { Entity, Field } from '../engine/model.ts'
import { criteriaTest, filterTest, keywordTest, sortBy } from '../engine/query.ts'
import { shown } from '../engine/records.ts'
import { fieldFinder, openEntity, visibleRecords } from '../engine/rights.ts'
import { filtersOf } from '../engine/rules.ts'
import type { Values } from '../engine/values.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'

/** The fields that users chose for their filter screen, by user and entity. */
const filterChoices = state(() => new Map<string, string>())

export const lists: Endpoints = {
  /** A page of records with the texts that users read. */
  'POST /gw/entity/adv-queryZn': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    // The rows here are all matches, not one page, so totalCount and the totals stay the same from
    // page to page.
    const { fields, rows } = search(user, entity, query, body)
    return {
      data: pageOf(rows, query).map(row => ({
        id: row[entity.id],
        ...Object.fromEntries(fields.map(field => [field.name, shown(user.oid, field, row[field.name])])),
      })),
      totalData: [{ totalCount: rows.length }, ...totals(user, entity, rows)],
      pickList: fields.filter(({ options }) => options).map(({ name, options }) => ({ [name]: options })),
    }
  },

  /** The same with stored values, as a plain list. Whoever wants the id asks for its field. */
  'POST /gw/entity/adv-query': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    const { fields, rows } = search(user, entity, query, body)
    // Missing values become '', so every row has all the requested fields.
    return pageOf(rows, query).map(row => Object.fromEntries(fields.map(({ name }) => [name, row[name] ?? ''])))
  },

  /** The records that a reference field may take: each a list of fields, its id first. */
  'GET /gw/entity/GetEntityLookUpSearch': ({ query, user }) => {
    // The field belongs to the entity being filled in, while the records come from the target;
    // both are needed to check that the one may refer to the other.
    const field = fieldFinder(user, entityNamed(demand(query, 'entity')))(demand(query, 'fieldName'))
    const target = openEntity(user, demand(query, 'to'))
    if (field.to !== target.name) throw new Refusal(`${field.label}不能选择${target.label}`)
    // One condition after another, joined by commas: that is all that look-ups know.
    if (/[()]/.test((query.condition ?? '').replace(/'(?:[^']|'')*'/g, ''))) throw new Refusal(`条件有误：${query.condition}`)
    // From here on names are resolved against the target, since the condition, the shown fields
    // and the field's own limits all speak of its records.
    const find = fieldFinder(user, target)
    const fields = [target.id, ...demand(query, 'showFields').split(',')].map(find)
    // A record must pass all three: the limits set on the field itself, the caller's condition and
    // the typed keyword. The first applies whatever the caller sends.
    const tests = [
      filterTest({ filters: filtersOf(field.only ?? []) }, user.oid, find),
      criteriaTest(query.condition ?? '', user.oid, find),
      keywordTest(target, query.queryValue ?? '', user.oid),
    ]
    // The whole match is kept before slicing because totalLength counts it.
    const rows = visibleRecords(user, target).filter(row => tests.every(test => test(row)))
    const first = Number(query.firstResult || 0)
    return {
      data: rows.slice(first, first + Number(query.maxResults || 20)).map(row => ({
        _fields: fields.map(shownField => ({
          _fieldName: shownField.name,
          _displayLabel: shownField.label,
          _fieldValue: shown(user.oid, shownField, row[shownField.name]),
        })),
      })),
      totalLength: rows.length,
    }
  },

  /** The sum of a field over the records that pass a filter. */
  'POST /gw/entity/EntityAnalysisField': ({ query, body, user }) => {
    const entity = openEntity(user, demand(query, 'entityName'))
    const field = fieldFinder(user, entity)(demand(query, 'fields'))
    const test = filterTest(body, user.oid, fieldFinder(user, entity))
    const rows = visibleRecords(user, entity).filter(test)
    // A count takes all rows that pass the filter, while a sum leaves out those that countedIn
    // rejects. With five rows of which one is rejected, the count is 5 and the sum covers 4.
    const counted = rows.filter(countedIn(user.oid, entity))
    return { [field.name]: demand(query, 'analysisType') === 'count' ? rows.length : sum(counted, field) }
  },

  'GET /gw/apiGrid/gridfilter': ({ query, user }) => {
    // A category may hold '$ME$' as a value; it is replaced by the user's id on the way out, so
    // the client receives a filter it can send back as it is. An entity without categories gives
    // an empty list.
    const { categories = [] } = openEntity(user, demand(query, 'entity'))
    return categories.map(({ name, filters, any, isDefault = false }) => ({
      filterName: name,
      isDefault,
      filter: {
        type: any ? 'OR' : 'AND',
        filters: filters.map(([fieldName, operator, value]) =>
          ({ fieldName, operator, value: value === '$ME$' ? user.userId : value })),
        children: [],
      },
    }))
  },

  'GET /gw/apiGrid/gridSearch': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    // The user's own choice wins, then the entity's filters, and the name field is the last
    // resort, so the screen has a field list to start from.
    const chosen = filterChoices().get(`${user.userId} ${entity.name}`) ?? entity.filters ?? entity.nameField
    return {
      searchData: fieldsIn(user, entity, chosen).map(filterField),
      searchFielName: fieldsIn(user, entity, entity.search).map(({ label }) => label).join(','),
    }
  },

  'GET /gw/apiGrid/gridColumnLayout': ({ query, user }) => cardLayout(user, openEntity(user, demand(query, 'entity'))),

  'GET /gw/apiGrid/gridColumnFields': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    return fieldsIn(user, entity, entity.columns).map(({ name, label, type }) =>
      ({ fieldName: name, fieldLabel: label, type }))
  },

  /** The fields that a user chose for the filter screen, in their order; none before the first choice. */
  'GET /gw/gridSearch/getGridSearch': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    // No fallback here, unlike gridSearch: an empty answer tells the client that nothing was
    // chosen yet.
    const chosen = filterChoices().get(`${user.userId} ${entity.name}`)
    const fields = chosen ? fieldsIn(user, entity, chosen) : []
    return fields.map(({ name, label }) => ({ fieldName: name, fieldLabel: label }))
  },

  /** Keeps that choice: `entity`, and `fields` with the names of the fields joined by ",". */
  'POST /gw/gridSearch/saveGridSearch': ({ body, user }) => {
    const entity = openEntity(user, demand(body, 'entity'))
    // Names arrive joined by commas and are stored joined by spaces, the form in which fieldsIn is
    // given its lists: 'a,b' is kept as 'a b'. Resolving them first means that the stored names
    // come from real fields.
    const fields = demand(body, 'fields').split(',').map(fieldFinder(user, entity))
    filterChoices().set(`${user.userId} ${entity.name}`, fields.map(({ name }) => name).join(' '))
  },
}

/**
 * Returns the requested fields and all matching rows, unpaged. A row must pass both the filter
 * group and the keyword.
 */
function search(user: User, entity: Entity, query: Arguments<string>, body: Arguments<unknown>) {
  const find = fieldFinder(user, entity)
  const fields = (query.fields ?? '').split(',').filter(Boolean).map(find)
  const group = filterTest(body, user.oid, find)
  const keyword = keywordTest(entity, query.keyword ?? '', user.oid)
  const rows = visibleRecords(user, entity).filter(row => group(row) && keyword(row))
  // Without a sortField the creation date decides, if the entity has one; otherwise the rows keep
  // the order they came in. The direction is descending unless ascending is the text 'true'.
  const newestFirst = !query.sortField && entity.fields.has('createdOn')
  const sort = newestFirst ? 'createdOn' : query.sortField
  return { fields, rows: sort ? sortBy(rows, find(sort), query.ascending === 'true', user.oid) : rows }
}

function pageOf(rows: Values[], query: Arguments<string>): Values[] {
  const size = Number(query.page_size || 20)
  // Pages count from 1: page_no '3' with the default size starts at (3 - 1) * 20 = 40. Missing or
  // empty parameters take the defaults, and a page past the end is empty.
  const start = (Number(query.page_no || 1) - 1) * size
  return rows.slice(start, start + size)
}

/**
 * Missing and empty values add 0, so no rows at all give a total of 0 before asFigure turns it
 * into the answer's form.
 */
const sum = (rows: Values[], field: Field) =>
  asFigure(field, rows.reduce((total, row) => total + Number(row[field.name] || 0), 0))

function totals(user: User, entity: Entity, rows: Values[]) {
  // The same test as in EntityAnalysisField, so the totals under a list agree with the sums asked
  // for separately.
  const counted = rows.filter(countedIn(user.oid, entity))
  return entity.totals ? fieldsIn(user, entity, entity.totals).map(field => ({ [field.label]: sum(counted, field) })) : []
}

/** The control types that the filter screen knows. */
const filterTypes: Record<string, string> = {
  date: 'datetime',
  decimal: 'int',
  percent: 'int',
  textarea: 'text',
  location: 'text',
  url: 'text',
  applyUser: 'reference',
}

/**
 * Types missing from filterTypes pass unchanged. The optional keys are spread in only when the
 * field has them, so a plain text field comes without list, options or to. Note that a field's
 * options go out as list, while its choices go out as options.
 */
function filterField(field: Field) {
  const { name, label, options, choices, to, length } = field
  return {
    name,
    label,
    type: filterTypes[field.type] ?? field.type,
    ...options && { list: options },
    ...choices && { options: choices.map(choice => ({ label: choice })) },
    ...to && { to, showRecentRecord: pickerFields(entityNamed(to)) },
    ...length && { length },
  }
}
