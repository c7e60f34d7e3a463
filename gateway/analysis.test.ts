/*
 * Checks the figures of the gateway's analyses against the records behind them. For a chart, one
 * point is picked, the conditions behind it are fetched, and a list opened with them has to hold
 * as many records as the point counted. The other tests add up one figure course by course and
 * read a month's figures after an order was added to it. The sample data is reset once for the
 * whole run, so that order stays in the data from then on.
 */
import { beforeAll, expect, test } from 'vitest'
import type { AnalysisReply, NumberAnalysis } from '../src/services/home/workbench.ts'
import { analyses } from './organisation/analyses.ts'
import { call, signIn } from './testing.ts'

let token: string
beforeAll(async () => {
  await call('POST /sample/reset')
  token = await signIn()
})

interface Page { totalData: Record<string, string | number>[] }

/** How many records a list shows that was opened with a figure's filter. */
async function count(entity: string, filter: string, analysisFilters?: string) {
  const body = { type: 'AND', filters: [], children: [JSON.parse(filter)], analysisFilters }
  const { data } = await call<Page>('POST /gw/entity/adv-queryZn', { token, query: { entity, fields: '' }, body })
  return data.totalData[0]!.totalCount
}

/**
 * Values are compared with a number of records below, so analyses with `sums` cannot take part.
 * The list is made while tests are collected, before `beforeAll` has run, which is why it reads
 * the imported map and not the gateway.
 */
const charts = [...analyses.values()].filter(({ type, sums, entity }) => !sums && !['NUMBER', 'GAUGE'].includes(type) && entity !== 'e__yyjl')

// An analysis by `orderDate` gives five cases, one for each period; another gives a single case
// with an empty period, and its dimension then stays '' as well.
test.each(charts.flatMap(({ id, by }) => by === 'orderDate' ? ['day', 'week', 'month', 'quarter', 'year'].map(period => [id, period]) : [[id, '']]))(
  'each point of %s leads to as many records as it counts (%s)', async (analysisId, period) => {
    const query = { analysisId: analysisId!, dimension: period && `orderDate$$${period}` }
    const { data } = await call<AnalysisReply>('GET /gw/analysis/GetAnalysisExecute', { token, query })
    // Several items may bear the name of the last point, so their values are added: 3 and 4 under
    // one name have to lead to 7 records.
    const name = data.result!.at(-1)!.name
    const counted = data.result!.filter(item => item.name === name).reduce((sum, { value }) => sum + Number(value), 0)
    const condition = await call<string>('GET /gw/analysis/getAnalysisFilters', { token, query: { analysisId: analysisId!, name } })
    // Without this, a point of 0 that leads to an empty list would pass.
    expect(counted).toBeGreaterThan(0)
    expect(await count(data.sourceEntity!, data.filter!, condition.data)).toBe(counted)
  })

test('a figure about one course counts its invitations only', async () => {
  const ask = async (query: object) =>
    Number((await call<NumberAnalysis>('GET /gw/analysis/GetNumberAnalysisExecute', { token, query: { analysisId: 'invited', ...query } })).data.result)
  const { data } = await call<{ listModuleRecord: { moduleRecordId: string }[] }>(
    'GET /gw/homeDataBoard/getHomeDataBoardById', { token, query: { homeDataBoardId: 'courses' } })
  const each = await Promise.all(data.listModuleRecord.map(({ moduleRecordId }) => ask({ systemParam: JSON.stringify({ e__xm: moduleRecordId }) })))
  // `Boolean` turns down 0 and NaN alike, so each course must have a figure of its own.
  expect(each.every(Boolean)).toBe(true)
  // If the gateway ignored `systemParam`, each course would answer with the total, and two courses
  // would already add up to double. An empty list of courses fails too, as `reduce` has no initial
  // value here.
  expect(each.reduce((sum, value) => sum + value)).toBe(await ask({}))
})

test('a month with an order that nobody has paid for yet has all its figures', async () => {
  const entityData = { accountId: '001-100100001', orderDate: '2020-01-05' }
  const detailData = [{ productId: '004-100100001', c__shuliang: '2', c__danjia: '12.50' }]
  await call('POST /gw/entity/addWithDetail', { token, query: { entityName: 'SalesOrder' }, body: { entityData, detailData } })
  const { data } = await call<{ data: object[] }>('POST /gw/entity/adv-queryZn', {
    token,
    query: { entity: 'e__xsyb', fields: 'c__xiaoshoue,c__huikuane' },
    body: { type: 'AND', filters: [{ fieldName: 'c__yuefen', operator: '=', value: '2020-01' }] },
  })
  // 2 × 12.50 makes 25.00, and the money received must read 0.00, not be absent. The array also
  // demands exactly one row for the month.
  expect(data.data).toMatchObject([{ c__xiaoshoue: '25.00', c__huikuane: '0.00' }])
})
