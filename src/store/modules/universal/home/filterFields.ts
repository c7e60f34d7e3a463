import { ref } from 'vue'
import { tell } from '../../../tell.ts'
import { globalData } from '@/core/globalData.ts'
import { navigateBack, rememberPage, toast } from '@/platform/index.ts'
import { getGridSearch, getUserCommonFunction } from '@/services/universal/lists.ts'

/** The fields that a user chose for the filter screen of each entity. */
export function useFilterFields() {
  const settingData = ref<Record<string, object[]>>({})

  async function GET_SCREEN_DATA({ entity }: { entity: string }): Promise<object[] | null> {
    const { success, data, msg } = await getUserCommonFunction({ entityName: entity })
    if (success) return data ?? []
    return tell(msg)
  }

  async function CACHE_SCREEN({ entity }: { entity: string }): Promise<object[] | null> {
    const kept = settingData.value[entity] ?? await GET_SCREEN_DATA({ entity })
    if (kept) settingData.value[entity] = kept
    return kept
  }

  /** Saves a choice and, once the user has read so, returns to the list. */
  async function SET_SCREEN_DATA(settings: { entity: string; fields: string }): Promise<boolean> {
    const isStillHere = rememberPage()
    const { success, msg } = await getGridSearch(settings)
    toast(success ? '保存成功' : msg)
    if (!success) return false
    delete settingData.value[settings.entity]
    setTimeout(() => {
      globalData.isLoadScreen = true
      if (isStillHere()) navigateBack()
    }, 1000)
    return true
  }

  return { settingData, GET_SCREEN_DATA, CACHE_SCREEN, SET_SCREEN_DATA }
}
