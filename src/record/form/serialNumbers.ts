import { cellsOf } from '../entity/layoutCells.ts'
import type { OpenForm } from './openForm.ts'
import { ResponseData } from '@/core/request/types.ts'
import { serialDocuments } from '@/fields/serialNumbers/documents.ts'
import { repeatedIn } from '@/fields/serialNumbers/entries.ts'
import { tellAt } from '@/form/atPage.ts'
import { causes } from '@/form/causes.ts'
import { causeIn } from '@/form/lines.ts'
import type { StoredLine } from '@/form/storedLines.ts'
import { type EntityLayout, req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import { isSerial } from '@/services/universal/trade.ts'
import { replaceSpecialChar } from '@/utils/tools/serverTexts.ts'

const isProduct = ({ to }: { to?: string }) => to === 'Product'

const quantityIn = ({ hasDetail }: EntityLayout) => hasDetail?.detailInfoAreas.flatMap(cellsOf)
  .find(({ name }) => name === serialDocuments[hasDetail.detailEntityName]?.quantity)

/** The lines of a document, whose quantities have the serial numbers that they count. Those of an only line may come with the layout. */
export function withNumbers({ family }: Pick<OpenForm, 'family'>, layout: EntityLayout, lines: readonly StoredLine[], isOnly = lines.length === 1): readonly StoredLine[] {
  const quantity = family.lines.numbers && quantityIn(layout)
  const product = layout.hasDetail?.detailInfoAreas.flatMap(cellsOf).find(isProduct)
  return !quantity ? lines : lines.map(({ id, fields }) => {
    const textOf = (name?: string) => fields.find(({ fieldName }) => fieldName === name)?.fieldValue ?? ''
    const serialData = replaceSpecialChar(textOf('serialData') || (isOnly ? quantity.text : ''))
    const productId = serialData && textOf(product?.name)
    return { id, fields: fields.map(field => field.fieldName === quantity.name ? { ...field, serialData, productId } : field) }
  })
}

/** Colleagues may have replaced numbers or product since, or deleted all other lines: then the layout has to be read again. */
export const renewNumbers = async (
  { family, entity }: Pick<OpenForm, 'family' | 'entity'>, layout: EntityLayout, id: string,
): Promise<ResponseData<EntityLayout>> =>
  family.lines.numbers && quantityIn(layout) ? req_apiLayoutMobileLayout(entity, id) : new ResponseData<EntityLayout>().setData(layout)

/** Products with serial numbers have their quantity counted, for all others it is typed. */
export function countSerialNumbers(form: OpenForm) {
  if (!form.family.lines.numbers) return
  form.onSave(async () => {
    const repeated = repeatedIn(form.lines.list.flatMap(({ controls }) => controls))
    return !repeated || !!tellAt(form.page, `序列号${repeated}在明细中重复`)
  })
  form.onChange(change => {
    const { line, control, cause } = change
    const place = { field: serialDocuments[control.entity]?.quantity ?? '', line }
    const quantity = form.control(place)
    if (!quantity || line === undefined || !isProduct(control) || causes[cause].isUnchanged) return
    form.plan(`serial numbers ${line}`, 0, async () => {
      const { productId = '' } = quantity
      const product = control.g_fieldValue
      if (productId === product) return undefined
      const reply = product ? await isSerial({ productId: product }) : null
      const isCounted = !!reply?.success && reply.data.isSerial
      // Numbers of another product go, also without an answer.
      if (!isCounted && !productId) return undefined
      return () => {
        const wanted = productId ? '' : quantity.g_fieldValue
        form.change(place, '', { cause: causeIn(form, line, 'entered') })
        Object.assign(quantity, isCounted
          ? { productId: product, desc: wanted ? `请添加${wanted}个序列号` : '请添加序列号' }
          : { productId: '', desc: undefined })
        // The line was complete before, and may have been folded.
        for (const each of form.lines.list) if (each.key === line) each.isOpen ||= isCounted
      }
    })
  })
}
