import { define, type Entity } from '../../engine/model.ts'
import { rights } from './documents.ts'
import { usual } from './usual.ts'

/** The fields that came later, which the shop's older system has not. */
const newer = ['c__wanglaidanwei', 'c__shijishoukuan', 'c__shijifukuan']

const without = (entity: Entity, names: readonly string[]) => ({
  ...entity, form: Object.fromEntries(Object.entries(entity.form).map(([title, fields]) => [title, fields.filter(({ name }) => !names.includes(name))])),
})

const costs = [
  ['茶叶采购尾款', '1'], ['顺丰快递费', '2'], ['店内茶点与耗材', '3'], ['店员工资', '4'], ['店铺水电费', '5'],
] as const

/** What the shop takes in and spends. */
export const money = [
  define({ ...without(usual('ReturnMoneyRecord'), newer), rights }),
  define({
    ...without(usual('e__fkjl'), newer),
    rights,
    records: make => usual('e__fkjl').records!(make).map(({ c__shijifukuan: _isPaid, ...payment }, index) => {
      const [c__zhaiyao, c__zhichuleixing] = costs[index % costs.length]!
      return {
        ...payment,
        c__zhaiyao,
        // Somebody left the type out, and one has its invoice already.
        c__zhichuleixing: index === 1 ? '' : c__zhichuleixing,
        c__yikaipiao: index === 2 ? '1' : '0',
        c__zhichujine: make.amount(1, c__zhichuleixing === '4' ? 60 : 12),
      }
    }),
  }),
]
