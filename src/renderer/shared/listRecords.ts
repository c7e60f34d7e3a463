import { computed } from 'vue'
import { controlOf, isField, isList, isShown, partsOf } from './items.ts'
import type { HeldForm } from './openSharedForm.ts'
import { tell } from '@/core/tell.ts'
import { equals, type ListRecord } from '@/services/advQuery.ts'
import { req_advList, type ShareFormItem } from '@/services/shareForm.ts'
import { createPager, type Pager } from '@/utils/pager.ts'

interface Row {
  record: ListRecord
  /** One of the shared record's own lines. */
  isLine?: boolean
  /** Stands in for the lines, which did not come. */
  isMissing?: boolean
}

/** Lists the records that refer to the shared one. Its own lines come first, where the form has a block for them. */
export function listRecords({ address, layout, items, use }: Pick<HeldForm, 'address' | 'layout' | 'items' | 'use'>) {
  /** The block for its own lines is the last one, unless that shows the listed records. */
  const lineBlock = computed(() => {
    const block = layout.value.modult_id && layout.value.hasDetail ? items.value.findLast(isList) : undefined
    return block && partsOf(block).every(({ entityName }) => entityName !== address.entity) ? block : undefined
  })
  const recordBlock = computed(() => {
    const others = items.value.filter(item => item !== lineBlock.value)
    return others.findLast(isList) ?? others[0]
  })

  /** What a row shows, by the fields of the listed records. */
  const partsIn = (block?: ShareFormItem) => block ? partsOf(block).filter(part => isShown(part, use)).map((part): ShareFormItem =>
    ({ ...part, __vModel__: part.__list_vModel__?.split('-')[0] || part.__vModel__ })) : []
  const [lineParts, recordParts] = [computed(() => partsIn(lineBlock.value)), computed(() => partsIn(recordBlock.value))]

  async function find(entity: string, column: string, parts: readonly ShareFormItem[], page_no: number, size?: number) {
    if (!parts.length) return []
    const fields = parts.flatMap(({ __vModel__: field, __config__: { button_config } }) => [field, button_config?.nameField])
    const { success, data, msg } = await req_advList({
      entity, fields: [...new Set(fields)].filter(Boolean).join(), page_no, size,
      filter: { type: 'AND', filters: [] }, screen: [equals(column, address.entityId)],
    })
    return success ? data?.data ?? [] : tell(msg)
  }

  const pager: Pager<Row> = createPager<Row>({
    async load(page) {
      const { hasDetail = '', modult_id = '' } = layout.value
      const [lines, records] = await Promise.all([
        page === 1 ? find(hasDetail, modult_id, lineParts.value, 1, 1000) : [],
        find(address.entity, address.column ?? '', recordParts.value, page),
      ])
      const shown = pager.rows.value.filter(({ isLine }) => isLine)
      const missing = shown.length ? shown : [{ record: { id: '' }, isLine: true, isMissing: true }]
      const above: readonly Row[] = lines?.map(record => ({ record, isLine: true })) ?? missing
      return records && [...above, ...records.map(record => ({ record }))]
    },
    key: ({ record }) => String(record.id),
  })

  /** An element in a row, as a field that is read or a button that carries what the row has for it. */
  function drawn(part: ShareFormItem, record: ListRecord) {
    const { button_config: button } = part.__config__
    if (button) return { button: { ...part, __setValue__: `${button.column_id},${record[button.nameField]}` } }
    const text = String(record[part.__vModel__!] ?? '')
    return { control: isField(part) ? controlOf(part, use, new Map(), { fieldName: part.__vModel__!, label: text, fieldValue: text }) : undefined }
  }

  return {
    ...pager,
    partsOf: ({ record, isLine }: Row) => (isLine ? lineParts : recordParts).value.map(part => ({ part, ...drawn(part, record) })),
    /** Titles tell lines from records; where there is one kind only, it needs none. */
    titleAbove(index: number) {
      const { isLine } = pager.rows.value[index]!
      const isFirst = !index || pager.rows.value[index - 1]!.isLine !== isLine
      return lineBlock.value && isFirst ? (isLine ? lineBlock : recordBlock).value?.__config__.label : undefined
    },
  }
}
