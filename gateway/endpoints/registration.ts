/*
 * Registers an organisation in two calls: the first remembers a code for a phone number, the
 * second checks that code and then adds the organisation and its manager. Both lists are changed
 * only after the checks have passed.
 */
import { type Call, demand, type Endpoints, Refusal } from '../call.ts'
import { idOf, newUser, organisations, users } from '../organisation/people.ts'
import { checkCode, newPassword, rememberCode } from './signIn.ts'

/** A company registers itself together with its first user. */
export const registration: Endpoints<Call> = {
  'POST /login/registerInMobilePhone': ({ body }) => {
    const phone = demand(body, 'emailMobilePhone')
    if (!/^1\d{10}$/.test(phone)) throw new Refusal('手机号码格式不正确')
    rememberCode(phone)
  },

  'POST /login/updateNewUserProfileInMobilePhone': ({ body }) => {
    const phone = demand(body, 'mobilePhone')
    const name = demand(body, 'organizationName')
    checkCode(phone, demand(body, 'securityCode'))
    if (organisations().some(organisation => organisation.name === name)) throw new Refusal('该企业名称已被注册')
    // The new oid is one above the last in the list, so '1002' is followed by '1003'. This needs
    // the list to stay in ascending order.
    const oid = String(Number(organisations().at(-1)!.oid) + 1)
    const user = newUser(oid, idOf('027', oid, 0), 'manager', {
      userName: demand(body, 'userName'),
      loginName: phone,
      mobilePhone: phone,
      businessUnitId: idOf('030', oid, 0),
      jobTitle: '管理员',
      isDisabled: '0',
    })
    user.password = newPassword(demand(body, 'LoginPassword'))
    user.secondPassword = ''
    organisations().push({ oid, name })
    users().push(user)
  },
}
