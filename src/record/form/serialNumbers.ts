import { cellsOf } from '../entity/layoutCells.ts'
import type { OpenForm } from './openForm.ts'
import { ResponseData } from '@/core/request/types.ts'
import type { FormControl } from '@/fields/control.ts'
import { serialDocuments } from '@/fields/serialNumbers/documents.ts'
import { repeatedIn } from '@/fields/serialNumbers/entries.ts'
import { sentText } from '@/fields/fieldType.ts'
import { causes } from '@/form/causes.ts'
import { isChanged } from '@/form/controls.ts'
import type { FormLine } from '@/form/lines.ts'
import { adoptStored } from '@/form/merge.ts'
import { toast } from '@/platform/index.ts'
import { type EntityLayout, req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { isSerial } from '@/services/universal/trade.ts'
import { replaceSpecialChar } from '@/utils/tools/serverTexts.ts'

const isProduct = ({ to }: { to?: string }) => to === 'Product'

const quantityIn = (controls: readonly FormControl[]) => controls.find(({ name, entity }) => name === serialDocuments[entity]?.quantity)

const numbersIn = (fields: readonly EntityField[]) =>
  replaceSpecialChar(fields.find(({ fieldName }) => fieldName === 'serialData')?.fieldValue)

/** If a document has only one line, its numbers may come with the layout. */
export const numbersWith = ({ hasDetail }: EntityLayout) => replaceSpecialChar(hasDetail?.detailInfoAreas.flatMap(cellsOf)
  .find(({ name }) => name === serialDocuments[hasDetail.detailEntityName]?.quantity)?.text)

/** Colleagues may have replaced the numbers since: then the layout has to be read again. */
export const renewNumbers = async (layout: EntityLayout, entity: string, id: string): Promise<ResponseData<EntityLayout>> =>
  numbersWith(layout) ? req_apiLayoutMobileLayout(entity, id) : new ResponseData<EntityLayout>().setData(layout)

/** Puts the stored numbers into the quantity that counts them. They come with the line, or with the layout. */
export function holdSerialNumbers(controls: readonly FormControl[], fields: readonly EntityField[], isOnly = false) {
  const [quantity, product] = [quantityIn(controls), controls.find(isProduct)]
  const serialData = numbersIn(fields) || isOnly && replaceSpecialChar(quantity?.text)
  if (!serialData || !quantity || !product) return
  Object.assign(quantity, { serialData, productId: product.g_fieldValue })
  quantity.sentBefore = sentText(quantity)
}

/**
 * Brings a line up to what is stored, with its serial numbers. These belong to a product: if two people chose different
 * products, the numbers come from the one whose product stays. Answers in words for the user what of theirs is gone.
 */
export function adoptLine(form: OpenForm, { key, controls }: FormLine, fields: readonly EntityField[], numbers = ''): string[] {
  const [quantity, product] = form.family.lines.numbers ? [quantityIn(controls), controls.find(isProduct)] : []
  const storedProduct = fields.find(({ fieldName }) => fieldName === product?.name)?.fieldValue
  // Where the server says nothing about numbers, they have not changed.
  const serialData = numbersIn(fields) || numbers || (quantity?.text && quantity.productId === storedProduct ? quantity.sentBefore : '')
  const isCounted = ({ fieldName }: EntityField) => fieldName === quantity?.name && !!(quantity.productId || serialData)
  const losses = adoptStored(form, fields.filter(field => !isCounted(field)), key)
  const counted = fields.find(isCounted)
  if (!counted || !quantity || product?.g_fieldValue !== storedProduct) return losses

  const isReplaced = quantity.productId !== storedProduct
  const isDropped = isReplaced && isChanged(quantity)
  if (isReplaced) {
    Object.assign(quantity, { productId: serialData ? storedProduct : '', serialData: '' })
    quantity.sentBefore = sentText(quantity)
  }
  adoptStored(form, [{ ...counted, serialData }], key)
  if (!isChanged(quantity)) holdSerialNumbers(controls, fields)
  return isDropped ? [...losses, `${product!.label}已被同事更换，您在其中填写的${quantity.label}没有保存`] : losses
}

/** Products with serial numbers have their quantity counted, for all others it is typed. */
export function countSerialNumbers(form: OpenForm) {
  if (!form.family.lines.numbers) return
  form.onSave(async () => {
    const repeated = repeatedIn(form.lines.list.flatMap(({ controls }) => controls))
    if (repeated) toast(`序列号${repeated}在明细中重复`)
    return !repeated
  })
  form.onChange(({ line, control, cause, chain }) => {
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
        form.change(place, '', { chain: chain + 1 })
        Object.assign(quantity, isCounted
          ? { productId: product, desc: wanted ? `请添加${wanted}个序列号` : '请添加序列号' }
          : { productId: '', desc: undefined })
        // The line was complete before, and may have been folded.
        for (const each of form.lines.list) if (each.key === line) each.isOpen ||= isCounted
      }
    })
  })
}
