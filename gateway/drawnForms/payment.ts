/*
 * Draws the payment form, in which the kind of spending decides by a rule whether the instalment
 * is asked for.
 */
import { addRule } from '../../src/material/edit/index.ts'
import { createForm, fieldOf, fill } from './compose.ts'

const purchase = '1'

/** What the company spends; payments for purchases say which instalment they are. */
export function payment() {
  const form = createForm('付款', 'e__fkjl')
  const field = fieldOf.bind(null, form, 'e__fkjl')
  const type = field('c__zhichuleixing')
  // Hidden at first; type and instalment are kept in constants because the rule needs their gids.
  const instalment = field('c__fukuanqici', { visible: false })
  fill(form, [
    field('c__zhaiyao', { 'css.w': 24 }),
    // What must not be mistaken stands out.
    field('c__zhichujine', {
      'label.css.fontcolor': '#1d2b64', 'label.css.fontweight': 'bold', 'css.fontcolor': '#b3261e', 'css.fontsize': 20, 'css.fontweight': 'bold',
    }),
    field('c__zhichuriqi'),
    type,
    instalment,
    field('c__zhanghu'),
    field('c__shijifukuan'),
    field('c__tupian', { 'css.w': 24, 'label.show': true }),
  ])
  // Showing and requiring hang on the same filter, so that a value is not demanded for other kinds
  // of spending, where the field stays out of sight.
  addRule(form.bizrule, {
    id: 'instalment',
    name: '采购付款须填写期次',
    use: true,
    filters: [{ id: 'type', splicetype: 'AND', opera: '=', componentid: type.gid, valuetype: 'custom', values: [purchase] }],
    actions: [
      { id: 'show', type: 'show', values: [instalment.gid] },
      { id: 'require', type: 'require', values: [instalment.gid] },
    ],
  })
  return form
}
