/*
 * Has the browser lay out the columns that `cardColumns` describes and compares their widths in
 * pixels. The gap of 12 comes off the card's width first.
 */
import { expect, test } from 'vitest'
import { cardColumns } from './rows.ts'

/** In pixels, with letters of 13. */
function widthsIn(card: number, columns: string) {
  document.body.innerHTML = `<div style="display: grid; width: ${card}px; gap: 12px; line-height: 20px; --space-2: 8px; grid-template-columns: ${columns}"></div>`
  return getComputedStyle(document.querySelector('div')!).gridTemplateColumns.split(' ').map(width => Math.round(parseFloat(width)))
}

test('the columns of a card share its width as their longest texts need it; a field with a line of its own needs neither', () => {
  const half = (name: string, type?: string) => ({ name, label: '金额', type, isHalf: true })
  const fields = [{ name: 'title', label: '客户' }, half('time'), half('owner'), half('phase'), { name: 'address', label: '地址' }, half('sum', 'money'), half('paid')]
  const record = { id: '1', title: '', time: '2026-12-23 06:13', owner: '郑浩然', phase: '', address: '杭州市滨江区江南大道', sum: '1234567', paid: '' }
  // The time needs 9.6 letters and its label 2, the other column the least of 8. So 292 pixels are
  // shared as 11.6 to 8.
  expect(widthsIn(304, cardColumns(fields, [record]))).toEqual([173, 119])
  // Where the time goes below its day, the others keep their room.
  const withTime = fields.map(field => field.name === 'time' ? { ...field, type: 'datetime' } : field)
  // By its share the second column would get 101 pixels, but its minimum is 8 × 0.65 × 20 + 8 =
  // 112; the first takes the remaining 136.
  expect(widthsIn(260, cardColumns(withTime, [record]))).toEqual([136, 112])
  // Both together need 11.6 + 8 = 19.6, more than the room of 19.
  expect(cardColumns(fields, [record], 19)).toBe('1fr')
  // Without records both stay at 8 and halve the 292 pixels.
  expect(widthsIn(304, cardColumns(fields, []))).toEqual([146, 146])
})
