/*
 * Draws the order form: the customer, an earlier order to copy from, the lines with their sum, and
 * a rule for cut goods. Parts that others refer to are made first, because the links, conditions
 * and rule hold their gids.
 */
import { addCollect, addCondition, addRule } from '../../src/material/edit/index.ts'
import { create, createForm, fieldOf, fill, sourceOf } from './compose.ts'

/**
 * The unit and the cutting note must stay in this list, since the rule below looks up both cells
 * by these names.
 */
const lineFields = ['productId', 'c__shuliang', 'c__danwei', 'c__danjia', 'c__caijian']

/** What is sold by the metre is cut. */
const special: Record<string, Record<string, unknown>> = { productId: { 'css.w': 24 }, c__caijian: { 'css.w': 24, 'visible': false } }
const metres = '4'

/** An order with its lines; an earlier one brings its own along. */
export function order() {
  const form = createForm('下单', 'SalesOrder')
  const field = fieldOf.bind(null, form, 'SalesOrder')
  const customer = field('accountId', { 'css.w': 24 })
  const earlier = field('c__yuandingdan', { 'css.w': 24, 'datasource.linkcomponent': customer.gid })

  const lines = create('ConfigSubForm', 'SalesOrderDetail', {
    'label.text': '订单明细',
    'datasource.isbind': true,
    'datasource.datasource': sourceOf(form, 'SalesOrderDetail'),
    'datasource.linkformdata.entity': earlier.gid,
  })
  const cells = lineFields.map(name => fieldOf(form, 'SalesOrderDetail', name, special[name]))
  // The computed amount gets no condition: it follows from the copied cells.
  for (const cell of cells) addCondition(lines.datasource.linkformdata, cell.gid, cell.datasource.field!)
  // The discount is a field of the order, not of the line: 3 pieces at 50 with a discount of 10
  // give 3*50*(100-10)/100 = 135.
  const amount = fieldOf(form, 'SalesOrderDetail', 'c__jine', {
    'datasource.addmode_behavior': 'readonly',
    'datasource.complexformula': 'c__shuliang*c__danjia*(100-c__youhui)/100',
  })
  fill(lines, [...cells, amount])
  addCollect(lines, { field: 'c__jine', type: 'sum', title: '合计', use: true })

  fill(form, [
    customer,
    field('contactId', { 'datasource.linkcomponent': customer.gid }),
    field('orderDate'),
    field('c__jiaohuoriqi'),
    field('c__jiesuanfangshi'),
    field('c__youhui'),
    earlier,
    lines,
    field('description', { 'css.w': 24 }),
    field('c__dingdanzhuangtai', { 'visible': false, 'datasource.defaultvalue': '1' }),
  ])
  const [unit, cut] = ['c__danwei', 'c__caijian'].map(name => cells.find(({ datasource }) => datasource.field === name)!.gid)
  // The cutting note starts hidden, and this rule shows it when the unit equals metres.
  addRule(form.bizrule, {
    id: 'cut',
    name: '按米销售须填写裁剪要求',
    use: true,
    filters: [{ id: 'unit', splicetype: 'AND', opera: '=', componentid: unit, valuetype: 'custom', values: [metres] }],
    actions: [{ id: 'show', type: 'show', values: [cut] }],
  })
  return form
}
