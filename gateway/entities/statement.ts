/*
 * Defines a virtual entity whose rows are worked out by `writeStatement` from the records that
 * move money. The field helper `money` is imported as `amount`, because the list of money entities
 * has the same name.
 */
import { writeStatement } from '../engine/ledger.ts'
import { datetime, define, mayRead, money as amount, reference, text } from '../engine/model.ts'
import { accounts } from './accounts.ts'
import { money } from './money.ts'

/**
 * Filters entity definitions, not rows, once on loading. A definition without `pays` leaves no
 * trace in the statement.
 */
const records = [...money, ...accounts].filter(({ pays }) => pays)

/** What every record did to the accounts. */
export const statement = define({
  name: 'e__szmx',
  label: '收支明细',
  code: '266',
  id: 'c__szmxId',
  nameField: 'c__NO',
  virtual: true,
  form: {
    收支明细: [
      text('c__NO', '单号'),
      reference('c__zhanghu', '账户', 'e__yhzh'),
      amount('c__shoukuanjine', '收(借方)'),
      amount('c__fukuanjine', '支(贷方)'),
      amount('c__zhanghuyue', '余额'),
      text('c__shouzhileixing', '类型'),
      text('c__zhaiyao', '摘要'),
      datetime('c__OperateTime', '操作时间', { length: 6 }),
    ],
  },
  columns: 'c__NO c__OperateTime c__zhanghu c__shoukuanjine c__fukuanjine c__zhanghuyue c__shouzhileixing c__zhaiyao',
  filters: 'c__OperateTime c__zhanghu c__shoukuanjine c__fukuanjine',
  search: 'c__NO c__zhaiyao',
  totals: 'c__shoukuanjine c__fukuanjine',
  rights: mayRead,
  // `make.rows` is handed over as a bare function, so it must work without `make` as its `this`.
  records: make => writeStatement(records, make.rows),
})
