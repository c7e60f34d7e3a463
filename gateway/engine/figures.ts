import { rounded } from '../../src/utils/tools/numbers.ts'
import type { Field } from './model.ts'

/** Amounts have two decimals, however they came about. */
export const asMoney = (value: number) => rounded(value, 2).toFixed(2)

/** Quantities have six at most: 0.3 less 0.1 is 0.2, not a little less. */
export const asQuantity = (value: number) => rounded(value, 6)

export const asFigure = (field: Field | undefined, value: number) => field?.type === 'money' ? asMoney(value) : String(asQuantity(value))
