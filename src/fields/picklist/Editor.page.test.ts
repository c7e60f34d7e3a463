/*
 * Mounts the editor with its first option chosen, taps that option again and then the other one,
 * and compares what `onChange` received.
 */
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import Editor from './Editor.vue'

test.each([
  ['a required choice stays as it is', true, []],
  ['an optional one is taken back', false, [[{ g_value: '', g_fieldValue: '' }]]],
])('when what is chosen is tapped again, %s', (_what, req, changes) => {
  const onChange = vi.fn()
  const options = [{ lable: '上门拜访', value: '1' }, { lable: '电话拜访', value: '2' }]
  const control = { name: 'way', entity: '', label: '拜访方式', type: 'picklist', req, g_pickListOptions: options, g_value: '上门拜访', g_fieldValue: '1' }
  const place = document.createElement('div')
  createApp(Editor, { control, onChange }).mount(place)
  const [chosen, other] = place.querySelectorAll('button')
  chosen!.click()
  // All calls so far are compared, so an empty list proves that the first tap changed nothing.
  // This has to come before the second tap.
  expect(onChange.mock.calls).toEqual(changes)
  other!.click()
  expect(onChange).toHaveBeenLastCalledWith({ g_value: '电话拜访', g_fieldValue: '2' })
})
