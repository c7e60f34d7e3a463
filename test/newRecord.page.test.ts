/*
 * Checks that overlapping calls of newRecord open one form at most, and that each call tells by
 * its result whether it opened one.
 */
import { expect, test } from 'vitest'
import { manager, startAfresh } from './client.ts'
import { currentPage, navigateBack, startPages } from '@/platform/index.ts'
import { pages } from '@/record/route/pages.ts'
import { newRecord } from '@/record/route/showRecord.ts'

const form = pages.universal.form.slice(1)

test('a quick second tap opens one form, and whoever goes back at once finds none', async () => {
  await startAfresh(manager)
  startPages([{ path: 'list', title: '' }, { path: form, title: '' }], { home: () => 'list' })
  // Both calls begin before either is awaited, as with a quick double tap.
  const taps = [newRecord('SalesOrder', '订单'), newRecord('SalesOrder', '订单')]
  expect((await Promise.all(taps)).filter(Boolean)).toHaveLength(1)
  expect(currentPage.value?.route.path).toBe(form)

  const late = newRecord('Contact', '联系人')
  // Leaves while the call is still under way, which then has to give up.
  navigateBack()
  expect(await late).toBe(false)
  expect(currentPage.value?.route.path).toBe('list')
})
