import type { FormLayout } from '../../src/material/index.ts'
import { newCustomer } from './newCustomer.ts'
import { order } from './order.ts'
import { payment } from './payment.ts'
import { visit } from './visit.ts'

interface DrawnForm {
  layoutId: string
  layoutName: string
  layoutIcon: string
  entity: string
  draw: () => FormLayout | typeof visit
}

/** The forms that the company drew for itself; three of them are composed as the desktop does it. */
export const drawnForms: readonly DrawnForm[] = [
  { layoutId: 'drawn-payment', layoutName: '付款', layoutIcon: 'iconfeiyong', entity: 'e__fkjl', draw: payment },
  { layoutId: 'drawn-visit', layoutName: '拜访', layoutIcon: 'iconbaifang', entity: 'e__bfjl', draw: () => visit },
  { layoutId: 'drawn-order', layoutName: '下单', layoutIcon: 'iconSalesOrder', entity: 'SalesOrder', draw: order },
  { layoutId: 'drawn-customer', layoutName: '新客户', layoutIcon: 'iconAccount', entity: 'Account', draw: newCustomer },
]
