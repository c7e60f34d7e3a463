import { expect, test, vi } from 'vitest'
import { createScriptRunner, type ScriptChange } from './scripts.ts'

/** A form of a few fields, and of lines, that raises "change" for every value that is set. */
async function openForm(scripts: Record<string, string>) {
  const entry = (index: number, seq: number, value: unknown): ScriptChange => ({ type: 'text', index, seq, value })
  const main: Record<string, ScriptChange> = { shuliang: entry(0, 0, 12), beizhu: entry(0, 1, ''), jine: entry(0, 2, 0) }
  const lines: Record<number, Record<string, ScriptChange>> = { 0: { danjia: entry(0, 0, 5), xiaoji: entry(0, 1, 0) } }
  const setCondition = vi.fn()
  const store = (all: Record<string, ScriptChange>, change: ScriptChange) => {
    const name = Object.keys(all).find(field => all[field]!.seq === change.seq)!
    all[name] = { ...all[name]!, value: change.value }
    return { ...change, type: 'change' }
  }
  const runner = await createScriptRunner({
    scripts: Object.fromEntries(Object.entries(scripts).map(([name, text]) => [name, { change: text, open: text }])),
    main: {
      values: () => main,
      control: (_, seq) => ({ dynamicScript: Object.keys(main)[seq] }),
      change: change => runner.loadScript(store(main, change)),
    },
    lines: {
      values: () => lines,
      control: (row, seq) => ({ dynamicScript: Object.keys(lines[row]!)[seq] }),
      change: change => runner.loadMxScript(store(lines[change.index]!, change)),
    },
    setCondition,
    productInventory: () => {},
  })
  return { runner, main, lines, setCondition, changed: (seq: number, chain?: number) => ({ ...entry(0, seq, ''), type: 'change', chain }) }
}

test('runs the script of the changed field, which may set off others', async () => {
  const { runner, main, lines, changed } = await openForm({
    shuliang: "if (getValue('shuliang') > 10) setValue('beizhu', '大单')\nif (!getValue('missing')) return\nsetValue('beizhu', '')",
    beizhu: "this.setMxValue(0, 'xiaoji', getMxValue(0, 'danjia') * getValue('shuliang'))",
  })
  runner.loadScript(changed(0))
  expect(main.beizhu!.value).toBe('大单')
  expect(lines[0]!.xiaoji!.value).toBe(60)
})

test('keeps the form alive when scripts fail, loop or set off one another without end', async () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { runner, main, changed } = await openForm({
    shuliang: "setValue('beizhu', 'half'); getMxValue(7, 'danjia'); setValue('beizhu', 'whole')",
    beizhu: '',
    jine: "setValue('jine', getValue('jine') + 1)",
  })
  runner.loadScript(changed(0))
  expect(main.beizhu!.value).toBe('half')
  runner.loadScript(changed(2))
  expect(main.jine!.value).toBe(20)
  runner.loadScript(changed(2, 20))
  expect(main.jine!.value).toBe(20)
  expect(failures).toHaveBeenCalledWith('脚本执行错误', expect.anything())
  runner.clear()
  runner.loadScript(changed(2))
  expect(main.jine!.value).toBe(20)
  failures.mockRestore()
})

test('narrows the record picker by a filter group or by a condition text', async () => {
  const { runner, setCondition, changed } = await openForm({
    shuliang: "setCondition(\"c__dengji = '重点'\"); setMxCondition({ type: 'AND', filters: [], children: [] })",
  })
  runner.loadScript(changed(0))
  expect(setCondition.mock.calls).toMatchObject([
    [{ type: 'AND', filters: [{ fieldName: 'c__dengji', operator: '=', value: '重点' }] }],
    [{ type: 'AND', filters: [] }],
  ])
})
