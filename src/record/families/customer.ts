import type { Question, RecordFamily } from '../family.ts'
import { universal } from './universal.ts'

const both: readonly Question[] = ['relations', 'mapping']

export const customer: RecordFamily = {
  ...universal,
  routes: { detail: '/views/customer/customer-detail', form: '/views/customer/customer-control', step: '/views/customer/process/universal-process' },
  header: { ...universal.header, ruleButtons: false },
  form: {
    ...universal.form,
    asks: {
      owner: both, default: both, parent: both, mapped: both, chosen: both, mappedByChoice: both, cascadedByChoice: both,
    },
    rules: { effects: 'firstSection', values: 'stored' },
    arrowAsks: true,
  },
  step: {
    asks: { owner: ['mainData'], default: ['mainData'], mapped: ['mainData'], chosen: ['mainData'], mappedByChoice: ['mainData'] },
    quick: false,
  },
}
