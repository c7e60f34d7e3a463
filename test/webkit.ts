import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { resolve } from 'node:path'
import type { Readable } from 'node:stream'
import sirv from 'sirv'
import { expect, onTestFinished, vi } from 'vitest'
import { built } from './buildClient.ts'
import { serve } from '@gateway/plugin.ts'

/** Ends with the test, also with one that is killed. Without its screen, the browser ends too. */
function start(program: string, options: string[], env = process.env) {
  const started = spawn('setpriv', ['--pdeathsig', 'KILL', program, ...options], { env, stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  onTestFinished(() => void started.kill('SIGKILL'))
  return started
}

async function listen(server: Server) {
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return (server.address() as AddressInfo).port
}

async function findPort() {
  const server = createServer()
  const port = await listen(server)
  await new Promise(closed => server.close(closed))
  return port
}

/** The client with a sample organisation of its own. */
async function serveClient() {
  const files = sirv(built.folder, { dev: true })
  const server = createServer((request, response) => serve(request, response, () => {
    request.url = request.url!.slice(built.path.length)
    files(request, response)
  }))
  onTestFinished(() => {
    server.close()
    server.closeAllConnections()
  })
  return `http://127.0.0.1:${await listen(server)}${built.path}/`
}

const patience = { timeout: 30_000, interval: 50 }

/** The client in WebKit, on a phone with nothing on it. Whatever is done waits until the page is ready for it. */
export async function openInWebKit() {
  // Without `-noreset`, some screens hang when their first window comes.
  const screen = start('Xvfb', ['-displayfd', '3', '-noreset', '-nolisten', 'tcp', '-screen', '0', '500x900x24'])
  const [display] = await once(screen.stdio[3] as Readable, 'data')
  const port = await findPort()
  start('WebKitWebDriver', [`--port=${port}`], { ...process.env, DISPLAY: `:${String(display).trim()}` })

  async function call<Answer>(path: string, body: object): Promise<Answer> {
    const answer = await fetch(`http://127.0.0.1:${port}/session${path}`, { method: 'POST', body: JSON.stringify(body) })
    const { value } = await answer.json() as { value: Answer & { error: string; message: string } }
    if (!answer.ok) throw new Error(`${value.error} ${value.message}`)
    return value
  }
  const { sessionId } = await vi.waitFor(() => call<{ sessionId: string }>('', { capabilities: {} }), patience)
  const post = <Answer>(path: string, body: object) => call<Answer>(`/${sessionId}/${path}`, body)
  const run = <Answer>(script: string, ...args: string[]) => post<Answer>('execute/sync', { script, args })
  const text = () => run<string>('return document.body.innerText')

  const patiently = <Answer>(act: () => Promise<Answer>) => vi.waitFor(act, patience).catch(async (error: Error) => {
    throw new Error(`${error.message}\nThe phone showed:\n${await text()}`)
  })

  /** The path of the element that a script finds. */
  async function find(script: string, name = '') {
    const found = await run<Record<string, string> | null>(script, name)
    if (!found) throw new Error(`There is no ${name || 'such element'}`)
    return `element/${Object.values(found)[0]}`
  }

  /** Draws over a text, as whoever wants to copy it. A toast may cover it at first. */
  const mark = (name: string) => patiently(async () => {
    const origin = await run<object>(named, name)
    const move = (x: number) => ({ type: 'pointerMove', x, y: 0, origin })
    const actions = [move(-20), { type: 'pointerDown', button: 0 }, move(20), { type: 'pointerUp', button: 0 }]
    await post('actions', { actions: [{ type: 'pointer', id: 'mouse', actions }] })
    const marked = await run<string>('return String(getSelection())')
    expect(marked).not.toBe('')
    expect(name).toContain(marked)
  })

  const press = (...keys: string[]) => post('actions', { actions: [{ type: 'key', id: 'keyboard', actions: keys.flatMap(held => [
    ...[...held].map(value => ({ type: 'keyDown', value })), ...[...held].reverse().map(value => ({ type: 'keyUp', value })),
  ]) }] })

  // The narrowest window that there is.
  await post('window/rect', { width: 375, height: 812 })
  await post('url', { url: await serveClient() })
  // Driven so, the browser cancels its dialogs for files at once.
  await run(`addEventListener('click', event => event.target.type === 'file' && event.preventDefault(), true)`)
  return {
    run,
    sees: (name: string) => patiently(() => find(named, name)),
    shows: (expected: string) => patiently(async () => expect(await text()).toContain(expected)),
    /** As people do, once the page lies still and they have seen what the last tap brought: a quicker one would count as its second half. */
    async tap(name: string) {
      await patiently(async () => {
        const element = await find(named, name)
        expect(await run('return document.querySelectorAll("[data-slides]").length')).toBe(0)
        await post(`${element}/click`, {})
      })
      await new Promise(resolve => setTimeout(resolve, 500))
    },
    type: (name: string, typed: string) => patiently(async () => post(`${await find(named, name)}/value`, { text: typed })),
    press,
    mark,
    /** Begins a word that waits to be chosen, as characters do here that are typed by their number. */
    compose: (number: string) => press('\uE009\uE008U', ...number),
    /** What tests ask of the sample organisation. */
    ask: (what: string, body: object) =>
      run(`return fetch('/sample/' + arguments[0], { method: 'POST', body: arguments[1] }).then(() => true)`, what, JSON.stringify(body)),
    /** Answers the question for a file. */
    pick: (file: string) => patiently(async () =>
      post(`${await find('return document.querySelector("input[type=file]")')}/value`, { text: resolve(file) })),
    goBack: () => post('back', {}),
  }
}

/** What can be tapped or typed in, and has this name, or else a longer one. */
const named = `
  const [name] = arguments
  const namesOf = ({ ariaLabel, placeholder, labels, innerText }) => [ariaLabel, placeholder, labels?.[0]?.innerText, innerText].map(text => text?.trim())
  const elements = [...document.querySelectorAll('button, a, input, textarea')].filter(element =>
    element.checkVisibility({ visibilityProperty: true }) && !element.closest('[aria-hidden=true]'))
  return elements.find(element => namesOf(element).includes(name)) ?? elements.find(element => namesOf(element).some(text => text?.includes(name)))
`
