import { defineStore, storeToRefs } from 'pinia'
import { ref } from 'vue'
import { forgetOldPassword } from './accounts.ts'
import { useLogin } from './index.ts'
import { requestByPassword } from './requests.ts'
import { appConfig } from '@/core/appConfig.ts'
import { isUnanswered, type ResponseData } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/signInMessages.ts'
import { redirectTo, reLaunch, rememberPage, toast } from '@/platform/index.ts'
import {
  req_findPasswordSecurityCode, req_findPasswordVerifySecurityCode, req_updateUserPassword,
} from '@/services/passwordRetrieval.ts'
import { accountIn } from '@/utils/tools/account.ts'
import { isMailBoxAvailable, isPhoneAvailable } from '@/utils/tools/checks.ts'

const shortestPassword = 6

/** A forgotten password, in three steps: the account, the code that was sent to it, the new password. */
export const useRetrieval = defineStore('login/retrieval', () => {
  const { inputEventWatch, findOrganization } = useLogin()
  const { organization_id, organizationKnown } = storeToRefs(useLogin())
  /** A phone number or an e-mail address. */
  const retrieve_pass = ref('')
  const retrieve_code = ref('')
  const one_paddss = ref('')
  const zc_paddss = ref('')

  /** A new password went out without an answer: the code may have had its day. */
  let mayBeChanged = false

  const isMail = () => retrieve_pass.value.includes('@')
  const addressee = (): [phone: string, email: string] =>
    isMail() ? ['', retrieve_pass.value] : [retrieve_pass.value, '']

  /** The companies of the account are looked up while it is typed: each has a password of its own. */
  function RETRIEVE_PASSOWORD(account: string) {
    retrieve_pass.value = account.trim()
    inputEventWatch(account)
  }

  function NULL() {
    for (const field of [retrieve_pass, retrieve_code, one_paddss, zc_paddss]) field.value = ''
    mayBeChanged = false
  }

  /** Sends a code to the account. */
  const sendRetrievalCode = () => req_findPasswordSecurityCode(...addressee(), organization_id.value)

  async function NEXT_STEP(): Promise<true | null> {
    const account = retrieve_pass.value = accountIn(retrieve_pass.value)
    if (isMail() && !isMailBoxAvailable(account)) return tell(translate('login.prompt.mailboxFormatError'))
    if (!isMail() && !(account && isPhoneAvailable(account))) return tell(translate('login.prompt.phoneFormatError'))
    const goOn = nextPage('/views/login/reset')
    const lookup = await findOrganization()
    if (!organizationKnown.value) return tell(lookup.msg || '没有获取到用户系统')
    return goOn(await sendRetrievalCode())
  }

  async function RETRIEVE_PASS(): Promise<true | null> {
    retrieve_code.value = retrieve_code.value.trim()
    if (!retrieve_code.value) return tell(translate('login.prompt.CodeEorr'))
    const goOn = nextPage('/views/login/reset_pass')
    // This endpoint takes an e-mail address in the phone's place.
    return goOn(await req_findPasswordVerifySecurityCode(retrieve_pass.value, '', retrieve_code.value))
  }

  async function DETERMINE_TJ(): Promise<true | null> {
    // As the sign-in page sends it: spaces around it come from copying.
    const [password, repeated] = [one_paddss.value.trim(), zc_paddss.value.trim()]
    if (password !== repeated) return tell(translate('login.prompt.passwordEroo'))
    if (password.length < shortestPassword) return tell(translate('resetPass.title'))
    const isStillHere = rememberPage()
    const [account, organization] = [retrieve_pass.value, organization_id.value]
    const reply = await req_updateUserPassword(...addressee(), password, retrieve_code.value, organization)
    mayBeChanged ||= isUnanswered(reply)
    const isChanged = reply.success || mayBeChanged && (await requestByPassword(account, organization, password)).success
    if (!isChanged) return tell(reply.reason === 'refused' ? '修改失败' : reply.msg)
    forgetOldPassword(account)
    NULL()
    toast('修改成功')
    // The page from which the user came is a sign-in page too; one of them is enough.
    if (isStillHere()) reLaunch({ path: appConfig.signInPage })
    return true
  }

  return {
    retrieve_pass, retrieve_code, one_paddss, zc_paddss,
    RETRIEVE_PASSOWORD, NULL, sendRetrievalCode, NEXT_STEP, RETRIEVE_PASS, DETERMINE_TJ,
  }
})

/** Leads on after a success, unless the user has left the step meanwhile. */
function nextPage(path: string) {
  const isStillHere = rememberPage()
  return ({ success, msg }: ResponseData): true | null => {
    if (!success) return tell(translate(msg))
    if (isStillHere()) redirectTo({ path })
    return true
  }
}
