import { expect, test } from 'vitest'
import { _changeFormatCell, type CellValue } from './cellText.ts'

const plain = { type: '', decimal: 0, unit: '', template: '', thousand: false, timemode: '' } as const

type Column = Parameters<typeof _changeFormatCell>[1]

const column = (base: object, { replaces = { types: [], str: '' }, prefix_str = '', textencry = false } = {}) => ({
  format: { base: { ...plain, ...base }, replaces, prefix_str, suffix_str: '' }, column: { textencry },
}) as unknown as Column

test.each<[CellValue, Column, string]>([
  [1234.5, column({ type: 'numerical', decimal: 2, thousand: true, unit: '元' }), '1,234.50元'],
  ['-1.0005', column({ type: 'numerical' }), '-1.001'],
  [0.07, column({ type: 'percent' }), '7%'],
  [0.1234, column({ type: 'percent', decimal: 1 }), '12.4%'],
  ['2026年3月5日 8:30', column({ type: 'time', timemode: 'yyyy/MM/dd HH:mm' }), '2026/03/05 08:30'],
  [null, column({}, { replaces: { types: ['null'] as never[], str: '无' } }), '无'],
  ['张三', column({}, { textencry: true, prefix_str: '客户 ' }), '客户 **'],
  [undefined, column({ type: 'numerical' }), ''],
])('%j reads %#', (value, format, expected) => {
  expect(_changeFormatCell(value, format)).toBe(expected)
})
