import type { RecordFamily } from '../family.ts'

export const universal: RecordFamily = {
  routes: { detail: '/views/universal/detail/universal-detail', form: '/views/universal/detail/universal-control' },
  header: { ruleButtons: true, shares: 'pay,share,edit' },
  menu: [],
  menuFor: 'mainEntities',
  emptyFields: false,
}
