import type { FeedMenu } from '../../src/services/event/lookups.ts'
import type { Endpoints } from '../call.ts'
import { applicationKinds, followUpKinds } from '../entities/followUps.ts'

const menus = (kinds: object, menuName: string) => Object.entries(kinds).map(([menuURL, menuLabel]): FeedMenu =>
  ({ menuLabel, menuURL, menuName: `${menuName}${menuURL}`, shareType: menuURL }))

/** The kinds of follow-ups and applications that users can write. */
export const feed: Endpoints = {
  'GET /gw/event/GetEventNavMenu': () => menus(followUpKinds, 'Activity'),
  'GET /gw/approval/GetApprovalTypeMenus': () => menus(applicationKinds, 'Approval'),
}
