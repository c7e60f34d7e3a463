/*
 * Mounts the field in a real browser and checks that suggestions arriving during composition leave
 * the unfinished word alone, while tapping one replaces it.
 */
import { expect, test } from 'vitest'
import { cdp, page } from 'vitest/browser'
import { createApp, h, shallowRef } from 'vue'
import AidedValue from './AidedValue.vue'

test('a word that is being composed stays while finds arrive, and gives way to the one that is tapped', async () => {
  const value = shallowRef('')
  const answers: (() => void)[] = []
  // Each search stays pending until the test calls its stored resolver, so the answer can be made
  // to arrive in mid-composition.
  const find = (text: string) => new Promise<string[]>(resolve => answers.push(() => resolve([`${text}科技园`])))
  createApp(() => h(AidedValue<string>, {
    control: { name: 'address', entity: 'Account', label: '地址', type: 'location', g_value: value.value },
    find,
    linesOf: found => [found],
    onType: text => { value.value = text },
    onChoose: found => { value.value = found },
  })).mount(document.body.appendChild(document.createElement('div')))

  const field = page.getByLabelText('地址')
  await field.fill('杭')
  await expect.poll(() => answers.length).toBe(1)
  await cdp().send('Input.imeSetComposition', { text: 'zh', selectionStart: 2, selectionEnd: 2 })
  answers[0]!()
  const found = page.getByRole('button', { name: '杭科技园' })
  await expect.element(found).toBeVisible()
  await expect.element(field).toHaveValue('杭zh')
  // The field already shows 杭zh, but the composed letters must not have reached the model yet.
  expect(value.value).toBe('杭')
  await found.click()
  await expect.element(field).toHaveValue('杭科技园')
  expect(value.value).toBe('杭科技园')
})
