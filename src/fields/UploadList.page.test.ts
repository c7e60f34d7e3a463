import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, ref } from 'vue'
import type { FieldFile } from './control.ts'
import UploadList from './UploadList.vue'

test('two quick taps remove one photo, and begin nothing else; whoever means the next one, too, removes that', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const files = ref<FieldFile[]>(['a', 'b'].map(path => ({ address: `${path}.png`, path })))
  const add = vi.fn(async () => [])
  createApp(() => h(UploadList, {
    'pictures': true, add, 'modelValue': files.value, 'onUpdate:modelValue': (left: FieldFile[]) => { files.value = left },
  })).mount(document.body.appendChild(document.createElement('div')))
  const tap = (name: string) => {
    (page.getByRole('button', { name }).element() as HTMLElement).click()
    return vi.advanceTimersByTimeAsync(200)
  }

  for (const name of ['删除图片1', '删除图片1']) await tap(name)
  expect(files.value.map(({ path }) => path)).toEqual(['b'])
  for (const name of ['删除图片1', '添加图片']) await tap(name)
  expect([files.value, add.mock.calls]).toEqual([[], []])
})
