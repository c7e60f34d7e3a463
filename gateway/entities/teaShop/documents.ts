import { decimal, type Field, money, percent, picklist, reference, type Rule } from '../../engine/model.ts'
import type { Maker } from '../../engine/maker.ts'
import { documentStates } from '../../engine/movements.ts'
import type { Values } from '../../engine/values.ts'

// What the shop's documents have in common.

export const setting = { isInventory: true, inventoryVersions: 'V1' }
export const rights = { clerk: { sees: 'own', may: ['create', 'update'] } } as const

export const state = picklist('c__zhuangtai', '单据状态', ['待确认', '已完成', '已作废'], { readOnly: true, defaultValue: documentStates.open })
export const invoice = picklist('c__fapiaoleixing', '发票类型', ['不开票', '普通发票', '增值税发票'], { defaultValue: '1' })
export const total = money('c__zongjine', '价税合计', { readOnly: true })
export const today = { req: true, defaultValue: '$NOW$' }

/** Goods on a line: their price is that of the product's own unit, whatever unit they are counted in. */
export const goods = (product: string): Field[] => [
  reference(product, '产品', 'Product', { req: true, wide: true, only: [['c__zhuangtai', '=', '1']] }),
  decimal('c__shuliang', '数量', { req: true }),
  reference('c__danwei', '单位', 'e__jldw', { req: true }),
  decimal('c__danweihuansuanlv', '换算率'),
  reference('c__jibendanwei', '基本单位', 'e__jldw', { req: true }),
  money('c__danjia', '单价', { req: true }),
  percent('c__shuilv', '税率'),
  money('c__jine', '价税合计', { compute: true, express: '={c__shuliang}*{c__danweihuansuanlv}*{c__danjia}*(100+{c__shuilv})/100' }),
]

/** A negative quantity would move goods the other way. */
export const countsUp = (field: string): Rule[] => [{ type: 2, when: [[field, '<=', '0']], error: '数量须大于0' }]

/** What lines take over from their product, from their unit, and from the line of an order. */
export const ofProduct = {
  c__danwei: 'c__jibendanwei', c__danweihuansuanlv: 'c__jibendanwei.c__huansuanlv', c__jibendanwei: 'c__jibendanwei',
}
export const byUnit = { c__danwei: { fills: { c__danweihuansuanlv: 'c__huansuanlv' } } }
export const asOrdered = {
  c__shuliang: 'c__shuliang', c__danwei: 'c__danwei', c__danweihuansuanlv: 'c__danweihuansuanlv', c__danjia: 'c__danjia',
}

export const mainWarehouse = (make: Maker) => make.rows('e__ck')[0]!.c__ckId!

/** Made at the same time and by the same person. */
export const madeWith = ({ createdOn = '', owningUser = '', owningBusinessUnit = '' }: Values) =>
  ({ createdOn, owningUser, owningBusinessUnit })
