/*
 * Runs `isSettled` over a table of entity, field and cause. A row is tried with a value, for the
 * answer it names, and then emptied, which must give false whatever the cause.
 */
import { expect, test } from 'vitest'
import { isSettled } from './settledFields.ts'
import type { FormControl } from '@/fields/control.ts'

test.each([
  ['e__ckjlmx', 'c__danjia', 'mappedByChoice', true],
  ['e__ckjlmx', 'c__danjia', 'entered', false],
  ['e__ckjlmx', 'c__shuliang', 'mappedByChoice', false],
  ['e__cgddmx', 'c__danjia', 'stored', false],
  ['e__kctb', 'c__jibendanwei', 'stored', true],
  ['e__kctb', 'c__jibendanwei', 'default', false],
  ['e__cxd', 'c__chanpinmingcheng', 'mapped', true],
  ['e__ckjlmx', 'c__dingdanmingxi', 'chosen', true],
  ['e__ckjlmx', 'c__dingdanmingxi', 'cascadedByChoice', false],
  ['e__rkjlmx', 'c__caigoumingxi', 'cascadedByChoice', true],
] as const)('in %s, %s that is %s is settled: %s', (entity, name, cause, isLocked) => {
  // The type has to be `reference`: causes listed under `also`, such as `chosen`, settle no other
  // type.
  const control = { entity, name, type: 'reference', g_fieldValue: '1' } as FormControl
  expect(isSettled(control, cause)).toBe(isLocked)
  expect(isSettled({ ...control, g_fieldValue: '' }, cause)).toBe(false)
})
