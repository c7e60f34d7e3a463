import { type FilterGroup, parseCondition } from '@/core/condition.ts'
import { createSandbox, loadPart, toast } from '@/platform/index.ts'

/** Script texts by field and by the event that runs them: "open", "close", "change" ... */
export type ScriptTable = Record<string, Record<string, string>>

type Values = Record<string, unknown>

/** A field of the main form, or of the line in that row. */
interface Place {
  field: string
  row?: number
}

export interface ScriptForm {
  scripts: ScriptTable
  lineScripts: ScriptTable
  /** By field; one that this user's form does not show is missing. */
  values(): Values
  lines(): readonly Values[]
  /**
   * Treats the value as one that the user entered. `chain` counts the scripts that led here; the events that the change
   * raises hand it on.
   */
  change(place: Place, value: unknown, chain: number): void
  /** Narrows the open record picker until it closes. */
  setCondition(condition: FilterGroup): void
  /** Fills the batch number of the line that was opened last. */
  productInventory(): void
}

const longestChain = 20

/** Runs the scripts that an organisation's administrators gave to a form's fields. Their failures never reach the form. */
export async function createScriptRunner(form: ScriptForm) {
  let running = 0

  const setCondition = (condition: FilterGroup | string) =>
    form.setCondition(typeof condition === 'string' ? parseCondition(condition).condition : condition)

  const valuesAt = (row?: number) => row === undefined ? form.values() : form.lines()[row]!

  function set(place: Place, value: unknown) {
    if (place.field in valuesAt(place.row)) form.change(place, value, running)
  }

  const operations = {
    getValue: (field: string) => form.values()[field],
    setValue: (field: string, value: unknown) => set({ field }, value),
    getMxList: () => form.lines().map(line =>
      Object.fromEntries(Object.entries(line).map(([field, value]) => [field, { value }]))),
    getMxValue: (row: number, field: string) => valuesAt(row)[field],
    setMxValue: (row: number, field: string, value: unknown) => set({ field, row }, value),
    setCondition,
    setMxCondition: setCondition,
    productInventory: () => form.productInventory(),
    message: (text: string) => toast(text),
  }

  const hasScripts = [form.scripts, form.lineScripts].some(table => Object.keys(table).length)
  const sandbox = hasScripts ? await loadPart(() => createSandbox(operations)) : null

  return {
    /** Something happened to a field. */
    run(event: string, { field, row }: Place, chain = 0) {
      const script = (row === undefined ? form.scripts : form.lineScripts)[field]?.[event]
      if (!script || !sandbox) return
      const outer = running
      running = Math.max(outer, chain) + 1
      try {
        if (running > longestChain) throw new Error('The scripts set off one another without end')
        sandbox.run(`(function () {\n${script}\n}).call(this)`)
      } catch (error) {
        console.error('脚本执行错误', error)
      } finally {
        running = outer
      }
    },
    /** For the closing form. */
    clear: () => sandbox?.dispose(),
  }
}
