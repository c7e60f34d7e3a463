import type { RecordFamily } from '../family.ts'
import { canBeReached, hasLines } from '../form/checks.ts'
import { isNoDouble } from '../form/doubles.ts'

export const universal: RecordFamily = {
  routes: { detail: '/views/universal/detail/universal-detail', form: '/views/universal/detail/universal-control' },
  header: { ruleButtons: true, shares: 'pay,share,edit' },
  menu: [],
  menuFor: 'mainEntities',
  emptyFields: false,
  form: { beforeSave: [hasLines, canBeReached, isNoDouble], arrowAsks: false },
}
