import { computed } from 'vue'
import { controlOf, isField, isList, isShown, partsOf } from './items.ts'
import type { HeldForm } from './openSharedForm.ts'
import { tell } from '@/core/tell.ts'
import { equals, type ListRecord } from '@/services/advQuery.ts'
import { req_advList, type ShareFormItem } from '@/services/shareForm.ts'
import { createPager } from '@/utils/pager.ts'

/** The records that point at the one that was shared. */
export function listRecords({ address, items, use }: Pick<HeldForm, 'address' | 'items' | 'use'>) {
  /** What a row shows, by the fields of the listed records. */
  const parts = computed(() => partsOf(items.value.findLast(isList) ?? items.value[0]!).filter(part => isShown(part, use)).map((part): ShareFormItem =>
    ({ ...part, __vModel__: part.__list_vModel__?.split('-')[0] || part.__vModel__ })))

  const pager = createPager<ListRecord>({
    async load(page_no) {
      const fields = parts.value.flatMap(({ __vModel__: field, __config__: { button_config } }) => [field, button_config?.nameField])
      const { success, data, msg } = await req_advList({
        entity: address.entity, fields: [...new Set(fields)].filter(Boolean).join(), page_no,
        filter: { type: 'AND', filters: [] }, screen: [equals(address.column ?? '', address.entityId)],
      })
      return success ? data?.data ?? [] : tell(msg)
    },
    key: ({ id }) => String(id),
  })

  /** An element in a row, as a field that is read or a button that carries what the row has for it. */
  function drawn(part: ShareFormItem, row: ListRecord) {
    const { button_config: button } = part.__config__
    if (button) return { button: { ...part, __setValue__: `${button.column_id},${row[button.nameField]}` } }
    const text = String(row[part.__vModel__!] ?? '')
    return { control: isField(part) ? controlOf(part, use, new Map(), { fieldName: part.__vModel__!, label: text, fieldValue: text }) : undefined }
  }

  return { ...pager, partsOf: (row: ListRecord) => parts.value.map(part => ({ part, ...drawn(part, row) })) }
}
