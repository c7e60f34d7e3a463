import type { PicklistKey } from '../../login/picklists.ts'
import type { FilterCondition } from '@/core/condition.ts'
import type { FormControl } from '@/fields/control.ts'
import { rq_diaobojilu, rq_fukuanjilu, rq_huikuanjilu, rq_zijinpd } from '@/services/home/bookkeeping.ts'
import { isQDM } from '@/utils/tools/client.ts'

/** Records that say how much money came in or went out, and when. */
export interface MoneyRecords {
  entity: string
  label: string
  amount: string
  date: string
}

/** What a form asks besides amount, accounts, date, pictures and note. */
export interface MoneyField extends Pick<FormControl, 'name' | 'label' | 'type' | 'to' | 'nameField' | 'showFields' | 'hidden' | 'narrows'> {
  /** Where the phone keeps its choices. A new record starts with the first. */
  choices?: PicklistKey
  /** Companies have the older fields or the newer ones. */
  since?: 'older' | 'newer'
}

/** What users write down about their money. The kinds differ in this alone. */
export interface MoneyKind extends MoneyRecords {
  /** Names the kind in addresses. */
  type: 'huikuan' | 'fukuan' | 'zhuanzhang' | 'pandian'
  /** As forms call it, and as lists do. */
  title: string
  name: string
  id: string
  /** The account, and how the form calls it; money that stays in the house has one that it leaves, and one that gets it. */
  accounts: Readonly<Record<string, string>>
  /** How the form calls what is in the account. */
  balance?: string
  /** What is there is compared with that. */
  isCount?: true
  /** The first field says what it was for. */
  fields: readonly MoneyField[]
  note: string
  /** Stands for a note that nobody wrote. */
  usualNote: string
  /** What a new record has besides, whatever the user says. */
  starts?: Readonly<Record<string, string>>
  /** The server dates the others, where the user did not. */
  isAlwaysDated?: boolean
  /** Points at the profit row of the month. */
  month?: string
  sign?: 'income' | 'expense'
  /** A page of them, as they are read. */
  list: typeof rq_huikuanjilu
}

const counterparty: MoneyField = {
  name: 'c__wanglaidanwei', label: '往来单位', type: 'reference', since: 'newer',
  to: 'e__wldw', nameField: 'c__wanglaidanweimingcheng', showFields: 'c__wanglaidanweimingcheng',
}

const receipt: MoneyKind = {
  type: 'huikuan',
  title: '收入',
  name: '回款',
  entity: 'ReturnMoneyRecord',
  label: '回款记录',
  id: 'returnMoneyRecordId',
  amount: 'actualAmount',
  date: 'receivedDate',
  accounts: { c__shoukuanzhanghu: '收款账户' },
  balance: '余额',
  fields: [
    { name: 'c__shoukuanleixing', label: '收款类型', type: 'picklist', choices: 'uni_sklx' },
    { name: 'returnMoneyPhase', label: '回款期次', type: 'picklist', choices: 'uni_hkqc', hidden: true },
    { name: 'paymentMethod', label: '付款方式', type: 'picklist', choices: 'uni_fkfs', hidden: true },
    {
      name: 'accountId', label: '关联客户', type: 'reference', since: 'older', to: 'Account', nameField: 'accountName', showFields: 'accountName',
      narrows: [{ associateField: 'orderId', relationField: 'accountId' }],
    },
    { name: 'orderId', label: '关联订单', type: 'reference', since: 'older', to: 'SalesOrder', nameField: 'c__NOM', showFields: 'c__NOM,total' },
    counterparty,
    { name: 'c__shijishoukuan', label: '实际收款', type: 'picklist', choices: 'uni_sjsk', since: 'newer' },
  ],
  note: 'remark',
  usualNote: '收入',
  isAlwaysDated: true,
  month: 'c__guanlianlirunfenxibiao',
  sign: 'income',
  list: rq_huikuanjilu,
}

export const payments: MoneyKind = {
  type: 'fukuan',
  title: '支出',
  name: '付款',
  entity: 'e__fkjl',
  label: '付款记录',
  id: 'c__fkjlId',
  amount: 'c__zhichujine',
  date: 'c__zhichuriqi',
  accounts: { c__zhanghu: '付款账户' },
  balance: '余额',
  fields: [
    { name: 'c__zhichuleixing', label: '支出类型', type: 'picklist', choices: 'uni_fklx' },
    counterparty,
    { name: 'c__shijifukuan', label: '实际付款', type: 'picklist', choices: 'uni_sjfk', since: 'newer' },
  ],
  note: 'c__zhaiyao',
  usualNote: '支出',
  starts: { c__yikaipiao: '0' },
  month: 'c__lirunbiao',
  sign: 'expense',
  list: rq_fukuanjilu,
}

export const moneyKinds: readonly MoneyKind[] = [
  receipt,
  payments,
  {
    type: 'zhuanzhang',
    title: '转账',
    name: '转账',
    entity: 'e__zjtb',
    label: '资金调拨',
    id: 'c__zjtbId',
    amount: 'c__tiaobojine',
    date: 'c__tiaoboriqi',
    accounts: { c__huichuzhanghu: '汇出:', c__huiruzhanghu: '汇入:' },
    fields: [],
    note: 'c__beizhu',
    usualNote: '资金调拨',
    list: rq_diaobojilu,
  },
  {
    type: 'pandian',
    title: '盘点',
    name: '盘点',
    entity: 'e__zjpd',
    label: '资金盘点',
    id: 'c__zjpdId',
    amount: 'c__shijizhanghujine',
    date: 'c__pandianriqi',
    accounts: { c__guanlianzijinzhanghu: '资金账户' },
    balance: '账号余额',
    isCount: true,
    fields: [],
    note: 'c__beizhu',
    usualNote: '资金盘点',
    month: 'c__guanlianlirunbiao',
    list: rq_zijinpd,
  },
]

/** Two editions keep what comes in elsewhere. */
export const receipts = (): MoneyRecords => isQDM()
  ? { entity: 'e__skjl', label: '收款记录', amount: 'c__shoukuanjine', date: 'c__shoukuanriqi' }
  : receipt

/** From the first day to the last one. */
export const ofPeriod = ({ date }: Pick<MoneyRecords, 'date'>, from: string, to: string): FilterCondition[] =>
  [{ fieldName: date, operator: '>=', value: from }, { fieldName: date, operator: '<=', value: to }]
