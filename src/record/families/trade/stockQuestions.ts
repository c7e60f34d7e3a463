import type { FormControl } from '@/fields/control.ts'

/** Whether a warehouse can do without so many of a product, counted in the product's own units. */
export interface StockQuestion {
  /** The field that says how many. */
  quantity?: FormControl
  num: number
  productId: string
  warehouseId: string
}

interface Taking {
  /** Where the document says so: in the first of these fields that it has. */
  number: readonly string[]
  /** How many of the product's own units one of these is. */
  rate?: string
  product: readonly string[]
  warehouse: string
  inLines: boolean
}

const product = ['c__chanpinmingcheng', 'c__chanpin']
const leaving: Taking = {
  number: ['c__tuihuoshuliang', 'c__shuliang'], rate: 'c__danweihuansuanlv', product, warehouse: 'c__cangku', inLines: true,
}

/** What documents take out of a warehouse. */
const takings: Partial<Record<string, Taking>> = {
  e__ckjl: leaving,
  e__cgth: leaving,
  e__zzd: { number: ['c__lingliaoshuliang'], product: ['c__wuliao'], warehouse: 'c__lingliaocangku', inLines: true },
  e__cxd: { number: ['c__shuliang'], product, warehouse: 'c__lingliaocangku', inLines: false },
  e__kctb: { number: ['c__tiaoboshuliang'], product: ['c__tiaobochanpin'], warehouse: 'c__tiaochucangku', inLines: false },
}

/** One for each line of a document, or one for all of it. A line also asks for what the lines above it take. */
export function stockQuestions(
  entity: string, header: readonly FormControl[], lines: readonly (readonly FormControl[])[],
): StockQuestion[] {
  const taking = takings[entity]
  if (!taking) return []
  const taken = new Map<string, number>()
  return (taking.inLines ? lines : [header]).map(controls => {
    const named = (name = '') => controls.find(control => control.name === name)
    const quantity = taking.number.map(named).find(Boolean)
    const productId = taking.product.map(named).find(control => control?.type === 'reference')?.g_fieldValue ?? ''
    const warehouseId = named(taking.warehouse)?.g_fieldValue ?? ''
    const place = `${warehouseId} ${productId}`
    const own = Number(quantity?.g_fieldValue) * (Number(named(taking.rate)?.g_fieldValue) || 1)
    // 0.1 and 0.2 are 0.3, not a little more than there is.
    const num = Number(((taken.get(place) ?? 0) + own).toFixed(6))
    taken.set(place, num)
    return { quantity, num, productId, warehouseId }
  })
}
