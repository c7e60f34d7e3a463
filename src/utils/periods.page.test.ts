import { expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { periodAt, today } from './periods.ts'

vi.hoisted(() => vi.useFakeTimers({ now: new Date('2027-01-31T23:59:58') }))

test('a day ends at midnight sharp', () => {
  vi.advanceTimersByTime(1999)
  expect(today.value).toBe('2027-01-31')
  vi.advanceTimersByTime(1)
  expect(today.value).toBe('2027-02-01')
})

test('days, weeks and months move on with the day', () => {
  const periods = computed(() => [periodAt('day', -1), periodAt('week'), periodAt('week', 1), periodAt('month', -1)].map(({ from, to }) => `${from} ${to}`))
  today.value = '2028-02-29'
  expect(periods.value).toEqual(['2028-02-28 2028-02-28', '2028-02-28 2028-03-05', '2028-03-06 2028-03-12', '2028-01-01 2028-01-31'])
  today.value = '2027-01-03'
  expect(periods.value).toEqual(['2027-01-02 2027-01-02', '2026-12-28 2027-01-03', '2027-01-04 2027-01-10', '2026-12-01 2026-12-31'])
})
