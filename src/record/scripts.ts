import { type FilterGroup, parseCondition } from '@/core/condition.ts'
import type { LineCallback } from '@/fields/control.ts'
import { createSandbox, toast } from '@/platform/index.ts'

/** Script texts by the id that a control names and by the event that runs them: "open", "close", "change" ... */
export type ScriptTable = Record<string, Record<string, string>>

/** A field's change; what is set off by it hands `chain` on, which counts the scripts that led here. */
export type ScriptChange = LineCallback & { chain?: number }

/** The main form, or its detail lines. */
export interface ScriptFields {
  control(index: number, seq: number): { dynamicScript?: string } | undefined
  /** Treats the change as one that the user made. */
  change(change: ScriptChange): void
}

export interface ScriptForm {
  scripts: ScriptTable
  main: ScriptFields & { values(): Record<string, LineCallback> }
  lines: ScriptFields & { values(): Record<number, Record<string, LineCallback>> }
  /** Narrows the open record picker until it closes. */
  setCondition(condition: FilterGroup): void
  /** Fills the batch number of the line that was opened last. */
  productInventory(): void
}

const longestChain = 20

/** Runs the scripts that an organisation's administrators gave to a form's fields. Their failures never reach the form. */
export async function createScriptRunner(form: ScriptForm) {
  let chain = 0

  const setCondition = (condition: FilterGroup | string) =>
    form.setCondition(typeof condition === 'string' ? parseCondition(condition).condition : condition)

  const operations = {
    getValue: (name: string) => form.main.values()[name]?.value,
    setValue: (name: string, value: unknown) => set(form.main, form.main.values()[name], value),
    getMxList: () => form.lines.values(),
    getMxValue: (row: number, name: string) => form.lines.values()[row]![name]?.value,
    setMxValue: (row: number, name: string, value: unknown) => set(form.lines, form.lines.values()[row]![name], value),
    setCondition,
    setMxCondition: setCondition,
    productInventory: () => form.productInventory(),
    message: (text: string) => toast(text),
  }

  /** A field that this user's form does not show is passed over. */
  function set(fields: ScriptFields, change: LineCallback | undefined, value: unknown) {
    if (change) fields.change({ ...change, value, chain })
  }

  const hasScripts = Object.keys(form.scripts).length > 0
  const sandbox = hasScripts ? await createSandbox(operations).catch(reportFailure) : undefined

  function run(fields: ScriptFields, event: ScriptChange) {
    const script = form.scripts[fields.control(event.index, event.seq)?.dynamicScript ?? '']?.[event.type]
    if (!script || !sandbox) return
    const outer = chain
    chain = Math.max(outer, event.chain ?? 0) + 1
    try {
      if (chain > longestChain) throw new Error('The scripts set off one another without end')
      sandbox.run(`(function () {\n${script}\n}).call(this)`)
    } catch (error) {
      reportFailure(error)
    } finally {
      chain = outer
    }
  }

  return {
    loadScript: (event: ScriptChange) => run(form.main, event),
    loadMxScript: (event: ScriptChange) => run(form.lines, event),
    /** For the closing form. */
    clear: () => sandbox?.dispose(),
  }
}

const reportFailure = (error: unknown) => void console.error('脚本执行错误', error)
