/*
 * Runs scripts in real sandboxes and checks both directions: what host functions receive, and what
 * `run` and `call` return or throw. `open` fills the shared `sandbox` before a test uses it, and
 * `afterEach` disposes it. Where a test ends with `1 + 1`, the 2 shows that the sandbox is still
 * open, as a closed one returns undefined.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createSandbox, type Offered, type Sandbox } from './sandbox.ts'

let sandbox: Sandbox
const open = async (offered: Offered = {}) => sandbox = await createSandbox(offered)
afterEach(() => sandbox.dispose())

test('offers functions, values and groups under their names and as members of this', async () => {
  const set = vi.fn()
  await open({ set, add: (a: number, b: number) => a + b, user: { name: '林悦', rights: ['read'], greet: () => '你好' } })
  expect(sandbox.run('set(user, [add(1, 2), this.add(3, 4)]); this.user.greet()')).toBe('你好')
  // `greet` is missing here because values cross as JSON, which leaves out functions inside an
  // object.
  expect(set).toHaveBeenCalledWith({ name: '林悦', rights: ['read'] }, [3, 7])
})

test.each([
  'typeof window + typeof document + typeof fetch + typeof localStorage + typeof XMLHttpRequest + typeof process',
  'typeof set.constructor("return this")().window',
  'typeof [].constructor.constructor("return globalThis")().fetch',
  'typeof (function () { return this }).call(null).localStorage',
  'try { set.call({}, 1).constructor.constructor("return window")() } catch (error) { typeof error.window }',
])('leaves no road out: %s', async source => {
  await open({ set: () => ({}) })
  expect(sandbox.run(source)).toMatch(/^(undefined)+$/)
})

test.each([
  ['an endless loop', 'while (true) {}'],
  ['one that catches its end', 'while (true) try { while (true) {} } catch (error) {}'],
  ['one that enters again and again', 'while (true) again("1")'],
  ['a runaway pattern', '/^(a+)+$/.test("a".repeat(40) + "b")'],
  ['a list of billions of holes', 'var list = []; list[1766430000] = 1; list.forEach(() => {})'],
  ['one handed over', 'var list = []; list[1766430000] = 1; [].concat(list)'],
  ['one within another', 'var list = []; list[1766430000] = 1; [list].flat()'],
  ['a long search over and over', 'var list = []; list.length = 1e6; while (true) list.indexOf(1)'],
  ['a long text that is looked for in a longer one', '"a".repeat(4e6).includes("a".repeat(2e6) + "b")'],
  ['endless recursion', '(function f() { f() })()'],
  ['too much memory', 'var list = []; while (true) list.push("x".repeat(100000).split(""))'],
])('stops %s, and runs the next script', { retry: 2 }, async (_name, source) => {
  // `again` enters the sandbox from within a running script. Such inner runs share the deadline of
  // the outermost, or this loop would get new time with each call.
  await open({ again: (text: string) => sandbox.run(text) })
  const start = Date.now()
  expect(() => sandbox.run(source)).toThrow()
  // The limit is 200 ms; the rest is for a busy machine. That may take the processor away once, not every time.
  expect(Date.now() - start).toBeLessThan(1500)
  expect(sandbox.run('1 + 1')).toBe(2)
})

test('stops what waits in a property that is read from outside', async () => {
  const set = vi.fn()
  await open({ set })
  sandbox.run('Object.defineProperty(this, "onSubmit", { get() { while (true) {} } })')
  expect(() => sandbox.call('onSubmit')).toThrow('interrupted')
  // Arguments are turned into JSON before the host function is called, so a script's `toJSON` runs
  // under the time limit and `set` is not reached.
  expect(() => sandbox.run('set({ toJSON() { while (true) {} } })')).toThrow('interrupted')
  expect(() => sandbox.run('set(5n)')).toThrow('BigInt')
  expect(set).not.toHaveBeenCalled()
  expect(sandbox.run('1 + 1')).toBe(2)
})

test('waits for promises, on both sides', async () => {
  await open({ ask: async (id: string) => ({ id, price: 12 }), refuse: () => Promise.reject(new Error('没有权限')) })
  await expect(sandbox.run('(async () => (await ask("p1")).price * 2)()')).resolves.toBe(24)
  // The rejection arrives as the text `Error: 没有权限`, hence a check for a part of the message.
  await expect(sandbox.run('refuse().catch(error => error.message)')).resolves.toContain('没有权限')
  await expect(sandbox.run('(async () => missing())()')).rejects.toThrow('ReferenceError')
})

test('stops promises that go on for ever', async () => {
  const step = vi.fn()
  await open({ step })
  sandbox.run('(function next() { step(); Promise.resolve().then(next) })()')
  const steps = step.mock.calls.length
  // The endless chain has closed the sandbox, so this run does nothing; an open one would go on
  // with the waiting jobs and call `step` again.
  sandbox.run('1 + 1')
  expect(step).toHaveBeenCalledTimes(steps)
})

test('hands callbacks over, and ends them with the form', async () => {
  const handed: (() => unknown)[] = []
  const set = vi.fn()
  await open({ set, confirm: (_text: string, then: () => unknown) => void handed.push(then) })
  sandbox.run('function onSubmit(next) { confirm("提交？", () => { set("asked"); next() }) }')
  const next = vi.fn()
  sandbox.call('onSubmit', next)
  handed[0]!()
  expect(next).toHaveBeenCalledTimes(1)
  sandbox.dispose()
  // The callback outlives the sandbox in the host's hands; called after `dispose`, it returns
  // without entering the script.
  handed[0]!()
  expect(set).toHaveBeenCalledTimes(1)
})
