/*
 * Gives tests a form without its interface. The page host is mounted once, when this module loads,
 * and holds an empty page. openForm leaves a function in `create` and navigates; the page calls it
 * in its setup, and the form comes back through a promise.
 */
import { createApp, defineComponent, h } from 'vue'
import { keepWaiting, tapSlowly } from './client.ts'
import { navigateTo, PageHost, reLaunch, startPages } from '@/platform/index.ts'
import { universal } from '@/record/families/universal.ts'
import { createOpenForm, type OpenForm } from '@/record/form/openForm.ts'

let create = () => {}
const page = defineComponent(() => {
  // Runs during setup, where Vue's hooks and watchers find a component to belong to.
  create()
  return () => h('main')
})

document.body.innerHTML = '<div id="app" style="position: fixed; inset: 0"></div>'
tapSlowly(window)
keepWaiting(window)
startPages([{ path: 'form', title: '表单' }], { home: () => 'form' })
const mounted = new Promise<void>(resolve => {
  createApp(PageHost, { name: 'TIV', load: async () => page, onReady: () => resolve() }).mount('#app')
})

interface Opened extends Partial<Pick<OpenForm, 'purpose' | 'id' | 'family' | 'step' | 'parent'>> {
  /** The one before stays open, as that of a colleague. */
  isSecond?: boolean
}

/** A form without what its page draws. The one before is closed. */
export async function openForm(entity: string, { purpose = 'new', id = '', family = universal, step, parent, isSecond }: Opened = {}) {
  await mounted
  const form = await new Promise<OpenForm>(resolve => {
    // Has to be set before the navigation, because the new page calls whatever is there when it is
    // set up.
    create = () => resolve(createOpenForm({ family, entity, title: entity, purpose, id, step, parent }))
    const open = isSecond ? navigateTo : reLaunch
    open({ path: 'form' })
  })
  await form.load()
  return form
}
