import type { RememberedLayout } from '../../src/services/rendererMetadata.ts'
import { demand, type Endpoints, Refusal } from '../call.ts'
import { drawnForms } from '../drawnForms/index.ts'
import { tableOf } from '../engine/records.ts'
import { may } from '../engine/rights.ts'
import { entityNamed } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'

/** The order of forms that users chose, and which of them they hid. */
const remembered = state(() => new Map<string, RememberedLayout[]>())

/** Each user is offered the forms whose records they may add. */
const formsFor = (user: User) => (drawnForms[user.oid] ?? []).filter(({ entity }) => may(user, entityNamed(entity), 'create'))

/** Forms that the company drew for itself, for quick entries. */
export const drawnFormEndpoints: Endpoints = {
  'GET /gw/rememberlayout/GetRememberlayout': ({ user }) => [{
    layoutContext: formsFor(user).map(({ layoutId, layoutName, layoutIcon }) => ({ layoutId, layoutName, layoutIcon })),
  }],

  'POST /gw/userrememberlayout/getUserRememberlayout': ({ user }) => {
    const rememberContext = remembered().get(user.userId)
    return rememberContext ? [{ rememberContext }] : []
  },

  'POST /gw/userrememberlayout/saveUserRememberlayout': ({ body, user }) => {
    const choice = body.rememberContext as RememberedLayout[] | undefined
    if (!Array.isArray(choice)) throw new Refusal('缺少参数 rememberContext')
    remembered().set(user.userId, choice)
  },

  /** Who fills a form in, for the formulas of it. */
  'GET /gw/user/getUserAndBusinessUnit': ({ user }) => {
    const { businessUnitId = '', userName, jobTitle, mobilePhone } = user.profile
    const { name } = tableOf(user.oid, entityNamed('BusinessUnit')).get(businessUnitId) ?? {}
    return { user: { userId: user.userId, userName, jobTitle, mobilePhone }, businessUnitId, name }
  },

  'GET /gw/entity/GetEntityLayoutById': ({ query, user }) => {
    const layoutId = demand(query, 'layoutId')
    const form = formsFor(user).find(each => each.layoutId === layoutId)
    if (!form) throw new Refusal(`没有布局 ${layoutId}`)
    return { layoutId, layoutName: form.layoutName, content: JSON.stringify({ datajson: [form.draw()] }) }
  },
}
