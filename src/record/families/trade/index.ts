import type { Question, RecordFamily } from '../../family.ts'
import { isNoDouble } from '../../form/doubles.ts'
import { universal } from '../universal.ts'
import { tradeMenu } from './menu.ts'
import { scaleLines } from './quantities.ts'
import { lockSettledFields } from './settledFields.ts'
import { isInStock } from './stockCheck.ts'
import { followInvoiceType } from './taxRate.ts'

const both: readonly Question[] = ['relations', 'mapping']

/** Stock and trade documents. */
export const trade: RecordFamily = {
  ...universal,
  routes: { detail: '/views/EIMS/detail/universal-detail', form: '/views/EIMS/detail/universal-control', step: '/views/EIMS/process/universal-process' },
  header: { ...universal.header, shares: 'pay,share' },
  menu: tradeMenu,
  menuFor: 'all',
  lines: { switches: false, numbers: false, cascadesOn: false },
  approval: { chosen: 'besides', picksFirst: false, resubmits: [-1] },
  follow(form, followUps) {
    lockSettledFields(form)
    followInvoiceType(form, followUps)
    scaleLines(form)
  },
  form: {
    ...universal.form,
    asks: { owner: both, parent: ['mainData'], mapped: both, chosen: both, mappedByChoice: both, cascadedByChoice: both },
    rules: { effects: 'messages', values: 'shown' },
    beforeSave: [isInStock, isNoDouble],
    submits: false,
  },
  step: {
    asks: { owner: ['mainData'], default: ['mainData'], chosen: both, mappedByChoice: both, cascadedByChoice: both },
    quick: false,
  },
}
