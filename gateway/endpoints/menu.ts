/*
 * Builds the app's menu for a user. groupsOf picks one of two fixed sets of groups by the user's
 * organisation, and offered then drops the entries whose entity the user may not see. Both
 * endpoints follow this path: one answers with the groups and their entries, the other with a
 * short flat list taken from the head of the groups.
 */
import type { Endpoints } from '../call.ts'
import { rightsOn } from '../engine/rights.ts'
import { entities } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

interface MenuEntry {
  menuName: string
  menuLabel: string
  menuUrl: string
  menuIcon: string
  /**
   * Set for groups only; entry itself leaves it out.
   */
  children?: MenuEntry[]
}

/**
 * The address follows from the name unless given: 'Account' leads to '/Account'. The name is also
 * the key by which offered looks up the entity, so it must match the entity's name for rights to
 * apply.
 */
const entry = (menuName: string, menuLabel: string, menuIcon: string, menuUrl = `/${menuName}`): MenuEntry =>
  ({ menuName, menuLabel, menuIcon, menuUrl })

type Groups = [label: string, entries: MenuEntry[]][]

/**
 * Order matters beyond display: the first three entries of each group become the common functions.
 */
const groups: Groups = [
  ['客户管理', [
    entry('Account', '客户', 'Account'),
    entry('Contact', '联系人', 'Contact'),
    entry('e__bfjl', '拜访记录', 'baifang'),
    entry('Activity', '跟进', 'Activity'),
    entry('AccountPool', '客户公海', 'AccountPool'),
  ]],
  ['销售管理', [
    entry('SalesOrder', '销售订单', 'SalesOrder'),
    entry('Product', '产品', 'Product'),
    entry('ReturnMoneyRecord', '回款记录', 'ReturnMoneyRecord'),
    entry('e__ht', '合同', 'hetong'),
    entry('e__ckjl', '出库单', 'e__ckjl'),
    entry('e__khdzd', '客户对账单', 'A033'),
    entry('e__xsyb', '销售月报', 'A085'),
  ]],
  ['采购与财务', [
    entry('e__gys', '供应商', 'e__gys'),
    entry('e__gysdzd', '供应商对账单', 'A029'),
    entry('e__fkjl', '付款记录', 'A026'),
    entry('e__xzda', '薪资档案', 'E53E'),
  ]],
  ['会议邀约', [
    entry('e__xm', '项目课程', 'huodong'),
    entry('e__yyjl', '邀约记录', 'renyuan'),
    entry('e__yyly', '邀约文案', 'zhuanfa'),
    entry('e__bm', '报名', 'A080'),
    entry('conference', '会务中心', 'A089'),
  ]],
  ['协同办公', [
    entry('TODO', '待办', 'daiban'),
    entry('Approval', '审批', 'Approval'),
    entry('Task', '任务', 'renwu'),
    entry('Fresh', '动态', 'Fresh'),
    entry('Attendance', '考勤', 'Attendance'),
    entry('Document', '文件', 'wenjianjia'),
    entry('e__sbtz', '设备台账', 'A047'),
  ]],
]

const groupsOfTeaShop: Groups = [
  ['销售管理', [
    entry('SalesOrder', '销售订单', 'SalesOrder'),
    entry('Account', '客户', 'Account'),
    entry('Contact', '联系人', 'Contact'),
    entry('ReturnMoneyRecord', '回款记录', 'ReturnMoneyRecord'),
  ]],
  ['仓库管理', [
    entry('e__ckjl', '出库单', 'e__ckjl'),
    entry('e__rkjl', '入库单', 'A052'),
    entry('e__kctb', '调拨单', 'A051'),
    entry('e__zzd', '组装单', 'A041'),
    entry('e__kc', '库存', 'e__kcpd'),
    entry('Product', '产品', 'Product'),
    entry('e__wlqd', '物料清单', 'A015'),
  ]],
  ['采购与对账', [
    entry('e__cgdd', '采购订单', 'e__cgdd'),
    entry('e__gys', '供应商', 'e__gys'),
    entry('e__gysdzd', '供应商对账单', 'A029'),
    entry('e__khdzd', '客户对账单', 'A033'),
    entry('e__fkjl', '付款记录', 'A026'),
  ]],
  ['协同办公', [
    entry('Approval', '审批', 'Approval'),
    entry('Fresh', '动态', 'Fresh'),
    entry('Attendance', '考勤', 'Attendance'),
    entry('Document', '文件', 'wenjianjia'),
  ]],
]

/**
 * The id is compared as text, and every organisation other than '1002' gets the general set.
 */
const groupsOf = ({ oid }: User) => oid === '1002' ? groupsOfTeaShop : groups

/** Entries of entities that are hidden from the user are left out. */
const offered = (user: User, entries: MenuEntry[]) => entries.filter(({ menuName }) => {
  // A name that belongs to no entity has no rights to ask about, so its entry stays.
  const entity = entities().get(menuName)
  return !entity || rightsOn(user, entity).sees !== 'nothing'
})

/**
 * Group names come from positions, 'group1' onwards, and a group stays in the menu even when all
 * its entries are dropped. For the common functions the cut to three comes before the rights
 * check, so a hidden entry is not replaced by the fourth: the five general groups give at most 15
 * entries, the four of the other set at most 12.
 */
export const menu: Endpoints = {
  'GET /gw/user/GetMenuV2': ({ user }) => groupsOf(user).map(([label, entries], index) =>
    ({ ...entry(`group${index + 1}`, label, ''), children: offered(user, entries) })),

  'GET /gw/user/getUserCommonFunction': ({ user }) =>
    ({ commonFunctions: offered(user, groupsOf(user).flatMap(([, entries]) => entries.slice(0, 3))) }),
}
