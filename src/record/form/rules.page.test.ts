/*
 * Pins down how rule actions change the controls and which value of a control the rules compare.
 * The controls are bare objects with just the properties that the functions read, so no form or
 * server takes part.
 */
import { expect, test } from 'vitest'
import { applyRules, comparedValues } from './rules.ts'
import type { FormControl } from '@/fields/control.ts'
import type { RuleAction } from '@/services/universal/forms.ts'

const actions: RuleAction[] = [
  { type: 'readonly', impactFields: ['first', 'second'] },
  { type: 'require', impactFields: ['second'] },
  { type: 'hide', impactFields: ['second', 'missing'] },
  { type: 'error', additionalContent: { errorMessage: '甲' } },
  { type: 'error', additionalContent: { errorMessage: '乙' } },
]

// What becomes of a field in the first section, and of one in the second.
test.each([
  ['everywhere', 'access', 'access req hidden'],
  ['firstSection', 'access', 'hidden'],
  ['messages', '', ''],
] as const)('rules that count "%s"', (effects, ...changed) => {
  const controls = ['first', 'second'].map(name => ({ name }) as FormControl)
  // Messages are returned in all three modes, even where no control is touched.
  expect(applyRules(actions, controls, effects, controls.slice(0, 1))).toBe('甲\n乙')
  // Keys appear in the order they were first assigned, so 'access req hidden' follows the actions:
  // readonly, require, hide. With 'firstSection', the second control lies outside `first` and only
  // the hiding reaches it.
  expect(controls.map(({ name: _name, ...flags }) => Object.keys(flags).join(' '))).toEqual(changed)
})

test('what the user may not change is not saved because a rule locks it, too', () => {
  const control = { name: 'first', access: 'locked' } as FormControl
  applyRules(actions, [control], 'everywhere')
  expect(control.access).toBe('locked')
})

test.each([
  ['stored', { picklist: 'id', reference: 'id', referencelist: 'id', text: 'name' }],
  ['shown', { picklist: 'name', reference: 'name', referencelist: 'id', text: 'name' }],
] as const)('rules that compare what is %s', (values, compared) => {
  const controls = Object.keys(compared).map(type => ({ name: type, type, g_value: 'name', g_fieldValue: 'id' }) as FormControl)
  expect(comparedValues(controls, values)).toEqual(compared)
})

test('rules compare a phone number without what came with it', () => {
  const typed = '\u202a0571-88880000\u202c '
  const control = { name: 'phone', type: 'phone', g_value: typed, g_fieldValue: typed } as FormControl
  // `g_value` would come back with its direction marks and trailing space, so the expected text
  // shows that phones go through `sentText` even under 'shown'.
  expect(comparedValues([control], 'shown')).toEqual({ phone: '0571-88880000' })
})
