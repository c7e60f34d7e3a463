import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createApp, defineComponent, h } from 'vue'
import { manager, startAfresh } from './client.ts'
import { PageHost, startPages } from '@/platform/index.ts'
import { universal } from '@/record/families/universal.ts'
import type { OpenForm } from '@/record/family.ts'
import { createOpenForm } from '@/record/openForm.ts'

let form: OpenForm

beforeAll(() => startPages([{ path: 'form', title: '表单' }], { home: () => 'form' }))

beforeEach(async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="app" style="position: fixed; inset: 0"></div>'
  const page = defineComponent(() => {
    form = createOpenForm({ family: universal, entity: 'Product', title: '产品', purpose: 'new', id: '' })
    return () => h('main')
  })
  await new Promise<void>(resolve => {
    createApp(PageHost, { name: 'TIV', load: async () => page, onReady: () => resolve() }).mount('#app')
  })
  await form.load()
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
  expect(heard).toEqual(['productName entered, was ', 'c__danwei entered, was ', 'c__danwei chosen, was 台'])
})

test('changes that set off one another without end come to one', () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  form.onChange(({ field, control, chain }) => form.change({ field }, `${control.g_value as string}.`, { chain: chain + 1 }))
  form.change({ field: 'productName' }, '')
  form.change({ field: 'productName' }, '.')
  expect(form.control({ field: 'productName' })!.g_value).toHaveLength(21)
  expect(failures).toHaveBeenCalledTimes(1)
  failures.mockRestore()
})
