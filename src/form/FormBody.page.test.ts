/*
 * Submits a form twice and looks at which sections open: first with a required name missing and a
 * picture still uploading, then with the name filled in.
 */
import { expect, test } from 'vitest'
import { createApp, effectScope } from 'vue'
import { newControl, newSection } from './controls.ts'
import { createForm } from './form.ts'
import FormBody from './FormBody.vue'
import { findMistakes } from './mistakes.ts'

test('a form that was not saved shows what is missing, and photos on their way only if nothing is', async () => {
  // The scope gives the form's effects an owner, as no component creates it.
  const form = effectScope().run(createForm)!
  const photos = newControl({ name: 'photos', label: '照片', type: 'picture', g_value: [{ address: '', path: '', upload: 'running' }] })
  const name = newControl({ name: 'name', label: '名称', type: 'text', req: true })
  form.sections = [newSection('现场', [photos]), newSection('产品', [name])]
  const body = createApp(FormBody, { form }).mount(document.createElement('div')) as InstanceType<typeof FormBody>

  async function openedBySaving() {
    // All sections are closed first, so one that is open afterwards was opened by `submit`.
    for (const section of form.sections) section.isOpen = false
    await body.submit(async () => findMistakes(form) && null)
    return form.sections.filter(({ isOpen }) => isOpen).map(({ title }) => title)
  }
  expect(await openedBySaving()).toEqual(['产品'])
  // With the name there, the running upload is all that still holds the form back.
  form.change({ field: 'name' }, '电机')
  expect(await openedBySaving()).toEqual(['现场'])
})
