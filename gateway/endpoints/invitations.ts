/*
 * Lets holders of a form token run two of the list queries without an account. forGuests wraps the
 * ordinary endpoint: it finds the record of the token, compares the request with the single filter
 * allowed for it, and then asks in the name of the token's user.
 */
import { type Call, demand, type Endpoint, type Endpoints, Refusal } from '../call.ts'
import { visibleRecord } from '../engine/rights.ts'
import { entityNamed } from '../entities/index.ts'
import { lists } from './lists.ts'
import { demandFormToken } from './outside.ts'

/** What guests may read without an account: the invitation that their token was made for, and its owner's phone. */
export const invitations: Endpoints<Call> = {
  'POST /gw/system/GetSystemInfo': call => {
    demandFormToken(call)
    return { appId: 'img', conferenceCenterVersion: 'V1' }
  },
  'POST /gw/entity/adv-queryZn': forGuests(lists['POST /gw/entity/adv-queryZn']!),
  'POST /gw/entity/adv-query': forGuests(lists['POST /gw/entity/adv-query']!),
}

function forGuests(ask: Endpoint): Endpoint<Call> {
  return call => {
    const { user, recordId } = demandFormToken(call)
    const { owningUser } = visibleRecord(user, entityNamed('e__yyjl'), recordId)
    const entity = demand(call.query, 'entity')
    const isPhone = entity === 'User' && call.query.fields === 'mobilePhone'
    const allowed = { fieldName: entityNamed(entity).id, operator: '=', value: isPhone ? owningUser : recordId }
    const [asked, ...others] = call.body.filters as object[]
    // The comparison is on JSON text, so the filter must have exactly these keys in this order:
    // fieldName, operator, value.
    const isAllowed = (isPhone || entity === 'e__yyjl') && !others.length && JSON.stringify(asked) === JSON.stringify(allowed)
    if (!isAllowed) throw new Refusal('您没有权限查看')
    // The body is built anew, so nothing else that the guest sent in it reaches the query.
    return ask({ ...call, body: { type: 'AND', filters: [allowed] }, user, token: '' })
  }
}
