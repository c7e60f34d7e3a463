/*
 * Builds the product family on the universal one, but takes `asks` and the menu from customers, so
 * changes made there reach products too.
 */
import type { RecordFamily } from '../family.ts'
import { hasChanges } from '../form/checks.ts'
import { isNoDouble } from '../form/doubles.ts'
import { pages } from '../route/pages.ts'
import { customer, customerMenu } from './customer.ts'
import { universal } from './universal.ts'

const { asks } = customer.form

/** Here, the server reads `accountId_name`, and not `accountId.name`. */
export const joinNames = (formula: string) => universal.formula(formula, false).replace(/\.(?=[a-z_])/gi, '_')

/**
 * The header replaces the universal one whole, while the form extends it. In formulas, `joinNames`
 * replaces a dot just before a letter or underscore, so 1.5 keeps its dot.
 */
export const product: RecordFamily = {
  ...universal,
  routes: pages.product,
  header: { title: '产品详情', ruleButtons: false, shares: '' },
  menu: customerMenu.filter(({ id }) => id !== 'push'),
  menuFor: 'all',
  hasLines: false,
  formula: joinNames,
  form: {
    ...universal.form,
    asks,
    rules: { effects: 'messages', values: 'shown' },
    scripts: false,
    lastLevel: false,
    beforeSave: [hasChanges, isNoDouble('values')],
    arrowAsks: true,
  },
  step: { asks, demands: 'all', quick: false },
}
