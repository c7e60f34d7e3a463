import { defineStore } from 'pinia'
import { ref } from 'vue'
import { useUniversalHome } from '../home/home.ts'
import { navigateTo, redirectTo } from '@/platform/index.ts'
import { recordRoute } from '@/record/recordRoute.ts'

interface RecordAddress {
  entity: string
  entityId: string
  /** The title of the record's page. */
  name: string
  /** 1 comes from the list, whose row then follows the record. */
  pageIndex?: number
  /** The record was just saved: its page takes the place of the form. */
  type?: boolean
}

/** The record that is shown, and the way to it. */
export const useUniversalDetail = defineStore('universal/detail/detail', () => {
  const entity = ref('')
  const entityId = ref('')
  /** 1 after a change that lists must show; the list that reloads clears it. */
  const refresh = ref<1 | ''>('')

  function SAVE_ENTITY_AND_ID(record: { entity: string; entityId: string }) {
    entity.value = record.entity
    entityId.value = record.entityId
  }

  const PAGE_REFRESH = (value: 1 | '') => void (refresh.value = value)
  const PAGE_REFRESH_EMPTY = () => PAGE_REFRESH('')

  function GO_DETAIL({ entity: name, entityId: id, name: label, pageIndex, type }: RecordAddress) {
    SAVE_ENTITY_AND_ID({ entity: name, entityId: id })
    const path = recordRoute(name, useUniversalHome().entity_setting[name], 'detail')
    const query = { name: label, id: type ? 'xg' : name, entity: type ? name : undefined, entityId: id, pageIndex }
    if (type) redirectTo({ path, query })
    else navigateTo({ path, query })
  }

  return { entity, entityId, refresh, SAVE_ENTITY_AND_ID, PAGE_REFRESH, PAGE_REFRESH_EMPTY, GO_DETAIL }
})
