/*
 * Draws three short forms for a shop: money received, money spent and a counter sale. The first
 * two are flat lists of fields, while the sale also has a subform whose line amounts are summed.
 * The options for wide fields and for prominent amounts are shared, and spread into a new object
 * wherever a form adds its own.
 */
import { addCollect } from '../../src/material/edit/index.ts'
import { create, createForm, fieldOf, fill, required, sourceOf } from './compose.ts'

const wide = { 'css.w': 24 }
/** What the shop counts up in the evening. */
const amount = { 'label.css.fontweight': 'bold', 'css.fontsize': 20, 'css.fontweight': 'bold' }

export function income() {
  const form = createForm('收入', 'ReturnMoneyRecord')
  const field = fieldOf.bind(null, form, 'ReturnMoneyRecord')
  // The colour is added to a copy of amount, so the green here and the red in spending do not mix.
  fill(form, [
    field('actualAmount', { ...amount, 'css.fontcolor': '#08785a' }), field('receivedDate'), field('accountId', wide), field('paymentMethod'),
    required(field('c__shoukuanzhanghu')), field('remark', wide),
  ])
  return form
}

export function spending() {
  const form = createForm('支出', 'e__fkjl')
  const field = fieldOf.bind(null, form, 'e__fkjl')
  fill(form, [
    field('c__zhaiyao', wide), field('c__zhichujine', { ...amount, 'css.fontcolor': '#b3261e' }), field('c__zhichuriqi'),
    field('c__zhichuleixing'), required(field('c__zhanghu')), field('c__tupian', { ...wide, 'label.show': true }),
  ])
  return form
}

/** What is sold over the counter; above it stands what the shop wants to sell. */
export function sale() {
  const form = createForm('卖茶', 'SalesOrder')
  const field = fieldOf.bind(null, form, 'SalesOrder')
  const line = (name: string, changes = {}) => fieldOf(form, 'SalesOrderDetail', name, changes)
  const lines = create('ConfigSubForm', 'SalesOrderDetail', {
    'label.text': '茶品', 'datasource.isbind': true, 'datasource.datasource': sourceOf(form, 'SalesOrderDetail'),
  })
  // The hidden conversion rate is a factor of the amount: 2 units at rate 10 and price 5 with a
  // discount of 10 give 2*10*5*(100-10)/100 = 90.
  fill(lines, [
    line('productId', wide), line('c__shuliang'), line('c__danwei'), line('c__danjia'), line('c__danweihuansuanlv', { visible: false }),
    line('c__jine', {
      'datasource.addmode_behavior': 'readonly', 'datasource.complexformula': 'c__shuliang*c__danweihuansuanlv*c__danjia*(100-c__youhui)/100',
    }),
  ])
  // The sum names the computed field, so both must be renamed together.
  addCollect(lines, { field: 'c__jine', type: 'sum', title: '合计', use: true })
  fill(form, [
    create('ConfigStaticPicture', 'season', {
      ...wide, 'label.text': '本季主推', 'label.show': true, 'datasource.defaultvalue': ['/bucket/img/tea/1.svg', '/bucket/img/tea/2.svg'],
    }),
    field('accountId', wide), field('orderDate'), field('c__youhui'), lines, field('description', wide),
  ])
  return form
}
