/*
 * Sets up trade documents on top of the universal family, with their own menu, formulas, form
 * rules and save checks. `follow` ties a form to the helpers that lock fields, heed the invoice
 * type and scale lines, while `beforeSave` lists the stock check ahead of the one for doubles.
 */
import type { RecordFamily } from '../../family.ts'
import { isNoDouble } from '../../form/doubles.ts'
import { pages } from '../../route/pages.ts'
import { joinNames } from '../product.ts'
import { both, universal } from '../universal.ts'
import { isStockDocument, tradeMenu } from './menu.ts'
import { scaleLines } from './quantities.ts'
import { lockSettledFields } from './settledFields.ts'
import { isInStock } from './stockCheck.ts'
import { followInvoiceType } from './taxRate.ts'

/** A product or another record fills these fields, although the layout lets nobody type in them. */
const settledInNew = ['c__chanpinmingcheng', 'c__jibendanwei', 'c__lingliaocangku', 'c__danwei']
const settledInLines = ['c__shuilv', 'c__danwei', 'c__danjia', 'c__danweihuansuanlv', 'c__jibendanwei', 'c__caigoumingxi']

/** `isTradeDocument` decides which orders and documents these are: the 销售订单 of the sample is `universal`. */
export const trade: RecordFamily = {
  ...universal,
  routes: pages.trade,
  header: { ...universal.header, shares: 'pay,share' },
  menu: tradeMenu,
  menuFor: 'all',
  lines: { switches: false, numbers: false, cascadesOn: false },
  // Formulas of the document itself stay as written; those in lines get their dots joined.
  formula: (text, inLine) => inLine ? joinNames(text) : text,
  approval: { chosen: 'besides', picksFirst: false, resubmits: [-1] },
  follow(form) {
    lockSettledFields(form)
    followInvoiceType(form)
    scaleLines(form)
  },
  form: {
    ...universal.form,
    asks: { owner: both, parent: ['mainData'], mapped: both, chosen: both, mappedByChoice: both, cascadedByChoice: both },
    demands: 'new',
    rules: { effects: 'messages', values: 'shown' },
    lastLevel: false,
    // In lines the purpose plays no part, while an edited document's own fields never qualify. So
    // `c__danwei` counts in a new document and in lines, but `c__danjia` in lines alone.
    sendsLocked: ({ name }, purpose, inLine) => inLine ? settledInLines.includes(name) : purpose !== 'edit' && settledInNew.includes(name),
    beforeSave: [isInStock, isNoDouble('changes')],
    submits: false,
    isFinal: isStockDocument,
  },
  step: {
    asks: { owner: ['startData'], default: ['startData'], chosen: both, mappedByChoice: both, cascadedByChoice: both },
    demands: 'all',
    quick: false,
  },
}
