/*
 * Runs stockQuestions on small documents built from plain name-and-value records and compares the
 * quantity, product and warehouse that it asks about. The table covers new documents, where no row
 * counts as stored, so the running totals begin at zero. The last test gives the controls a
 * sentBefore as well, so that what a stored document took earlier is set off against what it takes
 * now.
 */
import { expect, test } from 'vitest'
import { stockQuestions } from './stockQuestions.ts'
import type { FormControl } from '@/fields/control.ts'
import { entryOf } from '@/fields/serialNumbers/entries.ts'

type Values = Record<string, string>

/**
 * stockQuestions takes a product only from a control of type reference. c__chanpinmingcheng is not
 * listed, so 'its name' in the e__cgth case is passed over and the product comes from c__chanpin.
 */
const references = ['c__chanpin', 'c__wuliao', 'c__tiaobochanpin', 'c__cangku', 'c__lingliaocangku', 'c__tiaochucangku']

const controls = (values: Values) => Object.entries(values).map(([name, g_fieldValue]) =>
  ({ name, g_fieldValue, type: references.includes(name) ? 'reference' : 'text' }) as FormControl)

const tea = { c__chanpin: 'tea', c__cangku: 'main' }
const tins = { c__wuliao: 'tin', c__lingliaocangku: 'main' }

// Quantities add up per warehouse and product: 0.1 tea, then 5 tin, then 0.1 + 0.2 = 0.3 tea,
// which needs the rounding to six decimals. An empty rate counts as 1. The entry for e__zzd names
// no rate, so its 10 stays 10 despite the rate of 10 in the line.
test.each<[what: string, entity: string, header: Values, lines: Values[], asked: string[]]>([
  ['each unit holds so many', 'e__ckjl', {}, [
    { ...tea, c__shuliang: '2', c__danweihuansuanlv: '10' },
    { ...tea, c__cangku: 'shop', c__shuliang: '3', c__danweihuansuanlv: '1' },
  ], ['20 tea main', '3 tea shop']],
  ['without a rate a unit is one', 'e__ckjl', {}, [{ ...tea, c__shuliang: '2', c__danweihuansuanlv: '' }], ['2 tea main']],
  ['lines ask for what those above them take', 'e__ckjl', {}, [
    { ...tea, c__shuliang: '0.1' }, { ...tea, c__chanpin: 'tin', c__shuliang: '5' }, { ...tea, c__shuliang: '0.2' },
  ], ['0.1 tea main', '5 tin main', '0.3 tea main']],
  ['goods that go back to the supplier', 'e__cgth', { c__shuliang: '99' }, [
    { ...tea, c__chanpinmingcheng: 'its name', c__shuliang: '9', c__tuihuoshuliang: '4' },
  ], ['4 tea main']],
  ['parts of what is put together', 'e__zzd', { c__shuliang: '5' }, [
    { ...tins, c__lingliaoshuliang: '10', c__danweihuansuanlv: '10' },
  ], ['10 tin main']],
  ['goods that change their place', 'e__kctb', {
    c__tiaobochanpin: 'tea', c__tiaoboshuliang: '7', c__tiaochucangku: 'main', c__tiaorucangku: 'shop',
  }, [], ['7 tea main']],
  ['goods that arrive', 'e__rkjl', {}, [{ ...tea, c__shuliang: '2' }], []],
])('the stock is asked: %s', (_what, entity, header, lines, asked) => {
  const questions = stockQuestions(entity, controls(header), lines.map(controls))
  expect(questions.map(({ num, productId, warehouseId }) => `${num} ${productId} ${warehouseId}`)).toEqual(asked)
})

test('a stored document asks only for what it takes besides', () => {
  // Fields missing from `stored` count as unchanged, since `now` fills them in. A field named only
  // in `stored` would get no control and be lost.
  const line = (stored: Values, now: Values) => controls({ ...tea, ...now })
    .map(control => ({ ...control, sentBefore: { ...tea, ...now, ...stored }[control.name] }))
  // The third line counts as new. With fewer lines, lines[2] is undefined and every row is stored.
  const asked = (...lines: FormControl[][]) => stockQuestions('e__ckjl', [], lines, row => row !== lines[2]).map(({ num }) => num)
  // The stored rows give back 20 + 5 first, so the total starts at -25: -25 + 20 = -5, -5 + 8 = 3,
  // 3 + 2 = 5.
  expect(asked(line({}, { c__shuliang: '20' }), line({ c__shuliang: '5' }, { c__shuliang: '8' }), line({}, { c__shuliang: '2' }))).toEqual([-5, 3, 5])
  // The earlier 20 came out of 'shop', so 'main' gets no credit and is asked for all 20.
  expect(asked(line({ c__cangku: 'shop' }, { c__shuliang: '20' }))).toEqual([20])
  const numbers = JSON.stringify(['A', 'B'].map(name => entryOf(name)))
  // A list of serial numbers counts its entries: two lines of two start the total at -4, then -4 +
  // 2 = -2 and -2 + 3 = 1.
  expect(asked(line({ c__shuliang: numbers }, { c__shuliang: '2' }), line({ c__shuliang: numbers }, { c__shuliang: '3' }))).toEqual([-2, 1])
})
