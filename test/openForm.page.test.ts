/*
 * Checks which changes of a field a form reports to its listeners, and that listeners which change
 * fields themselves cannot keep it busy for ever.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { manager, startAfresh } from './client.ts'
import { openForm } from './openForm.ts'
import type { OpenForm } from '@/record/openForm.ts'

let form: OpenForm

beforeEach(async () => {
  await startAfresh(manager)
  form = await openForm('Product')
})

test('the same value again is no change, unless the user chose it', () => {
  const heard: string[] = []
  form.onChange(({ field, cause, before }) => heard.push(`${field} ${cause}, was ${before.g_value as string}`))
  const unit = { g_value: '台', g_fieldValue: '1' }
  form.change({ field: 'productName' }, '电机')
  form.change({ field: 'productName' }, '电机')
  form.change({ field: 'c__danwei' }, unit)
  form.change({ field: 'c__danwei' }, unit, { cause: 'chosen' })
  form.change({ field: 'c__danwei' }, '台')
  form.change({ field: 'missing' }, '台')
  // Three of six changes are heard: an equal value counts only when chosen, a plain text equals
  // the value shown, and a missing field is passed over.
  expect(heard).toEqual(['productName entered, was ', 'c__danwei entered, was ', 'c__danwei chosen, was 台'])
})

test('changes that set off one another without end come to one', () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  form.onChange(({ field, control, chain }) => form.change({ field }, `${control.g_value as string}.`, { chain: chain + 1 }))
  form.change({ field: 'productName' }, '')
  form.change({ field: 'productName' }, '.')
  // The empty text changes nothing. The single dot starts the chain, which adds twenty more before
  // it is cut off with one error.
  expect(form.control({ field: 'productName' })!.g_value).toHaveLength(21)
  expect(failures).toHaveBeenCalledTimes(1)
  failures.mockRestore()
})
