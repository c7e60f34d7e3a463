import { defineStore } from 'pinia'
import { useSecurityCode } from './code.ts'
import { finishSignIn } from './finishSignIn.ts'
import { useForm } from './form.ts'
import { useMessengerSignIn } from './messenger.ts'
import { useOrganizations } from './organizations.ts'
import {
  cacheMoneyFields, COLLECTION_TYPE, HK_TYPE, MONEY_FIELD_LIST, PAYMENT_METHOD, SKLX_METHOD,
} from './picklists.ts'
import { BINDING_CID, CANCEL_CID } from './push.ts'
import { requestByCode, requestByPassword } from './requests.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/signInMessages.ts'
import { navigateTo, notice, rememberPage, whileLoading } from '@/platform/index.ts'
import { isWordless } from '@/services/refusals.ts'

/** A company that the caller names, outside the sign-in form. Without a password the present session vouches for the user. */
export interface NamedSignIn {
  organizationId: string
  password?: string
}

/** The sign-in form and everything that leads from it into the client. */
export const useLogin = defineStore('login', () => {
  const form = useForm()
  const organizations = useOrganizations(form)
  const code = useSecurityCode(form)
  const messenger = useMessengerSignIn()
  const { mode, username, password, codenum, organization_id, memory } = form

  /** Signs in with the form, or to a company that the caller names. */
  async function userLogin(named?: NamedSignIn): Promise<true | null> {
    if (!username.value) return refuse('手机号/邮箱不能为空')
    const mistake = named ? undefined : form.checkKeyIn(mode.value)
    if (mistake) return tell(mistake)
    return whileLoading(translate('login.prompt.logging'), () => named ? signInTo(named) : signInWithForm())
  }

  async function signInWithForm(): Promise<true | null> {
    const lookup = await organizations.findOrganization()
    if (!form.organizationKnown.value) return refuse(lookup.msg || '没有获取到用户系统')
    return mode.value === 'code' ? signInByCode(organization_id.value) : signInByPassword(organization_id.value)
  }

  async function signInByPassword(organization: string): Promise<true | null> {
    const entered = { username: username.value, userpass: password.value, memory: memory.value, organization_id: organization }
    const reply = await requestByPassword(entered.username, organization, entered.userpass, messenger.enterpriseInfo.value)
    if (!reply.success) return refuse(reply.msg)
    finishSignIn(reply.data, { mode: 'password', remember: entered, openHome: true })
    return true
  }

  async function signInByCode(organization: string): Promise<true | null> {
    const phone = username.value
    const reply = await requestByCode(phone, codenum.value, organization, messenger.enterpriseInfo.value)
    if (!reply.success) return refuse(isWordless(reply.msg) ? '验证码验证失败' : reply.msg)
    finishSignIn({ ...reply.data, loginName: phone }, { mode: 'message', openHome: true })
    return true
  }

  async function signInTo({ organizationId, password: typed }: NamedSignIn): Promise<true | null> {
    const isStillHere = rememberPage()
    const secret = typed?.trim()
    const reply = await requestByPassword(username.value, organizationId, secret, messenger.enterpriseInfo.value)
    // Who went back meanwhile wants to stay in the present company.
    if (!isStillHere()) return null
    if (!reply.success) return tell(reply.msg || '密码输入错误')
    organization_id.value = organizationId
    if (secret !== undefined) password.value = secret
    const remember = secret === undefined ? undefined
      : { username: username.value, userpass: secret, memory: memory.value, organization_id: organizationId }
    finishSignIn(reply.data, { mode: remember ? 'password' : 'message', remember, openHome: true })
    return true
  }

  function refuse(message: string): null {
    void notice(message)
    return null
  }

  function retrievePassword() {
    form.DATA_SELECT({ name: '', pass: '', organization_id: '' })
    navigateTo({ path: '/views/login/retrieve' })
  }

  /** The sign-in page closes: the next one starts with the password form. */
  function PROTOCAL() {
    form.SWITCH_OPTIONS(0)
    codenum.value = ''
    code.stopCountdown()
  }

  return {
    ...form, ...organizations, ...code, ...messenger,
    cacheMoneyFields, COLLECTION_TYPE, HK_TYPE, MONEY_FIELD_LIST, PAYMENT_METHOD, SKLX_METHOD, BINDING_CID, CANCEL_CID,
    userLogin, retrievePassword, PROTOCAL,
  }
})
