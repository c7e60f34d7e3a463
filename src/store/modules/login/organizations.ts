import { computed, ref, watch } from 'vue'
import type { SignInForm } from './form.ts'
import { ResponseData } from '@/core/request/types.ts'
import { storage } from '@/core/storage.ts'
import { getAllUserByLonin, type OrganizationEntry } from '@/services/signIn.ts'
import { accountIn } from '@/utils/tools/account.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** The organisations of the account that was looked up last. */
    organization: OrganizationEntry[]
  }
}

const typingPause = 300

/** The organisations that the typed account belongs to, and the one to sign in to. */
export function useOrganizations({ username, organization_id, organizationKnown, ENTER_ACCOUNT }: SignInForm) {
  const system_list = ref<OrganizationEntry[]>([])
  const system_index = computed(() => Math.max(0, system_list.value.findIndex(entry => entry.organization_id === organization_id.value)))
  let typing: ReturnType<typeof setTimeout> | undefined

  // They belong to the account that they were looked up for.
  watch(username, () => { system_list.value = [] }, { flush: 'sync' })

  async function lookUp(account: string): Promise<ResponseData<OrganizationEntry[]>> {
    const name = accountIn(account)
    const reply = await getAllUserByLonin({ emailMobilePhone: name })
    const outdated = name !== username.value
    if (!reply.success || outdated) return reply
    system_list.value = reply.data
    storage.set('organization', reply.data)
    chooseOrganization(system_index.value)
    return reply
  }

  async function getAllUserByLonins(account: string): Promise<OrganizationEntry[]> {
    const { success, data } = await lookUp(account)
    return success ? data : []
  }

  function chooseOrganization(index: number) {
    const chosen = system_list.value[index]
    organization_id.value = chosen?.organization_id ?? ''
    organizationKnown.value = !!chosen
    storage.set('domain_list', chosen?.domain_list ?? '')
  }

  /** Typing an account looks its organisations up once the user pauses. */
  function inputEventWatch(value: string) {
    ENTER_ACCOUNT('username', value)
    clearTimeout(typing)
    typing = setTimeout(() => void getAllUserByLonins(value), typingPause)
  }

  /** Makes sure that an organisation is chosen for the account as it stands there now. */
  async function findOrganization(): Promise<ResponseData<unknown>> {
    clearTimeout(typing)
    return organizationKnown.value ? new ResponseData().setSuccess(true) : lookUp(username.value)
  }

  return {
    system_list, system_index,
    getAllUserByLonins, findOrganization, chooseOrganization, inputEventWatch,
  }
}
