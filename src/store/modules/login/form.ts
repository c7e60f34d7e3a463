import { computed, ref } from 'vue'
import { storage } from '@/core/storage.ts'
import { translate } from '@/core/signInMessages.ts'
import type { RememberedAccount } from '@/core/userinfo.ts'
import { accountIn } from '@/utils/tools/account.ts'
import { isMailBoxAvailable, isPhoneAvailable } from '@/utils/tools/checks.ts'

export type SignInField = 'username' | 'password' | 'codenum'
export type SignInForm = ReturnType<typeof useForm>

/** What the user typed and chose on the sign-in page. It outlives the page, and starts with the last sign-in. */
export function useForm() {
  const options = ref([
    { id: 'pass' as const, choose: true, name: translate('login.loginPass') },
    { id: 'code' as const, choose: false, name: translate('login.loginCode') },
  ])
  const mode = computed(() => options.value.find(option => option.choose)!.id)
  /** As it stands in the field: what is typed so far may be the beginning of something else. */
  const typedName = ref('')
  const username = computed({ get: () => accountIn(typedName.value), set: name => { typedName.value = name } })
  const password = ref('')
  /** The password stands there from an earlier sign-in, perhaps a colleague's: who holds the phone may use it, not read it. */
  const isRemembered = ref(false)
  const codenum = ref('')
  const organization_id = ref('')
  /** The organisation, and with it the server, was looked up for the account as it stands there now. */
  const organizationKnown = ref(false)
  const memory = ref(false)
  const fields = { username, password, codenum }

  function ENTER_ACCOUNT(field: SignInField, value: string) {
    const isOtherAccount = field === 'username' && accountIn(value) !== username.value
    if (isOtherAccount) organizationKnown.value = false
    // It is of no use to another account.
    if (isOtherAccount && isRemembered.value) password.value = ''
    fields[field].value = value.trim()
    if (!password.value) isRemembered.value = false
  }

  function SWITCH_OPTIONS(index: number) {
    options.value.forEach((option, each) => { option.choose = each === index })
  }

  function DATA_SELECT({ name, pass, organization_id: organization }: RememberedAccount) {
    username.value = name
    password.value = pass
    isRemembered.value = !!pass
    // A remembered password stays so, whatever the last user wanted for theirs.
    if (pass) memory.value = true
    organization_id.value = organization
    organizationKnown.value = false
  }

  function READ_RECORD() {
    const last = storage.get('cache_loginParams')
    if (!last) return
    DATA_SELECT({ name: last.username, pass: last.userpass, organization_id: last.organization_id })
    memory.value = last.memory
  }

  /** Why the form cannot be sent, as a text for the user. */
  function checkKeyIn(kind: 'pass' | 'code'): string | undefined {
    if (!username.value) return translate('login.prompt.canNotBeEmpty')
    if (!isPhoneAvailable(username.value) && !isMailBoxAvailable(username.value)) {
      return translate('login.prompt.usernameFormatError')
    }
    if (kind === 'pass' && !password.value) return translate('login.prompt.canNotBeEmpty')
    if (kind === 'code' && !codenum.value) return translate('login.prompt.SMSCodeNotBeEmpty')
  }

  READ_RECORD()

  return {
    options, mode, typedName, username, password, isRemembered, codenum, organization_id, organizationKnown, memory,
    ENTER_ACCOUNT, SWITCH_OPTIONS, DATA_SELECT, READ_RECORD, checkKeyIn,
  }
}
