import type { FormControl } from '@/fields/control.ts'
import { entriesIn } from '@/fields/serialNumbers/entries.ts'

/** Whether a warehouse has enough of a product, counted in the product's own unit. */
export interface StockQuestion {
  quantity?: FormControl
  num: number
  productId: string
  warehouseId: string
}

interface Taking {
  /** The fields that may hold the quantity: the first of them that the document has. */
  number: readonly string[]
  /** The field that says how many of the product's own unit one of these is. */
  rate?: string
  product: readonly string[]
  warehouse: string
  inLines: boolean
}

const product = ['c__chanpinmingcheng', 'c__chanpin']
const leaving: Taking = {
  number: ['c__tuihuoshuliang', 'c__shuliang'], rate: 'c__danweihuansuanlv', product, warehouse: 'c__cangku', inLines: true,
}

const takings: Partial<Record<string, Taking>> = {
  e__ckjl: leaving,
  e__cgth: leaving,
  e__zzd: { number: ['c__lingliaoshuliang'], product: ['c__wuliao'], warehouse: 'c__lingliaocangku', inLines: true },
  e__cxd: { number: ['c__shuliang'], product, warehouse: 'c__lingliaocangku', inLines: false },
  e__kctb: { number: ['c__tiaoboshuliang'], product: ['c__tiaobochanpin'], warehouse: 'c__tiaochucangku', inLines: false },
}

/**
 * One question for each line of a document, or one for all of it. A line includes what the lines above it take. What a stored
 * document has taken before is not asked for again.
 */
export function stockQuestions(
  entity: string, header: readonly FormControl[], lines: readonly (readonly FormControl[])[],
  isStored: (controls: readonly FormControl[]) => boolean = () => false,
): StockQuestion[] {
  const taking = takings[entity]
  if (!taking) return []

  function read(controls: readonly FormControl[], version: 'g_fieldValue' | 'sentBefore') {
    const named = (name = '') => controls.find(control => control.name === name)
    const quantity = taking!.number.map(named).find(Boolean)
    const productId = taking!.product.map(named).find(control => control?.type === 'reference')?.[version] ?? ''
    const warehouseId = named(taking!.warehouse)?.[version] ?? ''
    const own = countIn(quantity?.[version]) * (Number(named(taking!.rate)?.[version]) || 1)
    return { quantity, productId, warehouseId, own, place: `${warehouseId} ${productId}` }
  }

  const rows = taking.inLines ? lines : [header]
  const taken = new Map<string, number>()
  for (const { place, own } of rows.filter(isStored).map(row => read(row, 'sentBefore'))) taken.set(place, (taken.get(place) ?? 0) - own)
  return rows.map(row => {
    const { quantity, productId, warehouseId, own, place } = read(row, 'g_fieldValue')
    // As floating-point numbers, 0.1 and 0.2 are a little more than 0.3.
    const num = Number(((taken.get(place) ?? 0) + own).toFixed(6))
    taken.set(place, num)
    return { quantity, num, productId, warehouseId }
  })
}

/** For products with serial numbers, the field holds the list of these. */
const countIn = (text = '') => text.startsWith('[') ? entriesIn(text).length : Number(text) || 0
