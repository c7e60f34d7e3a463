/*
 * Lists the drawn forms by the number of the company they belong to, each with its name, its icon,
 * the entity it is for and a function that gives the layout. Nothing is drawn while the table is
 * built; that waits until `draw` is called.
 */
import type { FormLayout } from '../../src/material/index.ts'
import { newCustomer } from './newCustomer.ts'
import { order } from './order.ts'
import { payment } from './payment.ts'
import { income, sale, spending } from './teaShop.ts'
import { visit } from './visit.ts'

interface DrawnForm {
  /**
   * Unique within one company only: both have a `drawn-customer`, so a form is found by company
   * and id together.
   */
  layoutId: string
  layoutName: string
  layoutIcon: string
  entity: string
  /**
   * `visit` is a finished layout and not a function, so its entry wraps it, and each call returns
   * the same object.
   */
  draw: () => FormLayout | typeof visit
}

/** The forms that each company drew for itself; all but one are composed as the desktop does it. */
export const drawnForms: Readonly<Record<string, readonly DrawnForm[]>> = {
  1001: [
    { layoutId: 'drawn-payment', layoutName: '付款', layoutIcon: 'iconfeiyong', entity: 'e__fkjl', draw: payment },
    { layoutId: 'drawn-visit', layoutName: '拜访', layoutIcon: 'iconbaifang', entity: 'e__bfjl', draw: () => visit },
    { layoutId: 'drawn-order', layoutName: '下单', layoutIcon: 'iconSalesOrder', entity: 'SalesOrder', draw: order },
    { layoutId: 'drawn-customer', layoutName: '新客户', layoutIcon: 'iconAccount', entity: 'Account', draw: newCustomer },
  ],
  1002: [
    { layoutId: 'drawn-sale', layoutName: '卖茶', layoutIcon: 'iconSalesOrder', entity: 'SalesOrder', draw: sale },
    { layoutId: 'drawn-income', layoutName: '收入', layoutIcon: 'iconReturnMoneyRecord', entity: 'ReturnMoneyRecord', draw: income },
    { layoutId: 'drawn-spending', layoutName: '支出', layoutIcon: 'iconfeiyong', entity: 'e__fkjl', draw: spending },
    { layoutId: 'drawn-customer', layoutName: '新客户', layoutIcon: 'iconAccount', entity: 'Account', draw: newCustomer },
  ],
}
