import { type Ref, ref } from 'vue'
import { tell } from '../../../tell.ts'
import { navigateBack, notice } from '@/platform/index.ts'
import { rights, rightsOn, settingOf, settings } from '@/record/entities.ts'
import type { EntityAuthority, EntitySetting } from '@/services/universal/entities.ts'

/** What the user may do with each entity, and how each entity is set up. */
export function useRights(entity: Ref<string>) {
  /** The rights on the entity that is shown. */
  const authority_data = ref<EntityAuthority>({})

  const AUTHORITY_DATA = (next: EntityAuthority) => void (authority_data.value = next)

  /** Refused rights leave the page, unless it goes on showing something else. */
  async function AUTHORITY({ entity: name = entity.value, stays = false } = {}): Promise<true | null> {
    const { success, data, msg } = await rightsOn(name)
    if (!success) {
      if (await notice(msg) && !stays) navigateBack()
      return null
    }
    AUTHORITY_DATA(data)
    return true
  }

  async function ENTITY_SETTING(name: string): Promise<EntitySetting | null> {
    const { success, data, msg } = await settingOf(name)
    return success ? data : tell(msg)
  }

  return { authority_data, authorityData: rights, entity_setting: settings, AUTHORITY_DATA, AUTHORITY, ENTITY_SETTING }
}
