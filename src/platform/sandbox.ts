import wasm from '@jitl/quickjs-wasmfile-release-sync/wasm?url'
import type { QuickJSContext, QuickJSHandle, VmCallResult } from 'quickjs-emscripten-core'

/** In milliseconds of computing, with everything that the script sets off at once. */
const timeLimit = 200
const memoryLimit = 16 * 1024 * 1024
/** Ends endless recursion inside the machine, before the browser's own stack is full. */
const stackLimit = 64 * 1024

/**
 * The machine checks the time between the steps of a script, not inside its built-in functions. Those of lists visit every
 * place, also billions of empty ones (`list[timestamp] = 1`), and a search compares the text at every place. So these functions
 * refuse what would freeze the client, and count as many steps when they take long.
 */
const limitBuiltIns = `{
  const limit = (owner, names, workOf) => {
    for (const name of names) {
      const method = owner[name]
      const limited = function (...values) {
        const work = workOf(this, values)
        if (work > 1e6) throw new RangeError('The list or text is too long')
        for (let counted = 1e3; counted < work; counted += 1e3);
        return Reflect.apply(method, this, values)
      }
      Object.defineProperty(owner, name, { value: limited })
    }
  }
  const longest = ({ length = 0 }, values) => {
    for (const value of values) if (typeof value === 'object' && value?.length > length) length = value.length
    return length
  }
  // Inner lists are visited by functions that are limited, too.
  Array.prototype.flat = function (depth = 1) {
    const flat = []
    const add = value => flat.push(value)
    this.forEach(value => Array.isArray(value) && depth >= 1 ? value.flat(depth - 1).forEach(add) : add(value))
    return flat
  }
  Array.prototype.flatMap = function (...values) { return this.map(...values).flat() }
  const quick = ['constructor', 'length', 'at', 'pop', 'push']
  limit(Array.prototype, Object.getOwnPropertyNames(Array.prototype).filter(name => !quick.includes(name)), longest)
  limit(JSON, ['stringify'], longest)
  limit(String.prototype, ['includes', 'indexOf', 'lastIndexOf', 'replace', 'replaceAll', 'split'],
    (text, [sought]) => typeof sought === 'string' ? text.length * sought.length / 100 : 0)
}`

export interface Offered { [name: string]: unknown }

/**
 * Runs texts of the server in a machine of their own. Scripts find the language, what they are offered (under its bare
 * name, and as a member of `this`), and nothing else. Values cross as copies; functions and promises stay what they are.
 */
export interface Sandbox {
  /** Runs a program and returns the value of its last statement; throws what the script throws. */
  run(source: string): unknown
  call(name: string, ...values: unknown[]): unknown
  /** Ends everything: later calls, callbacks and answers do nothing. */
  dispose(): void
}

class ScriptError extends Error {}

export async function createSandbox(offered: Offered): Promise<Sandbox> {
  const context = await startMachine()
  let closed = false
  let entered = 0
  let deadline = 0
  // Scripts could replace it later.
  const parse = context.unwrapResult(context.evalCode('JSON.parse'))
  const stringify = context.unwrapResult(context.evalCode('JSON.stringify'))
  const callByName = context.unwrapResult(context.evalCode('(name, ...values) => this[name](...values)'))

  context.runtime.setInterruptHandler(() => closed || (entered > 0 && performance.now() > deadline))
  context.unwrapResult(context.evalCode(limitBuiltIns)).dispose()
  offer(offered, context.global)

  /** All scripts are entered here. Those that set off one another share the time of the first. */
  function enter(step: () => VmCallResult<QuickJSHandle>): unknown {
    if (closed) return
    const isFirst = entered++ === 0
    if (isFirst) deadline = performance.now() + timeLimit
    try {
      return read(step())
    } catch (error) {
      // Any other error comes from the machine itself, which cannot be relied on from then on.
      if (!(error instanceof ScriptError)) closed = true
      throw error
    } finally {
      if (isFirst) finishJobs()
      entered--
    }
  }

  function read(result: VmCallResult<QuickJSHandle>): unknown {
    if (!result.error) return result.value.consume(toHost)
    const thrown = result.error.consume(handle => context.dump(handle)) as Partial<Error> | string | null
    throw new ScriptError(typeof thrown === 'object' ? `${thrown?.name}: ${thrown?.message}` : String(thrown))
  }

  function finishJobs() {
    deadline = performance.now() + timeLimit
    while (!closed && context.runtime.hasPendingJob()) {
      if (performance.now() < deadline) {
        context.runtime.executePendingJobs(100).dispose()
        continue
      }
      // An endless job cannot be taken out of the queue.
      closed = true
      console.error('A script was ended: its promises never came to rest')
    }
  }

  function invoke(target: QuickJSHandle, values: unknown[]): unknown {
    if (closed) return
    const handles = values.map(toScript)
    return enter(() => {
      const result = context.callFunction(target, context.global, ...handles)
      for (const handle of handles) handle.dispose()
      return result
    })
  }

  function toHost(handle: QuickJSHandle): unknown {
    const type = context.typeof(handle)
    if (type === 'string' || type === 'undefined') return context.dump(handle)
    if (type === 'function') {
      const kept = handle.dup()
      return (...values: unknown[]) => invoke(kept, values)
    }
    const state = context.getPromiseState(handle)
    const isPromise = state.type !== 'fulfilled' || !state.notAPromise
    if (isPromise) return context.resolvePromise(handle).then(result => enter(() => result))
    const text = read(context.callFunction(stringify, context.undefined, handle)) as string | undefined
    return text === undefined ? undefined : JSON.parse(text)
  }

  function toScript(value: unknown): QuickJSHandle {
    if (typeof value === 'function') {
      return context.newFunction(value.name, (...handles) => toScript(value(...handles.map(toHost))))
    }
    if (value instanceof Promise) return toScriptPromise(value)
    const text = JSON.stringify(value) as string | undefined
    if (text === undefined) return context.undefined
    return context.newString(text).consume(json => context.unwrapResult(context.callFunction(parse, context.undefined, json)))
  }

  function toScriptPromise(promise: Promise<unknown>): QuickJSHandle {
    const deferred = context.newPromise()
    const settle = (finish: (handle: QuickJSHandle) => void, answer: QuickJSHandle) => enter(() => {
      answer.consume(finish)
      return { value: context.undefined }
    })
    promise
      .then(value => closed || settle(deferred.resolve, toScript(value)))
      .catch((error: unknown) => closed || settle(deferred.reject, context.newError(String(error))))
    return deferred.handle
  }

  function offer(members: Offered, target: QuickJSHandle) {
    for (const [name, member] of Object.entries(members)) {
      const isGroup = typeof member === 'object' && member !== null && !Array.isArray(member)
      const handle = isGroup ? context.newObject() : toScript(member)
      if (isGroup) offer(member as Offered, handle)
      context.setProp(target, name, handle)
      handle.dispose()
    }
  }

  return {
    run: source => enter(() => context.evalCode(source)),
    call: (name, ...values) => invoke(callByName, [name, ...values]),
    dispose: () => void (closed = true),
  }
}

/** Each sandbox has a machine of its own, which the garbage collector takes away as a whole. */
async function startMachine(): Promise<QuickJSContext> {
  const [{ newQuickJSWASMModuleFromVariant, newVariant }, { default: variant }, wasmModule] = await Promise.all([
    import('quickjs-emscripten-core'),
    import('@jitl/quickjs-wasmfile-release-sync'),
    WebAssembly.compileStreaming(fetch(wasm)),
  ])
  const machine = await newQuickJSWASMModuleFromVariant(newVariant(variant, { wasmModule }))
  const runtime = machine.newRuntime({ memoryLimitBytes: memoryLimit, maxStackSizeBytes: stackLimit })
  return runtime.newContext()
}
