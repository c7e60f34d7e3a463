/*
 * Runs field scripts in a real sandbox against a small form held in plain objects. `openForm`
 * gives the runner a `change` that stores the value and then calls `run` again with the chain it
 * was handed, which is how one script sets off another. The tests start a script with `changed`
 * and read the result from the shared `values` and `lines`.
 */
import { expect, test, vi } from 'vitest'
import { createScriptRunner, type ScriptTable } from './scripts.ts'

/** A form of a few fields, and of a line, that raises "change" for every value that is set. */
async function openForm(texts: Record<string, string>) {
  const scripts: ScriptTable = Object.fromEntries(Object.entries(texts).map(([field, text]) => [field, { change: text }]))
  const values: Record<string, unknown> = { shuliang: 12, beizhu: '', jine: 0 }
  const lines = [{ danjia: 5, xiaoji: 0 }]
  const setCondition = vi.fn()
  const runner = await createScriptRunner({
    scripts,
    lineScripts: {},
    values: () => values,
    lines: () => lines,
    change(place, value, chain) {
      Object.assign(place.row === undefined ? values : lines[place.row]!, { [place.field]: value })
      runner.run('change', place, chain)
    },
    setCondition,
    productInventory: () => {},
  })
  return { runner, values, lines, setCondition, changed: (field: string, chain?: number) => runner.run('change', { field }, chain) }
}

// Quantity 12 is over 10, so the note is set, and its own script writes 5 * 12 = 60 into the line.
// Setting `missing` does nothing, as the form has no such field; the first script then returns
// early and the note stays. That `return` is legal because the runner wraps each script in a
// function.
test('runs the script of the changed field, which may set off others', async () => {
  const { values, lines, changed } = await openForm({
    shuliang: "if (getValue('shuliang') > 10) setValue('beizhu', '大单')\nif (!getValue('missing')) return\nsetValue('beizhu', '')",
    beizhu: "this.setMxValue(0, 'xiaoji', getMxList()[0].danjia.value * getValue('shuliang'))\nsetValue('missing', 1)",
  })
  changed('shuliang')
  expect(values).toEqual({ shuliang: 12, beizhu: '大单', jine: 0 })
  expect(lines[0]!.xiaoji).toBe(60)
})

// Row 7 does not exist, so the first script stops there: 'half' stays and 'whole' is never set.
// `jine` adds 1 and sets itself off until the 21st run is refused, which leaves 20. Started with a
// chain of 20, it is refused at once.
test('keeps the form alive when scripts fail, loop or set off one another without end', async () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { runner, values, changed } = await openForm({
    shuliang: "setValue('beizhu', 'half'); getMxValue(7, 'danjia'); setValue('beizhu', 'whole')",
    beizhu: '',
    jine: "setValue('jine', getValue('jine') + 1)",
  })
  changed('shuliang')
  expect(values.beizhu).toBe('half')
  changed('jine')
  expect(values.jine).toBe(20)
  changed('jine', 20)
  expect(values.jine).toBe(20)
  expect(failures).toHaveBeenCalledWith('脚本执行错误', expect.anything())
  // Once the sandbox is disposed of, a change may still be reported but must alter nothing.
  runner.clear()
  changed('jine')
  expect(values.jine).toBe(20)
  failures.mockRestore()
})

// A text is parsed into a group first, while a group is passed on as it is. Both script names lead
// to the same form function, so the mock sees two calls.
test('narrows the record picker by a filter group or by a condition text', async () => {
  const { setCondition, changed } = await openForm({
    shuliang: "setCondition(\"c__dengji = '重点'\"); setMxCondition({ type: 'AND', filters: [], children: [] })",
  })
  changed('shuliang')
  expect(setCondition.mock.calls).toMatchObject([
    [{ type: 'AND', filters: [{ fieldName: 'c__dengji', operator: '=', value: '重点' }] }],
    [{ type: 'AND', filters: [] }],
  ])
})
