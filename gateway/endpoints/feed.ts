import type { FeedMenu } from '../../src/services/event/lookups.ts'
import type { Endpoints } from '../call.ts'
import { applicationKinds, followUpKinds, tags } from '../entities/followUps.ts'

const menus = (kinds: object, menuName: string) => Object.entries(kinds).map(([menuURL, menuLabel]): FeedMenu =>
  ({ menuLabel, menuURL, menuName: `${menuName}${menuURL}`, shareType: menuURL }))

const quickWords = ['已与客户确认', '客户要求尽快回复', '请同事协助跟进', '按约定时间完成']

/** The kinds of follow-ups and applications that users can write, and what helps them write. */
export const feed: Endpoints = {
  'GET /gw/event/GetEventNavMenu': () => menus(followUpKinds, 'Activity'),
  'GET /gw/approval/GetApprovalTypeMenus': () => menus(applicationKinds, 'Approval'),
  'GET /gw/event/GetEventTagList': () => tags.map(tagName => ({ tagName })),
  'GET /gw/event/GetQuickword': () => quickWords.map((content, index) => ({ quickWordId: String(index + 1), content })),
}
