/*
 * Pins the text of a cell for numbers, percentages, dates, empty values and masks. `column` fills
 * in a neutral format, so each case names just the settings it is about.
 */
import { expect, test } from 'vitest'
import { _changeFormatCell, type CellValue } from './cellText.ts'

const plain = { type: '', decimal: 0, unit: '', template: '', thousand: false, timemode: '' } as const

type Column = Parameters<typeof _changeFormatCell>[1]

const column = (base: object, { replaces = { types: [], str: '' }, prefix_str = '', textencry = false } = {}) => ({
  format: { base: { ...plain, ...base }, replaces, prefix_str, suffix_str: '' }, column: { textencry },
}) as unknown as Column

// Percentages round up, so 12.34 with one decimal reads 12.4%. A 0 with a unit has become the text
// 0元 before replacements are looked up, so it is not taken for empty. The mask covers 张三 but
// leaves the prefix readable.
test.each<[CellValue, Column, string]>([
  [1234.5, column({ type: 'numerical', decimal: 2, thousand: true, unit: '元' }), '1,234.50元'],
  ['-1.0005', column({ type: 'numerical' }), '-1.001'],
  [0.07, column({ type: 'percent' }), '7%'],
  [0.1234, column({ type: 'percent', decimal: 1 }), '12.4%'],
  ['2026年3月5日 8:30', column({ type: 'time', timemode: 'yyyy/MM/dd HH:mm' }), '2026/03/05 08:30'],
  [null, column({}, { replaces: { types: ['null'] as never[], str: '无' } }), '无'],
  ['张三', column({}, { textencry: true, prefix_str: '客户 ' }), '客户 **'],
  [0, column({ type: 'numerical', unit: '元' }, { replaces: { types: ['0'] as never[], str: '无' } }), '0元'],
  ['', column({ type: 'time', timemode: 'yyyy' }, { replaces: { types: ['string'] as never[], str: '未定' } }), '未定'],
  // As sums of fractions are.
  [5.6e-17, column({ type: 'numerical', decimal: 2 }), '0.00'],
  [undefined, column({ type: 'numerical' }), ''],
])('%j reads %#', (value, format, expected) => {
  expect(_changeFormatCell(value, format)).toBe(expected)
})
