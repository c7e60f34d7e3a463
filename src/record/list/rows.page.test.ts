import { expect, test } from 'vitest'
import { cardColumns } from './rows.ts'

test('the columns of a card share its width as their longest texts need it; a field with a line of its own needs neither', () => {
  const half = (name: string, type?: string) => ({ name, label: '金额', type, isHalf: true })
  const fields = [{ name: 'title', label: '客户' }, half('time'), half('owner'), half('phase'), { name: 'address', label: '地址' }, half('sum', 'money'), half('paid')]
  const record = { id: '1', title: '', time: '2026-12-23 06:13', owner: '郑浩然', phase: '', address: '杭州市滨江区江南大道', sum: '1234567', paid: '' }
  expect(cardColumns(fields, [record])).toBe('minmax(0, 11.6fr) minmax(0, 8.0fr)')
  expect(cardColumns(fields, [record], 19)).toBe('1fr')
  expect(cardColumns(fields, [])).toBe('minmax(0, 8.0fr) minmax(0, 8.0fr)')
})
