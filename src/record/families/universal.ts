/*
 * Holds the settings of one record family as plain data, with hardly any logic of its own. The
 * user family spreads this object and its form settings, so a change here reaches that family too,
 * wherever it sets nothing of its own.
 */
import type { RecordFamily } from '../family.ts'
import { hasLines } from '../form/checks.ts'
import { isNoDouble } from '../form/doubles.ts'
import { recordMenu } from '../menu/index.ts'
import { pages } from '../route/pages.ts'
import type { Question } from '@/form/references.ts'

/**
 * Shared by forms and steps; forms add 'lines' for chosen and mapped records, steps do not.
 */
export const both: readonly Question[] = ['relations', 'mapping']

export const universal: RecordFamily = {
  routes: pages.universal,
  header: { ruleButtons: true, shares: 'pay,share,edit' },
  menu: recordMenu,
  menuFor: 'mainEntities',
  emptyFields: false,
  hasLines: true,
  lines: { switches: true, numbers: true, cascadesOn: true },
  // Strips the braces around field names, so `{a}*{b}` becomes `a*b`. The inLine argument is
  // ignored: header and lines are treated alike.
  formula: text => text.replace(/[{}]/g, ''),
  approval: { chosen: 'instead', picksFirst: true, resubmits: [-1, 5] },
  form: {
    asks: {
      owner: ['mapping', 'mainData'],
      default: ['mapping', 'mainData'],
      parent: ['mapping', 'mainData'],
      stored: ['filters'],
      copied: ['filters'],
      chosen: [...both, 'lines'],
      mapped: [...both, 'lines'],
      cascadedByChoice: ['relations'],
    },
    demands: 'editable',
    rules: { effects: 'everywhere', values: 'stored' },
    scripts: true,
    lastLevel: true,
    sendsId: false,
    beforeSave: [hasLines, isNoDouble('values')],
    arrowAsks: false,
    submits: true,
  },
  step: {
    asks: { owner: ['startData'], default: ['startData'], stored: ['filters'], chosen: both },
    demands: 'editable',
    quick: true,
  },
}
