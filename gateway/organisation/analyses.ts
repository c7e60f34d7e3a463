import type { Category } from '../engine/model.ts'

/** A question to the records of an entity, as the company's designers ask it. */
export interface Analysis {
  id: string
  name: string
  type: 'NUMBER' | 'BAR' | 'BAR2' | 'CLUSTER_BAR' | 'LINE' | 'LINE_MIX_BAR' | 'PIE' | 'FUNNEL' | 'GAUGE' | 'ORDER'
  entity: string
  /** The field whose values make the groups: dates by month, unless another period is asked for. Without it there is one group. */
  by?: string
  /** The field whose values make the series. */
  series?: string
  /** The fields that can be summed up; without any, records are counted. */
  sums?: string[]
  /** The field whose sum is a hundred percent. */
  of?: string
  /** How many groups there are at most: the last ones of a date, the largest ones of a ranking. */
  most?: number
  filters?: Category['filters']
}

const total = ['total']
const ofThisCourse: Category['filters'] = [['c__xiangmu', 'ANALYSIS_CURRENT_RECORD', '']]
const invitations = { entity: 'e__yyjl', filters: ofThisCourse }
const inNoPool: Category['filters'] = [['owningHighSea', '=', '$NULL$']]
const customers = { entity: 'Account', filters: inNoPool }

const list: Analysis[] = [
  { id: 'monthOrders', name: '本月订单金额', type: 'NUMBER', entity: 'SalesOrder', sums: total, filters: [['orderDate', '=', '$THIS_MONTH$']] },
  { id: 'monthPaid', name: '本月回款', type: 'NUMBER', entity: 'ReturnMoneyRecord', sums: ['actualAmount'], filters: [['receivedDate', '=', '$THIS_MONTH$']] },
  { id: 'newCustomers', name: '本月新增客户', type: 'NUMBER', entity: 'Account', filters: [...inNoPool, ['createdOn', '=', '$THIS_MONTH$']] },
  { id: 'ordersInWork', name: '生产中订单', type: 'NUMBER', entity: 'SalesOrder', filters: [['c__dingdanzhuangtai', '=', '2']] },

  { ...customers, id: 'customerLevels', name: '客户级别分布', type: 'PIE', by: 'c__kehujibie' },
  { ...customers, id: 'customerStages', name: '客户跟进阶段', type: 'FUNNEL', by: 'c__genjinjieduan' },
  { ...customers, id: 'customerTrades', name: '客户行业分布', type: 'BAR', by: 'c__suoshuhangye' },
  { ...customers, id: 'newCustomersByMonth', name: '新增客户走势', type: 'LINE', by: 'createdOn', most: 5 },

  { id: 'ordersOfYear', name: '每月订单金额', type: 'BAR', entity: 'SalesOrder', by: 'orderDate', sums: total, most: 12 },
  { id: 'ordersByMonth', name: '订单走势', type: 'BAR', entity: 'SalesOrder', by: 'orderDate', sums: ['total', 'c__yihuikuan'], most: 5 },
  { id: 'ordersBySeller', name: '员工业绩排名', type: 'ORDER', entity: 'SalesOrder', by: 'owningUser', sums: total, most: 12 },
  { id: 'ordersByState', name: '每月订单状态', type: 'CLUSTER_BAR', entity: 'SalesOrder', by: 'orderDate', series: 'c__dingdanzhuangtai', most: 5 },
  { id: 'ordersByUnit', name: '部门订单对比', type: 'LINE_MIX_BAR', entity: 'SalesOrder', by: 'orderDate', series: 'owningBusinessUnit', sums: total, most: 5 },
  { id: 'ordersByTerms', name: '结算方式', type: 'BAR2', entity: 'SalesOrder', by: 'c__jiesuanfangshi' },
  { id: 'ordersPaid', name: '订单回款率', type: 'GAUGE', entity: 'SalesOrder', sums: ['c__yihuikuan'], of: 'total' },
  { id: 'paymentMethods', name: '回款方式占比', type: 'PIE', entity: 'ReturnMoneyRecord', by: 'paymentMethod', sums: ['actualAmount'] },

  { id: 'followUpKinds', name: '本月跟进方式', type: 'PIE', entity: 'Activity', by: 'systemTypeCode', filters: [['createdOn', '=', '$THIS_MONTH$']] },

  { ...invitations, id: 'invited', name: '邀约人数', type: 'NUMBER' },
  { ...invitations, id: 'invitedGuests', name: '贵宾人数', type: 'NUMBER', filters: [...ofThisCourse, ['c__leixing', '=', '1']] },
  { ...invitations, id: 'invitationKinds', name: '邀约类型', type: 'PIE', by: 'c__leixing' },
  { ...invitations, id: 'invitationsByUser', name: '邀约排名', type: 'ORDER', by: 'owningUser', most: 12 },
]

export const analyses = new Map(list.map(analysis => [analysis.id, analysis]))

/** The analyses of the statistics page, by theme. */
export const catalogs = [
  { name: '客户分析', analyses: ['customerLevels', 'customerStages', 'customerTrades'] },
  { name: '销售分析', analyses: ['ordersOfYear', 'ordersBySeller', 'paymentMethods'] },
]
