import type { RecordFamily } from '../family.ts'
import { universal } from './universal.ts'

/** Stock and trade documents. */
export const trade: RecordFamily = {
  ...universal,
  routes: { detail: '/views/EIMS/detail/universal-detail', form: '/views/EIMS/detail/universal-control', step: '/views/EIMS/process/universal-process' },
  header: { ...universal.header, shares: 'pay,share' },
  approval: { chosen: 'besides', picksFirst: false, resubmits: [-1] },
  form: { ...universal.form, submits: false },
  step: { quick: false },
}
