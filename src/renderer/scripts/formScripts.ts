import { onScopeDispose } from 'vue'
import { fieldName, isField } from '../controlOf.ts'
import type { DrawnForm } from '../drawnForm.ts'
import { leavesOf } from '../drawnLayout.ts'
import { draftOf, mistakesIn } from '../draft.ts'
import { useRenderer } from '../store.ts'
import { formulaFunctions } from './formulaFunctions.ts'
import { namesIn, programOf } from './formulaText.ts'
import { scriptedForm } from './scriptedForm.ts'
import { scriptInterface } from './scriptInterface.ts'
import { appConfig } from '@/core/appConfig.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText, typeOf } from '@/fields/fieldType.ts'
import { causes } from '@/form/causes.ts'
import type { Change, Place } from '@/form/form.ts'
import { mappedValue } from '@/form/recordEffects.ts'
import type { FormLayout } from '@/material/index.ts'
import { createSandbox, loadPart, type Offered, pause, type Sandbox, usePage } from '@/platform/index.ts'
import { type MappingEntry, req_GetEntityFieldMappingManager } from '@/services/universal/forms.ts'

/** What runs, and for which line. Whatever it changes follows from that. */
interface Run {
  line?: string
  chain: number
}

export type Method = 'onChange' | 'onClick' | 'onSubmitBefore' | 'onSubmitAfter'

export interface FormScripts {
  /** The fields that a formula reads. */
  readBy(formula: string): readonly string[]
  /** The answer of a formula, or null while there is none, for the form or for one of its lines, which also reads the form that it stands in. */
  calculate(formula: string, line?: string): Promise<unknown>
  /** Runs what the company wrote for an event of an element, if anything. */
  call(material: Pick<FormLayout, 'methods'>, event: Method, by?: Run): Promise<unknown>
}

/** The company's formulas and methods, in a machine of the form's own, which starts with the first of them. */
export function createFormScripts(form: DrawnForm): FormScripts {
  const page = usePage()
  let machine: Promise<Sandbox | null> | undefined
  let running: Run = { chain: 0 }
  let isClosed = false

  const scripted = scriptedForm(form, {
    page,
    setValue(id, value) {
      const control = form.nearestControl(id, running.line)
      if (control) change(control.name, String(value ?? ''))
    },
    extract: async () => mistakesIn(form).length ? undefined : draftOf(form),
  })

  onScopeDispose(() => {
    isClosed = true
    void machine?.then(sandbox => sandbox?.dispose())
  })

  async function start(): Promise<Sandbox | null> {
    const texts = JSON.stringify(form.drawn.root)
    const [account, pinyin] = await Promise.all([
      texts.includes('getCurAccount') ? useRenderer().GET_USER_AND_BUSINESS_INFO() : {},
      /get(Short|Full)Pinyin/.test(texts) ? loadPart(() => import('pinyin-pro'), { isAwaited: false }) : null,
    ])
    const read = (value: unknown, pattern: 'first' | 'pinyin') =>
      pinyin?.pinyin(String(value ?? ''), { pattern, toneType: 'none', type: 'array' }).join('') ?? ''
    const { user, ...department } = account as { user?: object }
    const sandbox = await loadPart(() => createSandbox({
      ...withMapping(scriptInterface(scripted)),
      ...formulaFunctions,
      getShortPinyin: (value: unknown) => read(value, 'first'),
      getFullPinyin: (value: unknown) => read(value, 'pinyin'),
      getCurAccountUserInfo: () => user,
      getCurAccountDepartment: () => department,
      getLocationParam: (name: string) => page.query[name],
    }), { isAwaited: false })
    if (isClosed) sandbox?.dispose()
    // Without a network it could not be loaded.
    if (!sandbox) machine = undefined
    return sandbox
  }

  /** What a chosen record brings, as methods ask for it and put it in. */
  const withMapping = ({ $api, $form, ...others }: Offered): Offered => ({
    ...others,
    $api: { ...$api as object, GetEntityFieldMappingManager: req_GetEntityFieldMappingManager },
    $form: {
      ...$form as object,
      setMapToSpecifiedField(entries: MappingEntry[]) {
        for (const entry of entries) {
          const place = placeOf(entry.destName)
          const control = form.control(place)
          if (control) form.change(place, mappedValue(control, entry), { after: running })
        }
      },
    },
  })

  /** The line for which a method runs comes before the form. */
  function placeOf(field: string): Place {
    const own = { field, line: running.line }
    return form.control(own) ? own : { field }
  }

  const change = (field: string, value: string) => form.change(placeOf(field), value, { after: running })

  const load = () => machine ??= start()

  async function run(source: string, by: Run): Promise<unknown> {
    const sandbox = await load()
    if (!sandbox || isClosed) return null
    const outer = running
    running = by
    try {
      return sandbox.run(source)
    } finally {
      running = outer
    }
  }

  const readBy = (formula: string) => namesIn(formula, [...form.elements.values()].filter(isField).map(fieldName))

  function calculate(formula: string, line?: string): Promise<unknown> {
    const values = readBy(formula).flatMap(field => {
      const control = line !== undefined && form.control({ field, line }) || form.control({ field })
      return control ? [[field, readValue(control)]] : []
    })
    return run(programOf(formula, Object.fromEntries(values)), { line, chain: 0 })
  }

  const call: FormScripts['call'] = async ({ methods }, event, by = { chain: 0 }) => {
    const code = methods.find(({ name }) => name === event)?.code.trim().replace(/;+$/, '')
    if (!code) return undefined
    // This may be the company's check before a record is saved: it must not be skipped because the machine did not load.
    if (!await load()) return false
    try {
      return await run(`(${code}\n).call(this)`, by)
    } catch (error) {
      console.error('脚本执行错误', error)
      return undefined
    }
  }

  const listening = leavesOf(form.drawn.root.form).filter(material => material.methods.some(({ name }) => name === 'onChange'))
  if (listening.length) {
    form.onEntered(({ control, line, cause, chain }: Change) => {
      if (causes[cause].isStart) return
      const material = listening.find(each => form.controlOf(each, line) === control)
      if (!material) return
      // A save waits for what it fills in, but not forever: it may be asking the user something.
      form.plan(`method ${line} ${material.gid}`, 0, async () => {
        if (!await load()) return null
        await Promise.race([call(material, 'onChange', { line, chain }), pause(appConfig.timeouts.request)])
        return undefined
      })
    })
  }

  return { readBy, calculate, call }
}

const readValue = (control: FormControl): string | number =>
  typeOf(control).isNumber ? Number(sentText(control)) || 0 : sentText(control)
