/*
 * Looks up company data in a business register and enters the chosen company's details into the
 * form that asked. `GS_DEFINE_QUERY` fills the list and makes this registry the asking one,
 * `GS_QUERY` turns one company into field values, and `GET_GS_QUERY` enters those and goes back
 * two pages. They run in that order, each building on what the one before left in the registry.
 */
import { onScopeDispose, reactive } from 'vue'
import { enterRead } from './aiFormData.ts'
import { tell } from '@/core/tell.ts'
import type { Form } from '@/form/form.ts'
import { navigateBack, navigateTo, rememberPage, whileLoading } from '@/platform/index.ts'
import { req_GetBusinessInfo, req_GetEnableBusinessInfo, req_QueryBusinessInfoList } from '@/services/customerGrid.ts'

export interface Registry {
  gs_list: readonly ({ id: string } & Record<string, string>)[]
  /** What it says about one of them, and the fields of the form that take it. */
  gs_query_content: readonly { label: string; value: string; zd_name: string }[]
  /** Without `targets`, the settings of the company say which fields take what. */
  GS_DEFINE_QUERY(payload: { accountName: string; targets?: readonly RegistryTarget[] }): Promise<true | null>
  GS_QUERY(payload: { id: string }): Promise<true | null>
  GET_GS_QUERY(): Promise<void>
}

/** `key` is the register's name for what goes into the field `value`. */
interface RegistryTarget { key: string; value: string }

interface RegistryField { name: string; label: string; value: string }

/** The form that asked last. The pages that choose a company lie above it. */
let asking: Registry | undefined
export const askingRegistry = () => asking

export function createRegistry(form: Form): Registry {
  let own: readonly RegistryTarget[] | undefined
  const registry: Registry = reactive({
    gs_list: [],
    gs_query_content: [],

    async GS_DEFINE_QUERY({ accountName, targets }) {
      if (!accountName.trim()) return tell('请先输入客户名称')
      const isStillHere = rememberPage()
      const [enabled, found] = await whileLoading('正在查询', () =>
        Promise.all([req_GetEnableBusinessInfo(), req_QueryBusinessInfoList(accountName.trim())]))
      // Both replies must succeed; the first refusal is told, and the earlier list, targets and
      // asking form stay as they were.
      const refused = [enabled, found].find(({ success }) => !success)
      if (refused) return tell(refused.msg)
      registry.gs_list = found.data ?? []
      own = targets
      asking = registry
      // The list is kept even if the user has left the page meanwhile; only the navigation is
      // dropped.
      if (isStillHere()) navigateTo({ path: '/views/customer/business' })
      return true
    },

    async GS_QUERY({ id }) {
      const { success, data, msg } = await whileLoading('加载中', () => req_GetBusinessInfo(id))
      if (!success) return tell(msg)
      try {
        const targets = own ?? JSON.parse(data.mappings) as RegistryTarget[]
        // One register entry can fill several fields, as every target with its key yields a row;
        // entries without a target are dropped.
        registry.gs_query_content = (JSON.parse(data.layout) as RegistryField[]).flatMap(({ name, label, value }) =>
          targets.filter(({ key }) => key === name).map(target => ({ label, value, zd_name: target.value })))
      } catch {
        return tell('工商信息无法识别')
      }
      return true
    },

    async GET_GS_QUERY() {
      const isStillHere = rememberPage()
      // Reversed because a Map keeps the last value set: of two rows for the same field, '1' and
      // then '2', the first one, '1', wins.
      const values = new Map(registry.gs_query_content.toReversed().map(({ zd_name, value }) => [zd_name, value]))
      const items = [...values].filter(([, value]) => value).map(([fieldName, fieldValue]) => ({ fieldName, fieldValue }))
      await whileLoading('加载中', () => enterRead(form, items))
      if (isStillHere()) navigateBack(2)
    },
  })
  // A form opened later may have asked since, so only the registry that is still the asking one is
  // cleared.
  onScopeDispose(() => { if (asking === registry) asking = undefined })
  return registry
}
