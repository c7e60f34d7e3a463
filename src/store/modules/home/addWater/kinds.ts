import type { FilterCondition } from '@/core/condition.ts'
import { rq_diaobojilu, rq_fukuanjilu, rq_huikuanjilu, rq_zijinpd } from '@/services/home/bookkeeping.ts'
import { isQDM } from '@/utils/tools/client.ts'

/** Records that say how much money came in or went out, and when. */
export interface MoneyRecords {
  entity: string
  label: string
  amount: string
  date: string
}

/** What users write down about their money. The kinds differ in this alone. */
export interface MoneyKind extends MoneyRecords {
  /** Names the kind in addresses. */
  type: 'huikuan' | 'fukuan' | 'zhuanzhang' | 'pandian'
  /** As forms call it, and as lists do. */
  title: string
  name: string
  id: string
  /** The account; money that stays in the house has one that it leaves, and one that gets it. */
  accounts: readonly string[]
  /** What it was for. */
  reason?: string
  note: string
  /** Stands for a note that nobody wrote. */
  usualNote: string
  /** Points at the profit row of the month. */
  month?: string
  sign?: 'income' | 'expense'
  /** A page of them, as they are read. */
  list: typeof rq_huikuanjilu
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
  accounts: ['c__shoukuanzhanghu'],
  reason: 'c__shoukuanleixing',
  note: 'remark',
  usualNote: '收入',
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
  accounts: ['c__zhanghu'],
  reason: 'c__zhichuleixing',
  note: 'c__zhaiyao',
  usualNote: '支出',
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
    accounts: ['c__huichuzhanghu', 'c__huiruzhanghu'],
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
    accounts: ['c__guanlianzijinzhanghu'],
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
