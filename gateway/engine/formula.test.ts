/*
 * Checks that compute keeps precedence, order and signs, and throws on formulas it cannot read.
 */
import { expect, test } from 'vitest'
import { compute } from './formula.ts'

/**
 * `none` counts as 0, so `count / none` divides by zero.
 */
const values = { price: '2.50', count: '4', none: '' }

test.each([
  ['={price}*{count}', 10],
  ['count - 1 - 1', 2],
  ['2 + count * (price - 0.5) / 4', 4],
  ['-price + none', -2.5],
  ['count / none', 0],
])('%s gives %d', (formula, result) => expect(compute(formula, values)).toBe(result))

test.each(['price +', '(price', 'price count', 'unknown', 'process.exit()'])('%s is refused', formula =>
  expect(() => compute(formula, values)).toThrow())
