import type { RecordFamily } from '../family.ts'
import { universal } from './universal.ts'

export const customer: RecordFamily = {
  ...universal,
  routes: { detail: '/views/customer/customer-detail', form: '/views/customer/customer-control', step: '/views/customer/process/universal-process' },
  header: { ...universal.header, ruleButtons: false },
  form: { ...universal.form, arrowAsks: true },
  step: { quick: false },
}
