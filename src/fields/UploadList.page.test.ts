/*
 * Taps the delete button in quick pairs and checks that each pair removes exactly one photo and
 * never calls add.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, ref } from 'vue'
import type { FieldFile } from './control.ts'
import UploadList from './UploadList.vue'
import { createFinger } from '../../test/finger.ts'

test('two quick taps remove one photo, and begin nothing else; whoever means the next one, too, removes that', async () => {
  const files = ref<FieldFile[]>(['a', 'b'].map(path => ({ address: `${path}.png`, path })))
  const add = vi.fn(async () => [])
  const place = document.body.appendChild(document.createElement('div'))
  createApp(() => h(UploadList, {
    'pictures': true, add, 'modelValue': files.value, 'onUpdate:modelValue': (left: FieldFile[]) => { files.value = left },
  })).mount(place)
  const tap = createFinger()
  const first = page.getByRole('button', { name: '删除图片1' }).element()
  // The position is measured once, before anything is removed, so later taps land on whatever has
  // moved into that place.
  const { x, y, width, height } = first.getBoundingClientRect()
  const twice = async () => { for (const wait of [500, 200]) await tap([x + width / 2, y + height / 2], wait) }

  await twice()
  expect(files.value.map(({ path }) => path)).toEqual(['b'])
  // The second pair shows that ignoring a quick repeat does not block a later, deliberate removal:
  // b goes as well.
  await twice()
  expect([files.value, add.mock.calls]).toEqual([[], []])
})
