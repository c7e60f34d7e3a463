import type { FilterCondition } from '@/core/condition.ts'
import type { ColumnRecord, ListCategory } from '@/services/universal/lists.ts'

interface BuiltIn {
  categories?: readonly ListCategory[]
  /** One more category, for whoever asked for this week's customers. It opens first. */
  ofThisWeek?: readonly ListCategory[]
  conditions?: readonly FilterCondition[]
  /** Its lists begin with this order, and not with the newest record. */
  order?: string
  columns?: ColumnRecord[]
  isUndated?: boolean
  /** A field that says "是" where cards leave the record out. */
  hiddenField?: string
  isAlone?: boolean
  isVoucher?: boolean
  /** Where its records show a code, in companies that hold conferences. */
  codePage?: string
  /** The entity that has the same customers outside of their pools, or inside. */
  counterpart?: string
  isPool?: boolean
}

const category = (filterName: string, condition: FilterCondition): ListCategory =>
  ({ filterName, filter: { type: 'AND', filters: [condition], children: [] } })

const disabled = (name: string, value: string) => category(name, { fieldName: 'isDisabled', operator: '=', value })
const applied = (name: string, value: string) =>
  category(name, { fieldName: 'applyStatus', operator: '=', value, type: 'picklist', filterType: 'AND' })

const entities: Partial<Record<string, BuiltIn>> = {
  Account: {
    counterpart: 'AccountPool',
    ofThisWeek: [{
      ...category('本周客户', { fieldName: 'createdOn', operator: '=', value: '$THIS_WEEK$', type: 'datetime', filterType: 'AND' }),
      isDefault: true,
    }],
    // Customers in a pool are listed with that.
    conditions: [{ fieldName: 'owningHighSea', type: 'reference', operator: '=', value: '$NULL$', filterType: 'AND' }],
  },
  AccountPool: {
    isPool: true,
    counterpart: 'Account',
    categories: [applied('未申领', '$NULL$'), applied('已申领', '$NOT_NULL$')],
  },
  User: {
    isAlone: true,
    categories: [{ ...disabled('在职', '0'), isDefault: true }, disabled('停用', '1')],
  },
  BusinessUnit: {
    isAlone: true,
    isUndated: true,
    hiddenField: 'c__shifouyincang',
    columns: [
      { fieldLabel: '部门名称', fieldName: 'name' },
      { fieldLabel: '部门保密', fieldName: 'c__bumenbaomi' },
      { fieldLabel: '部门代码', fieldName: 'unitCode' },
      { fieldLabel: '上级部门', fieldName: 'parentBusinessUnitId' },
      { fieldLabel: '部门属性', fieldName: 'c__bumenshuxing' },
      { fieldLabel: '详细描述', fieldName: 'description' },
    ],
  },
  e__szmx: { order: 'c__OperateTime' },
  e__kjpz: { isVoucher: true },
  e__xm: { codePage: 'sign-in-code' },
  e__yyjl: { codePage: 'entrance-code' },
  e__yyly: { codePage: 'share-copywriting' },
}

export const builtIn = (entity: string): BuiltIn => entities[entity] ?? {}
