import { defineStore } from 'pinia'
import { computed } from 'vue'
import { useAt } from '../at/index.ts'
import { tell } from '@/core/tell.ts'
import { equals } from '@/services/advQuery.ts'
import { req_advReferenceList } from '@/services/universal/lists.ts'
import { treeOf } from '@/utils/tree.ts'

/** Colleagues to choose from, by business unit or name. */
export const useAssignShare = defineStore('universal/detail/assignShare', () => {
  const { units } = useAt().allList
  const department_list = computed(() => treeOf(units.rows))

  /** Loads the units once; they are the same for all who choose. */
  const department = async () => units.rows.length > 0 || await units.refresh()

  async function ASSIGN_SHARE_USERLIST({ value, businessUnitId, page_no }: { value: string; businessUnitId: string; page_no: number }) {
    const filters = [
      equals('isDisabled', '0'),
      ...value ? [{ fieldName: 'userName', operator: 'cl' as const, value }] : [],
      ...businessUnitId ? [equals('businessUnitId', businessUnitId)] : [],
    ]
    const { success, data, msg } = await req_advReferenceList('User', 'userName,mobilePhone', { type: 'AND', filters }, '', page_no)
    return success ? data.data : tell(msg)
  }

  return { department_list, department, ASSIGN_SHARE_USERLIST }
})
