import { onScopeDispose, watch } from 'vue'
import { cellsOf } from '../entity/layoutCells.ts'
import { batchNumber } from './batchNumber.ts'
import type { OpenForm } from './openForm.ts'
import { type FilterGroup, parseCondition } from '@/core/condition.ts'
import type { FormControl } from '@/fields/control.ts'
import { causeAfter, causes } from '@/form/causes.ts'
import type { Change, Place, Trigger } from '@/form/form.ts'
import { createSandbox, loadPart, pause, type Sandbox, toast } from '@/platform/index.ts'
import type { EntityLayout } from '@/services/universal/entities.ts'
import { type DynamicScript, req_dynamicScript_query } from '@/services/universal/forms.ts'

/** In milliseconds. A field that is opened waits for the script that may narrow what it offers. */
const patience = 3000

/** Administrators write the scripts. When one fails, the form goes on. */
export function runScripts(form: OpenForm) {
  let scripts: ReadonlyMap<string, DynamicScript> = new Map()
  let sandbox: Sandbox | null = null
  /** Changes from before the scripts came, and all lines that these may add up. They are handed them then. */
  const early: Change[] = []
  let isReady = false
  /** The change that set off the running script: what the script changes follows from that. */
  let running: Trigger & Pick<Change, 'cause'> = { cause: 'entered', chain: 0 }
  /** The reference field of a line that changed or opened last. */
  let lastReference: Place | undefined
  let condition: FilterGroup | undefined
  let isClosed = false

  const valueIn = (control?: FormControl) => control && (control.g_fieldValue || control.g_value)
  function fieldOf(control: FormControl) {
    const { name, type, to, nameField, showFields } = control
    const areas = (form.layout?.hasDetail?.detailInfoAreas ?? []).map(area => cellsOf(area).map(cell => cell.name))
    const index = areas.findIndex(names => names.includes(name))
    return { index, seq: areas[index]?.indexOf(name), type, to, nameField, showFields, isEmpty: false, value: valueIn(control) }
  }

  const lineAt = (row: number) => form.lines.list[row]!
  const next = () => ({ cause: causeAfter(running.cause, 'entered'), after: running })
  const set = (place: Place, value: unknown) => form.change(place, String(value ?? ''), next())

  function setCondition(given: FilterGroup | string) {
    condition = typeof given === 'string' ? parseCondition(given).condition : given
  }

  function productInventory() {
    const [place, how] = [lastReference, next()]
    if (place) form.plan(`batch ${place.line}`, 0, () => batchNumber(form, place, how))
  }

  const operations = {
    getValue: (field: string) => valueIn(form.control({ field })),
    setValue: (field: string, value: unknown) => set({ field }, value),
    getMxList: () => form.lines.list.map(({ controls }) =>
      Object.fromEntries(controls.map(control => [control.name, fieldOf(control)]))),
    getMxValue: (row: number, field: string) => valueIn(form.control({ field, line: lineAt(row).key })),
    setMxValue: (row: number, field: string, value: unknown) => set({ field, line: lineAt(row).key }, value),
    setCondition,
    setMxCondition: setCondition,
    productInventory,
    message: (text: string) => toast(text),
  }

  /** Settles when the scripts have come, or failed to come. */
  let arrival: Promise<void> | undefined
  watch(() => form.layout, layout => {
    if (layout && hasScripts(layout)) arrival = load()
  })

  async function load() {
    const query = { masterEntity: form.entity, detailEntity: form.lines.entity }
    const [{ success, data }, loaded] = await Promise.all([
      req_dynamicScript_query(query, {}),
      sandbox ?? loadPart(() => createSandbox(operations), { isAwaited: false }),
    ])
    if (isClosed) return loaded?.dispose()
    sandbox = loaded
    if (success) scripts = new Map([...data.masterModels, ...data.detailModels].map(script => [script.dynamicScriptId, script]))
    form.plan('scripts', 0, async () => await form.hasRead() ? begin : null)
  }

  function begin() {
    isReady = true
    early.splice(0).forEach((change, index, changes) => {
      const entered = changes.slice(index + 1).filter(({ cause }) => causes[cause].isEntered)
      run('change', change, change.control, { ...change, kept: new Set([...change.kept ?? [], ...entered.map(({ control }) => control)]) })
    })
  }

  onScopeDispose(() => {
    isClosed = true
    sandbox?.dispose()
  })

  form.onChange(change => {
    const { control, cause } = change
    if (causes[cause].isUnchanged) return
    if (isReady && sandbox) run('change', change, control, change)
    // A copy starts with the values of its record, and scripts react to none of them.
    else if ((control.dynamicScript || arrival) && cause !== 'copied') early.push(change)
  })

  function run(event: string, { field, line }: Place, { dynamicScript = '', type }: FormControl, by: typeof running) {
    if (line !== undefined && type === 'reference') lastReference = { field, line }
    const script = scripts.get(dynamicScript)
    if (script?.triggerType !== event) return
    const outer = running
    running = by
    try {
      sandbox!.run(`(function () {\n${script.scriptContent}\n}).call(this)`)
    } catch (error) {
      console.error('脚本执行错误', error)
    } finally {
      running = outer
    }
  }

  /** A script may narrow what a field offers while that is open. */
  return async (place: Place, event: 'open' | 'close') => {
    await Promise.race([arrival, pause(patience)])
    condition = undefined
    const control = form.control(place)
    if (control && sandbox) run(event, place, control, running)
    return condition
  }
}

const hasScripts = ({ areas, hasDetail }: EntityLayout) =>
  [...areas, ...hasDetail?.detailInfoAreas ?? []].some(({ rows }) => rows.some(({ cells }) => cells.some(({ dynamicScript }) => dynamicScript)))
