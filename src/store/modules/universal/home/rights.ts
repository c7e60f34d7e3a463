import { type Ref, ref } from 'vue'
import { tell } from '../../../tell.ts'
import { storage } from '@/core/storage.ts'
import { actionSheet, navigateBack, navigateTo, notice } from '@/platform/index.ts'
import { recordRoute } from '@/record/recordRoute.ts'
import {
  type EntityAuthority, type EntitySetting, entitySetting, type FormLayout, getMultipleLayout, req_EntityCheckPrivileges,
} from '@/services/universal/entities.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Whether the record form makes a record or changes one. */
    'control-temp': 'add' | 'edit'
  }
}

/** What the user may do with each entity, how each entity is set up, and the way to a new record. */
export function useRights(entity: Ref<string>, entityName: Ref<string>) {
  /** The rights on the entity that is shown. */
  const authority_data = ref<EntityAuthority>({})
  const authorityData = ref<Record<string, EntityAuthority>>({})
  const entity_setting = ref<Record<string, EntitySetting>>({})
  const currentLayoutId = ref('')

  const AUTHORITY_DATA = (rights: EntityAuthority) => void (authority_data.value = rights)

  /** Refused rights leave the page, unless it goes on showing something else. */
  async function AUTHORITY({ entity: name = entity.value, stays = false } = {}): Promise<true | null> {
    const { success, data, msg } = await req_EntityCheckPrivileges(name)
    if (!success) {
      if (await notice(msg) && !stays) navigateBack()
      return null
    }
    authorityData.value[name] = data
    AUTHORITY_DATA(data)
    return true
  }

  /** Shows the rights on an entity, asking the server for unknown ones only. */
  async function showAuthority(name: string, stays = false): Promise<true | null> {
    const known = authorityData.value[name]
    if (!known) return AUTHORITY({ entity: name, stays })
    AUTHORITY_DATA(known)
    return true
  }

  async function ENTITY_SETTING(name: string): Promise<EntitySetting | null> {
    const { success, data, msg } = await entitySetting(name)
    if (!success) return tell(msg)
    entity_setting.value[name] = data
    return data
  }

  async function GET_MULTIPLE_LAYOUT({ entity: name }: { entity: string }): Promise<FormLayout[] | null> {
    if (name === 'event') return null
    const { success, data, msg } = await getMultipleLayout(name)
    if (success) return data.mLayouts ?? []
    return tell(msg)
  }

  function create(name: string, query: Record<string, string>) {
    storage.set('control-temp', 'add')
    navigateTo({ path: recordRoute(name, entity_setting.value[name], 'create'), query: { entity: name, ...query } })
  }

  const buttonChange = () => create(entity.value, { name: entityName.value, layout_id: currentLayoutId.value })

  /** Lets the user choose among several form layouts. False when they gave up. */
  async function chooseLayout(layouts: FormLayout[]): Promise<boolean> {
    const choices = layouts.map(({ id, name }) => ({ text: name, hint: id === currentLayoutId.value ? '上次选择' : undefined }))
    const index = layouts.length > 1 ? await actionSheet(choices, '选择布局') : 0
    if (index === null) return false
    currentLayoutId.value = layouts[index]?.id ?? ''
    return true
  }

  /** The same for the to-do centre, which shows other entities than the list. */
  const agencyButtonChange = (target: { entity: string; entityName: string }) =>
    create(target.entity, { name: target.entityName })

  function resetRights() {
    authority_data.value = {}
    authorityData.value = {}
    entity_setting.value = {}
    currentLayoutId.value = ''
  }

  return {
    authority_data, authorityData, entity_setting, currentLayoutId,
    AUTHORITY_DATA, AUTHORITY, showAuthority, ENTITY_SETTING, GET_MULTIPLE_LAYOUT, chooseLayout, buttonChange, agencyButtonChange,
    resetRights,
  }
}
