import type { Asks, Question, RecordFamily } from '../family.ts'
import { universal } from './universal.ts'

const both: readonly Question[] = ['relations', 'mapping']
const asks: Asks = {
  owner: both, default: both, parent: both, mapped: both, chosen: both, mappedByChoice: both, cascadedByChoice: both,
}

/** Products, as their own list shows them. */
export const product: RecordFamily = {
  ...universal,
  routes: { detail: '/views/product/detail/product-detail', form: '/views/product/detail/universal-control', step: '/views/product/process/universal-process' },
  header: { ruleButtons: false, shares: '' },
  menuFor: 'all',
  form: {
    ...universal.form,
    asks,
    rules: { effects: 'messages', values: 'shown' },
    arrowAsks: true,
  },
  step: { asks, quick: false },
}
