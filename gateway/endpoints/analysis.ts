/*
 * Serves the catalogue of analyses, runs them as numbers or charts, and lists those that can be
 * put on a board. An id from the query is looked up by analysisNamed, and questionOf turns the
 * remaining text parameters into a typed question for the engine.
 */
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { conditionOf, type Question, runChart, runNumber } from '../engine/analysis.ts'
import { analyses, catalogs } from '../organisation/analyses.ts'
import { boards } from '../organisation/boards.ts'

function analysisNamed(query: Arguments<string>) {
  const found = analyses.get(demand(query, 'analysisId'))
  if (!found) throw new Refusal('分析不存在')
  return found
}

/**
 * Missing or empty text gives undefined; text that is not JSON throws.
 */
const read = <T>(text: string | undefined): T | undefined => text ? JSON.parse(text) as T : undefined

/**
 * The period is what follows '$$' in the dimension: 'orderDate$$month' gives 'month', and without
 * '$$' it is undefined.
 */
const questionOf = ({ dimension, measureArray, filterJSON, systemParam }: Arguments<string>): Question => ({
  measure: measureArray || undefined,
  period: dimension?.split('$$')[1],
  filter: read(filterJSON),
  about: read(systemParam),
})

/** What users can add to a board: the figures or the charts that were made for it. */
const componentsOf = (type: string, ids: Iterable<string>) => [...ids]
  .map(id => analyses.get(id)!)
  .filter(analysis => (analysis.type === 'NUMBER') === (type === 'NUMBER'))
  .map(({ id, name, type: chartType }) => ({ portalId: id, portalName: name, chartType }))

/**
 * Worked out once when the module loads, leaving out analyses of e__yyjl.
 */
const general = [...analyses.values()].filter(({ entity }) => entity !== 'e__yyjl').map(({ id }) => id)

export const analysis: Endpoints = {
  'GET /gw/analysis/GetAnalysisCatalog': () => catalogs.map(({ name }, index) => ({ id: String(index), name })),

  'GET /gw/analysis/GetAnalysisByCatalogId': ({ query }) =>
    (catalogs[Number(demand(query, 'id'))]?.analyses ?? []).map(id => ({ id, name: analyses.get(id)!.name })),

  'GET /gw/analysis/GetNumberAnalysisExecute': ({ query, user }) => runNumber(user, analysisNamed(query), questionOf(query)),

  'GET /gw/analysis/GetAnalysisExecute': ({ query, user }) => runChart(user, analysisNamed(query), questionOf(query)),

  'GET /gw/analysis/getAnalysisFilters': ({ query, user }) => conditionOf(user, analysisNamed(query), demand(query, 'name')),

  'GET /gw/analysis/GetComponentsByTypes': ({ query }) => componentsOf(demand(query, 'type'), general),

  'GET /gw/analysis/GetComponentsByTypeAndPortal': ({ query }) => {
    const theme = demand(query, 'pagePortalThemeId')
    // An unknown theme, or a board without a list of analyses, gets the general ones.
    return componentsOf(demand(query, 'type'), boards.find(({ id }) => id === theme)?.analyses ?? general)
  },
}
