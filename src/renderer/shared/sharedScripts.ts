/*
 * Lets the scripts stored with a shared form read and change it from inside a sandbox. They
 * address elements by sign_id, and what they set goes to the form's control where there is one,
 * otherwise through changeItems into a new list of elements. The page script runs once during
 * setup and may define onSubmit, which is looked up again at each submission. Handlers of single
 * elements run later, when the reader changes, enters or presses something. Whoever started the
 * scripts has to call dispose in the end.
 */
import { changeEach, type handlers, isWritten, partsOf } from './items.ts'
import type { HeldForm } from './openSharedForm.ts'
import { type ScriptedForm, scriptInterface } from '../scripts/scriptInterface.ts'
import type { FieldFile } from '@/fields/control.ts'
import { sentText } from '@/fields/fieldType.ts'
import { type Cause, causes } from '@/form/causes.ts'
import type { Trigger } from '@/form/form.ts'
import { createSandbox, type Query } from '@/platform/index.ts'
import type { ShareFormItem } from '@/services/shareForm.ts'

const idOf = ({ __config__: { sign_id } }: ShareFormItem) => sign_id

/**
 * Goes along with values that a script sets, whereas formDataChange passes null there to stand for
 * the reader.
 */
const byScript: Trigger = { chain: 0 }

/** Runs the scripts of a shared form, the page script first. Their errors never stop the form. */
export async function runSharedScripts(
  { page, form, items, layout, changeItems }: HeldForm, params: Query, extract: () => object | undefined, methods: ScriptedForm['methods'],
) {
  const find = (id: string) => items.value.flatMap(item => [item, ...partsOf(item)]).find(item => idOf(item) === id)
  const controlOf = (item?: ShareFormItem) => item?.__vModel__ ? form.control({ field: item.__vModel__ }) : undefined

  /** An element with what its field holds now. */
  function withValue(item: ShareFormItem): ShareFormItem {
    const control = controlOf(item)
    // The control wins over what the element itself holds. Files are no string, so their label
    // stays empty.
    return control ? { ...item, __field__: sentText(control), __fieldLabel__: typeof control.g_value === 'string' ? control.g_value : '' } : item
  }

  const replace = (id: string, change: (item: ShareFormItem) => ShareFormItem) =>
    changeItems(changeEach(items.value, item => idOf(item) === id ? change(item) : item))

  const scripted: ScriptedForm = {
    page,
    item: id => { const item = find(id); return item && withValue(item) },
    valueOf(id) {
      const { __field__, __fieldLabel__ } = withValue(find(id)!)
      return __field__ || __fieldLabel__ || ''
    },
    setValue(id, value) {
      const item = find(id)!
      const control = controlOf(item)
      if (!control) return replace(id, each => ({ ...each, __field__: String(value) }))
      const place = { field: control.name }
      // Scripts know only the id. With the name left empty, the change listener in openSharedForm
      // asks for it, and the cause "chosen" lets the reference fill other fields.
      if (control.type === 'reference') form.change(place, { g_value: '', g_fieldValue: String(value) }, { cause: 'chosen', after: byScript })
      else form.change(place, String(value), { after: byScript })
    },
    setAttribute: (id, name, value) => replace(id, item => ({ ...item, [name]: value })),
    // Top-level elements only, while find also looks into the parts of lists.
    ids: () => items.value.map(idOf),
    insert(item, position = items.value.length, replaces) {
      // With three elements, position 1 and replaces set, the second one is exchanged; position 3
      // appends and removes nothing.
      changeItems(items.value.toSpliced(position, replaces && position < items.value.length ? 1 : 0, item as ShareFormItem))
    },
    remove: ids => changeItems(items.value.filter(item => !ids.includes(idOf(item)))),
    showMistake(id, message) {
      const control = controlOf(find(id))
      if (control) control.mistake = message || undefined
    },
    extract: async () => extract(),
    methods: { ...methods, _getListItemBySignid: id => scripted.item(String(id)) },
  }

  const sandbox = await createSandbox({ ...scriptInterface(scripted), params })

  function run(source: string) {
    try {
      return sandbox.run(source)
    } catch (error) {
      console.error('自定义函数触发异常: ', error)
      return undefined
    }
  }

  function handle(item: ShareFormItem, handler: typeof handlers[number], value?: unknown) {
    const code = item[handler]
    // The parentheses turn the stored function into an expression that can be called, and JSON
    // quotes the value: the text 7 arrives as "7". Without a value, the word undefined is written
    // there.
    if (isWritten(code)) run(`(${code}).call(this, ${JSON.stringify(value)})`)
  }

  const itemOf = (field: string) => items.value.flatMap(item => [item, ...partsOf(item)]).find(({ __vModel__ }) => __vModel__ === field)
  /** Only what the reader did is told; a script hears nothing of its own changes. */
  const isByReader = (cause: Cause, chain: number) => chain === 0 && causes[cause].isEntered

  form.onChange(({ field, control, cause, chain, line, before }) => {
    const item = line === undefined && isByReader(cause, chain) && itemOf(field)
    if (!item) return
    if (!Array.isArray(control.g_value)) return handle(item, 'onInput', sentText(control))
    // An equal count is an upload as well: from two files to two runs onUpload, from two to one
    // runs onRemove.
    const added = control.g_value.length >= (before.g_value as FieldFile[] | undefined ?? []).length
    handle(item, added ? 'onUpload' : 'onRemove', sentText(control))
  })
  form.onEntered(({ field, cause, chain, line }) => {
    const item = line === undefined && isByReader(cause, chain) && itemOf(field)
    if (item) handle(item, 'onChange', item.__config__.componentType === 'input-number' ? params : undefined)
  })

  if (layout.value.pageScript) run(layout.value.pageScript)

  return {
    dispose: sandbox.dispose,
    /** A button was pressed. One in a list carries what its row has for it, and scripts read that as its value. */
    press(item: ShareFormItem) {
      const { __setValue__: value } = item
      // Comes before the handler, because scripts look the element up by its id while onChange
      // runs.
      if (value) replace(idOf(item), each => ({ ...each, __field__: value }))
      handle(item, 'onChange', params)
    },
    /** The page script may hold a submission back, until it calls `go`. */
    async beforeSubmit(next: () => void) {
      // The typeof test keeps a page script without onSubmit from raising an error here.
      const hold = run("typeof onSubmit === 'function' ? onSubmit : null") as ((go: () => void) => unknown) | null | undefined
      let isHeld = true
      const go = () => {
        isHeld = false
        next()
      }
      if (!hold) return go()
      try {
        await hold(go)
      } catch (error) {
        console.error('自定义函数触发异常: ', error)
        // A hook that fails before calling go must not block the submission; one that fails
        // afterwards must not start it twice. A hook that just returns without calling go keeps it
        // held.
        if (isHeld) go()
      }
    },
  }
}
