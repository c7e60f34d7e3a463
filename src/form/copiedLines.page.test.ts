import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, effectScope, h } from 'vue'
import { newControl } from './controls.ts'
import { createForm } from './form.ts'
import FormBody from './FormBody.vue'
import FormLines from './FormLines.vue'
import { createLines } from './lines.ts'
import { pause } from '@/platform/index.ts'

test('copies of a line have the price that its product has yet to bring: one for each tap, and none of a line that is gone by then', async () => {
  const form = effectScope().run(createForm)!
  const group = createLines(form, { title: '明细', newControls: () => [newControl({ name: 'price', label: '单价', type: 'text', req: true })] })
  form.groups = [group]
  const lines = [group.add(), group.add()]
  let arrive = () => {}
  const arrived = new Promise<void>(resolve => { arrive = resolve })
  let tries = 0
  form.plan('price', 0, async () => {
    await arrived
    // The first answer gets lost.
    if (++tries === 1) return null
    return () => lines.forEach(({ key: line }) => form.change({ field: 'price', line }, '1178'))
  })
  document.body.innerHTML = '<div id="phone"></div>'
  createApp({ render: () => h(FormBody, { form }, () => h(FormLines, { group })) }).mount('#phone')

  const tap = (name: string, index = 0) => (page.getByRole('button', { name }).nth(index).element() as HTMLElement).click()
  for (const line of [0, 0, 1]) {
    tap('复制', line)
    // The page has moved under the finger of those who tap twice.
    tap('新增一项')
    await pause(400)
  }
  group.remove(lines[1]!)
  await expect.poll(() => document.body.innerText).toContain('复制布局中')
  arrive()
  await expect.poll(() => group.list.map(({ controls }) => controls[0]!.g_value)).toEqual(['1178', '1178', '1178'])
})
