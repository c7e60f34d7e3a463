/*
 * Declares the vouchers and their entries, both generated from the same first 40 rows of
 * ReturnMoneyRecord. Each payment makes one voucher, and each voucher gets one entry for every
 * item of bookings.
 */
import type { Maker } from '../engine/maker.ts'
import { autonumber, date, define, int, money, reference, text } from '../engine/model.ts'

/** What a payment from a customer books: the bank gets what the customer owed. */
const bookings = [['收到货款', '1002 银行存款', 'c__jiefang'], ['收到货款', '1122 应收账款', 'c__daifang']] as const

export const vouchers = [
  define({
    name: 'e__kjpz',
    label: '会计凭证',
    code: '230',
    id: 'c__kjpzId',
    nameField: 'c__pingzhenghao',
    form: {
      凭证信息: [
        autonumber('c__pingzhenghao', '凭证号'),
        date('c__pingzhengriqi', '凭证日期', { req: true }),
        int('c__fujianshu', '附件张数'),
        reference('c__kehu', '往来客户', 'Account', { wide: true }),
      ],
    },
    card: ['c__pingzhenghao', 'c__kehu', 'c__pingzhengriqi c__fujianshu'],
    columns: 'c__pingzhenghao c__pingzhengriqi c__kehu c__fujianshu',
    filters: 'c__pingzhenghao c__pingzhengriqi c__kehu',
    search: 'c__pingzhenghao',
    lines: { entity: 'e__kjpzmx', reference: 'c__pingzheng' },
    rights: { clerk: { sees: 'nothing', may: [] } },
    // Numbers fall as the index rises: the first payment gets 记-0040 and the fortieth 记-0001. The
    // 40 belongs together with the limit in payments.
    records: make => payments(make).map((payment, index) => ({
      c__pingzhenghao: `记-${String(40 - index).padStart(4, '0')}`,
      c__pingzhengriqi: payment.receivedDate!,
      c__fujianshu: '2',
      c__kehu: payment.accountId!,
      createdOn: payment.createdOn!,
    })),
  }),
  define({
    name: 'e__kjpzmx',
    label: '会计凭证明细',
    code: '231',
    id: 'c__kjpzmxId',
    nameField: 'c__zhaiyao',
    form: {
      分录: [
        text('c__zhaiyao', '摘要', { req: true }),
        text('c__kemu', '会计科目', { req: true }),
        money('c__jiefang', '借方金额'),
        money('c__daifang', '贷方金额'),
        reference('c__pingzheng', '凭证', 'e__kjpz', { readOnly: true }),
      ],
    },
    columns: 'c__zhaiyao c__kemu c__jiefang c__daifang',
    search: 'c__zhaiyao c__kemu',
    rights: { clerk: { sees: 'nothing', may: [] } },
    // Finds the payment by the voucher's index, which holds only while vouchers are made one for
    // each payment and in the same order. The computed key puts the same amount on the debit side
    // of one entry and the credit side of the other, so 1200 received balances as 1200 against
    // 1200.
    records: make => make.rows('e__kjpz').flatMap((voucher, index) => bookings.map(([c__zhaiyao, c__kemu, side]) => ({
      c__zhaiyao, c__kemu, [side]: payments(make)[index]!.actualAmount!, c__pingzheng: voucher.c__kjpzId!,
    }))),
  }),
]

/**
 * Standing below vouchers is fine as long as the generators run after this module has loaded.
 */
const payments = (make: Maker) => make.rows('ReturnMoneyRecord').slice(0, 40)
