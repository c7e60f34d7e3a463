import { inject, type InjectionKey, onScopeDispose, provide, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { newLayouts } from './entities.ts'
import type { Cause, Change, OpenForm, Place } from './family.ts'
import { formSections } from './form/formSections.ts'
import { isChanged, saveForm } from './form/saveForm.ts'
import { shownRecord } from './openRecord.ts'
import type { FormSection } from './sections.ts'
import type { ResponseData } from '@/core/request/types.ts'
import type { FieldValue, FormControl } from '@/fields/control.ts'
import { enterText, sentText } from '@/fields/fieldType.ts'
import { type EntityLayout, req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

export type { OpenForm } from './family.ts'

/** Formulas, scripts and mappings that set off one another end here. */
const longestChain = 20

/** What a new form starts with, in place of what the user put into it. */
const starting: readonly Cause[] = ['owner', 'default', 'parent', 'copied', 'mapped']

type FormAddress = Pick<OpenForm, 'family' | 'entity' | 'purpose' | 'id' | 'title'>

export function createOpenForm({ layoutId = '', ...address }: FormAddress & { layoutId?: string }): OpenForm {
  const { entity, id, purpose } = address
  const state = ref<OpenForm['state']>('loading')
  const failure = shallowRef<ResponseData>()
  const sections = shallowRef<FormSection[]>([])
  const listeners = new Set<(change: Change) => void>()
  let isClosed = false
  onScopeDispose(() => { isClosed = true })

  async function load(): Promise<boolean> {
    state.value = 'loading'
    failure.value = await (purpose === 'new' ? loadNew() : loadStored())
    state.value = failure.value ? 'failed' : 'shown'
    return !failure.value
  }

  /** A form that was open before shows at once, while its layout is asked for again. */
  async function loadNew(): Promise<ResponseData | undefined> {
    const key = `${entity} ${layoutId}`
    const held = newLayouts.known[key]
    if (held) {
      build(held)
      void newLayouts.renew(key).then(isOther => isOther && !isClosed && build(newLayouts.known[key]!))
      return
    }
    const reply = await newLayouts.of(key)
    if (!reply.success) return reply
    build(reply.data)
  }

  /** The record page below has everything already; after a reload there may be none. */
  async function loadStored(): Promise<ResponseData | undefined> {
    const shown = shownRecord(entity, id)
    if (shown) return void build(shown.layout!, shown.fields)
    const [layout, record] = await Promise.all([req_apiLayoutMobileLayout(entity, id), req_genericEntityGetEntityData(entity, id)])
    const failed = [record, layout].find(({ success }) => !success)
    if (failed) return failed
    build(layout.data, record.data.entityMessage)
  }

  function build(layout: EntityLayout, stored?: readonly EntityField[]) {
    const typed = new Map(sections.value.flatMap(section => section.controls).filter(isChanged).map(control => [control.name, control]))
    sections.value = formSections(layout, purpose, stored).map(section => shallowReactive({
      ...section,
      controls: section.controls.map(control => shallowReactive({ ...control, sentBefore: sentText(control) })),
    }))
    for (const { controls } of sections.value) {
      for (const control of controls) {
        const { g_value, g_fieldValue, lnglat } = typed.get(control.name) ?? control
        Object.assign(control, { g_value, g_fieldValue, lnglat })
        if (g_fieldValue) report({ field: control.name, control, cause: causeOf(control), before: {}, chain: 0 })
      }
    }
  }

  function causeOf({ name }: FormControl): Cause {
    if (purpose === 'new') return name === 'owningUser' ? 'owner' : 'default'
    return purpose === 'copy' ? 'copied' : 'stored'
  }

  function control({ field }: Place) {
    for (const { controls } of sections.value) {
      const found = controls.find(({ name }) => name === field)
      if (found) return found
    }
  }

  const change: OpenForm['change'] = (place, value, { cause = 'entered', chain = 0 } = {}) => {
    const changed = control(place)
    if (!changed || isClosed) return
    const next = typeof value === 'string' ? enterText(changed, value) : value
    const before = { g_value: changed.g_value, g_fieldValue: changed.g_fieldValue, lnglat: changed.lnglat }
    if (holds(before, next) && cause !== 'chosen') return
    if (chain > longestChain) return console.error('The changes of a form set off one another without end', place)
    Object.assign(changed, next, { mistake: undefined })
    if (starting.includes(cause)) changed.sentBefore = sentText(changed)
    report({ ...place, control: changed, cause, before, chain })
  }

  function report(happened: Change) {
    for (const react of listeners) react(happened)
  }

  const form: OpenForm = reactive({
    ...address, state, failure, sections, load, control, change,
    onChange: (react: (change: Change) => void) => void listeners.add(react),
    save: () => saveForm(form),
  } satisfies { [Key in keyof OpenForm]: unknown })
  return form
}

const holds = (value: FieldValue, next: FieldValue) =>
  Object.entries(next).every(([slot, content]) => value[slot as keyof FieldValue] === content)

const openFormKey: InjectionKey<OpenForm> = Symbol('open form')

/** For the page of the form. */
export const provideOpenForm = (form: OpenForm) => provide(openFormKey, form)

/** The form of the page that the calling component stands on. */
export function useOpenForm(): OpenForm {
  const form = inject(openFormKey)
  if (!form) throw new Error('useOpenForm() is for parts of a form')
  return form
}
