import { demand, type Endpoints, Refusal } from '../call.ts'
import { shown } from '../engine/records.ts'
import { openEntity, visibleRecords } from '../engine/rights.ts'

interface Analysis {
  name: string
  type: 'BAR' | 'PIE' | 'FUNNEL' | 'ORDER'
  entity: string
  /** The field whose values make the groups; dates are grouped by month. */
  by: string
  /** The field that is summed up; without it, records are counted. */
  sum?: string
}

const catalogs: { name: string; analyses: Analysis[] }[] = [
  {
    name: '客户分析',
    analyses: [
      { name: '客户级别分布', type: 'PIE', entity: 'Account', by: 'c__kehujibie' },
      { name: '客户跟进阶段', type: 'FUNNEL', entity: 'Account', by: 'c__genjinjieduan' },
      { name: '客户行业分布', type: 'BAR', entity: 'Account', by: 'c__suoshuhangye' },
    ],
  },
  {
    name: '销售分析',
    analyses: [
      { name: '每月订单金额', type: 'BAR', entity: 'SalesOrder', by: 'orderDate', sum: 'total' },
      { name: '员工业绩排名', type: 'ORDER', entity: 'SalesOrder', by: 'owningUser', sum: 'total' },
      { name: '回款方式占比', type: 'PIE', entity: 'ReturnMoneyRecord', by: 'paymentMethod', sum: 'actualAmount' },
    ],
  },
]

export const analysis: Endpoints = {
  'GET /gw/analysis/GetAnalysisCatalog': () => catalogs.map(({ name }, index) => ({ id: String(index), name })),

  'GET /gw/analysis/GetAnalysisByCatalogId': ({ query }) => {
    const id = demand(query, 'id')
    return (catalogs[Number(id)]?.analyses ?? []).map(({ name }, index) => ({ id: `${id}-${index}`, name }))
  },

  'GET /gw/analysis/GetAnalysisExecute': ({ query, user }) => {
    const [catalog, index] = demand(query, 'analysisId').split('-').map(Number)
    const found = catalogs[catalog!]?.analyses[index!]
    if (!found) throw new Refusal('分析不存在')
    const entity = openEntity(user, found.entity)
    const field = entity.fields.get(found.by)!
    const groups = new Map<string, number>()
    for (const row of visibleRecords(user, entity)) {
      const key = field.type === 'date' ? row[field.name]!.slice(0, 7) : row[field.name]!
      groups.set(key, (groups.get(key) ?? 0) + (found.sum ? Number(row[found.sum]) : 1))
    }
    const byKey = [...groups].toSorted((a, b) => a[0].localeCompare(b[0], 'en', { numeric: true })).slice(-12)
    const rows = found.type === 'ORDER' ? [...groups].toSorted((a, b) => b[1] - a[1]).slice(0, 12) : byKey
    return {
      type: found.type,
      sName: found.name,
      result: rows.map(([key, value]) => ({ name: shown(user.oid, field, key), value: Math.round(value * 100) / 100 })),
    }
  },
}
