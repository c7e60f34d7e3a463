/*
 * Holds the boards of the sample companies and the arrangements that fill their pages.
 * firstConfiguration builds cards for the phone, companyConfiguration the modules of the desktop's
 * designer; both take the names from analyses and return JSON text with the same two outer keys.
 * Within module_list_data a board's cards stand under the id of that board, so an id changed in
 * boards has to change there too.
 */
import { analyses } from './analyses.ts'
import { organisationOf, type User } from './people.ts'

/**
 * The ids in analyses have to be keys of the map of that name, as entry and others look them up
 * there.
 */
interface Board {
  id: string
  oid: string
  name: string
  /** The entity whose records the board can be about; without it the board is about the whole company. */
  entity?: string
  /** What users may add to it. */
  analyses?: string[]
}

export const boards: Board[] = [
  { id: 'sales', oid: '1001', name: '销售看板' },
  {
    id: 'courses', oid: '1001', name: '课程邀约', entity: 'e__xm',
    analyses: ['invited', 'invitedGuests', 'invitationKinds', 'invitationsByUser'],
  },
  { id: 'shop', oid: '1002', name: '门店经营' },
]

/**
 * An id that analyses does not have throws here, at the time a configuration is built.
 */
const entry = (id: string) => ({ portalId: id, portalName: analyses.get(id)!.name })

// Cards as the phone arranges them.

const card = (type: string, name: string) => ({ type, name, img: '/static/common-img/home_config/sys.png', show: true, actions: [] })
const apps = card('apply', '应用列表')
const messages = card('msg', '消息列表')
const income = card('money', '收支详情')
/**
 * One card shows several figures and is named after all of them: numbers('invited',
 * 'invitedGuests') is called 邀约人数,贵宾人数.
 */
const numbers = (...ids: string[]) => {
  const list = ids.map(entry)
  return { ...card('number', list.map(({ portalName }) => portalName).join(',')), list }
}
/**
 * Here list is a single entry, not an array as in numbers. open_rank is set for the two analyses
 * of type ORDER.
 */
const chart = (id: string, class_type: string, open_rank = false) =>
  ({ ...card('chart', entry(id).portalName), list: entry(id), class_type, open_rank })

/** What users start with who have arranged nothing themselves; the company's first user has. */
export function firstConfiguration({ userId }: User): string {
  // Everyone else gets index alone, without cards for any board.
  const isFirst = userId === '027-100100001'
  return JSON.stringify({
    app_list_data: [],
    module_list_data: !isFirst ? { index: [apps, messages, income] } : {
      index: [
        numbers('monthOrders', 'monthPaid', 'newCustomers', 'ordersInWork'),
        apps,
        chart('ordersByMonth', 'column'),
        chart('customerLevels', 'ring'),
        chart('ordersBySeller', 'column', true),
        messages,
        income,
      ],
      sales: [
        chart('newCustomersByMonth', 'line'),
        chart('ordersByState', 'column'),
        chart('ordersByUnit', 'mix'),
        chart('customerStages', 'funnel'),
        chart('ordersByTerms', 'bar'),
        chart('ordersPaid', 'gauge'),
        chart('followUpKinds', 'ring'),
      ],
      courses: [numbers('invited', 'invitedGuests'), chart('invitationKinds', 'ring'), chart('invitationsByUser', 'column', true)],
    },
  })
}

/** What the desktop's designer made for a whole company, in the designer's own words. */
export function companyConfiguration(user: User): string | undefined {
  // Other companies have no such configuration and get undefined.
  if (organisationOf(user).oid !== '1002') return
  // The name goes in twice, as menuLabel and as name; only the settings entry has another operate
  // than remove.
  const app = (menuName: string, name: string, img: string, operate = 'remove') => ({ menuName, menuLabel: name, name, img, operate })
  return JSON.stringify({
    app_list_data: [
      app('Account', '客户', 'iconAccount'), app('SalesOrder', '销售订单', 'iconSalesOrder'), app('Product', '产品', 'iconProduct'),
      app('editConfig', '设置', 'icongongnengshezhi', 'edit'),
    ],
    module_list_data: {
      shop: [
        { cid: 'incomeDetails', name: '收支详情' },
        { cid: 'dataPlate', name: '经营数据', dataPlate: ['monthOrders', 'monthPaid', 'newCustomers'].map(id => ({ id, name: analyses.get(id)!.name })) },
        { cid: 'applicationList', name: '应用列表' },
        { type: 'CHART', chartType: 'BAR', name: '每月订单金额（柱状图）', analysisId: 'ordersByMonth' },
        { type: 'CHART', chartType: 'PIE', name: '回款方式占比（饼图）', analysisId: 'paymentMethods' },
        { cid: 'messageList', name: '消息列表' },
      ],
    },
  })
}
