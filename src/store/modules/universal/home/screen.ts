import { defineStore } from 'pinia'
import { ref } from 'vue'
import { tell } from '../../../tell.ts'
import type { FilterCondition } from '@/core/condition.ts'
import { onSessionReset } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { applyFields, blankFields, type FilterLabel, type ScreenField } from '@/record/filterScreen.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { type GridSearch, req_searchRecords, req_universalGridSearch } from '@/services/universal/lists.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** The fields of the filter screen as they were last loaded or confirmed. */
    'universal.screen': ScreenField[]
  }
}

/** The filter screen of a list: its fields, what is chosen in them, and what of it applies. */
export const useUniversalScreen = defineStore('universal/home/screen', () => {
  const show = ref(false)
  const entity = ref('')
  const fieldsState = ref<'loading' | 'loaded' | 'failed'>('loaded')
  /** Holds choices that are not confirmed yet. */
  const screenShow = ref<ScreenField[]>([])
  const screenFilters = ref<FilterCondition[]>([])
  const screenString = ref<FilterLabel[]>([])
  /** Where a keyword is looked for, for the hint of the search box. */
  const searchFielName = ref('')

  const SHOW_SCREEN = (flag?: boolean) => void (show.value = flag ?? !show.value)

  function SAVE_SCREEN_AllS({ searchData, searchFielName: names }: { searchData: ScreenField[]; searchFielName: string }) {
    screenShow.value = searchData
    searchFielName.value = names
    storage.set('universal.screen', searchData)
  }

  const SAVE_SCREEN_All = ({ searchData, searchFielName: names }: GridSearch) =>
    SAVE_SCREEN_AllS({ searchData: blankFields(searchData), searchFielName: names.replaceAll(',', '/') })

  function SAVE_SCREENFILTERS({ list, string }: { list: FilterCondition[]; string: FilterLabel[] }) {
    storage.set('universal.screen', screenShow.value)
    screenFilters.value = list
    screenString.value = string
  }

  /** The present filter ends with its list; the fields stay. */
  const UNINSTALL = () => SAVE_SCREENFILTERS({ list: [], string: [] })

  /** Drops choices that were not confirmed. */
  const SCREENSHOW_RESET = () => void (screenShow.value = storage.get('universal.screen') ?? [])

  /** Until the fields of an entity have come there are none: those of the last one would not fit. */
  async function INIT_SCREEN_STRUCTURE({ entity: next }: { entity: string }): Promise<void> {
    entity.value = next
    fieldsState.value = 'loading'
    SAVE_SCREEN_AllS({ searchData: [], searchFielName: '' })
    const { success, data } = await req_universalGridSearch(next)
    if (entity.value !== next) return
    if (success) SAVE_SCREEN_All(data)
    fieldsState.value = success ? 'loaded' : 'failed'
  }

  /** Applies what is chosen and closes the screen. */
  function AFFIRM_SCREEN(): true | null {
    const applied = applyFields(screenShow.value)
    if ('refusal' in applied) return tell(applied.refusal)
    SAVE_SCREENFILTERS({ list: applied.conditions, string: applied.labels })
    SHOW_SCREEN(false)
    return true
  }

  function RESET_SCREEN() {
    screenShow.value = blankFields(screenShow.value)
    return AFFIRM_SCREEN()
  }

  interface ReferenceQuery { to: string; showFields: string; page_no?: number; value?: string }

  /** One page of the records that a reference field may pick. */
  async function GET_ENTITY_REFERENCES({ to, showFields, page_no = 1, value = '' }: ReferenceQuery): Promise<ListRecord[] | null> {
    const { success, data, msg } = await req_searchRecords(to, showFields, page_no, value)
    if (success) return data.data
    return tell(msg)
  }

  onSessionReset(() => {
    SAVE_SCREEN_AllS({ searchData: [], searchFielName: '' })
    UNINSTALL()
    storage.remove('universal.screen')
    entity.value = ''
    show.value = false
  })

  return {
    show, entity, fieldsState, screenShow, screenFilters, screenString, searchFielName,
    SHOW_SCREEN, SAVE_SCREEN_All, SAVE_SCREEN_AllS, SAVE_SCREENFILTERS, UNINSTALL, SCREENSHOW_RESET,
    INIT_SCREEN_STRUCTURE, AFFIRM_SCREEN, RESET_SCREEN, GET_ENTITY_REFERENCES,
  }
})
