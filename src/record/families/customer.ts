/*
 * Describes customers as a variation on the universal family. What stands after a spread wins, and
 * `header` and `form` spread their universal parts again, because a plain object there would drop
 * them; `step` is written out whole.
 */
import type { RecordFamily } from '../family.ts'
import { hasChanges } from '../form/checks.ts'
import { isNoDouble } from '../form/doubles.ts'
import { may, recordMenu } from '../menu/index.ts'
import { pages } from '../route/pages.ts'
import { both, universal } from './universal.ts'

/**
 * The copy entry is replaced by a new object, so the shared `recordMenu` keeps its own condition.
 */
export const customerMenu = recordMenu.filter(({ id }) => id !== 'tc')
  .map(entry => entry.id === 'copy' ? { ...entry, when: may('copyPrivilege') } : entry)

export const customer: RecordFamily = {
  ...universal,
  routes: pages.customer,
  header: { ...universal.header, ruleButtons: false },
  menu: customerMenu,
  menuFor: 'all',
  emptyFields: true,
  hasLines: false,
  form: {
    ...universal.form,
    companyName: 'accountName',
    asks: {
      owner: both, default: both, parent: both, mapped: both, chosen: both, mappedByChoice: both, cascadedByChoice: both,
    },
    rules: { effects: 'firstSection', values: 'stored' },
    lastLevel: false,
    sendsId: true,
    beforeSave: [hasChanges, isNoDouble('changes')],
    arrowAsks: true,
  },
  step: {
    asks: { owner: ['mainData'], default: ['mainData'], mapped: ['mainData'], chosen: ['mainData'], mappedByChoice: ['mainData'] },
    demands: 'new',
    quick: false,
  },
}
