/**
 * Measures the built client in Chromium against references taken in the same run: `npm run bench [part of a name]`.
 *
 * A file `bench/*.bench.mjs` lists its measurements. `ours` and `reference` get a new page, do what is to be measured
 * and return a number; the median of seven rounds counts. With a reference the aim is the highest ratio, without one
 * the highest value. Pages to compare with lie in `bench/reference/` and are served under `/reference/`.
 */
import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { findChromium } from './browsers.mjs'
import { installChromium, installPackages } from './install.mjs'

installPackages()
installChromium()
// On a fresh machine they are there only now.
const { build, preview } = await import('vite')
const { chromium } = await import('playwright')

const rounds = 7
const fromRoot = path => fileURLToPath(new URL(`../${path}`, import.meta.url))
const outDir = fromRoot('node_modules/.bench')
const filesOf = (folder, ending) => readdirSync(fromRoot(folder)).filter(name => name.endsWith(ending))

async function serve() {
  // Replies are handed over at once.
  process.env.VITE_REPLY_DELAY = '0'
  await build({ root: fromRoot('.'), logLevel: 'warn', build: { outDir, emptyOutDir: true } })
  // Loaded before the first build has begun, it would leave the comments in the client's pages.
  const { default: vue } = await import('@vitejs/plugin-vue')
  await build({
    configFile: false,
    root: fromRoot('bench/reference'),
    base: '/reference/',
    logLevel: 'warn',
    plugins: [vue()],
    build: {
      outDir: `${outDir}/reference`,
      emptyOutDir: true,
      rolldownOptions: { input: filesOf('bench/reference', '.html').map(name => fromRoot(`bench/reference/${name}`)) },
    },
  })
  return preview({ root: fromRoot('.'), logLevel: 'warn', build: { outDir }, preview: { port: 0 } })
}

async function loadMeasurements(part) {
  const modules = await Promise.all(filesOf('bench', '.bench.mjs').map(name => import(`../bench/${name}`)))
  return modules.flatMap(module => module.default).filter(({ name }) => name.includes(part))
}

async function onNewPage(browser, baseURL, measure) {
  const context = await browser.newContext({ baseURL, viewport: { width: 375, height: 812 }, deviceScaleFactor: 2 })
  const page = await context.newPage()
  // The first visit of an origin changes the process, and the browser's counters with it.
  await page.goto('/favicon.svg')
  const value = await measure(page)
  await context.close()
  return value
}

const median = values => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

async function run(browser, baseURL, { name, unit, aim, ours, reference }) {
  const taken = { ours: [], reference: [] }
  for (let round = 0; round < rounds; round++) {
    taken.ours.push(await onNewPage(browser, baseURL, ours))
    if (reference) taken.reference.push(await onNewPage(browser, baseURL, reference))
  }
  const value = median(taken.ours)
  const base = reference && median(taken.reference)
  const judged = reference ? value / base : value
  return {
    measured: name,
    ours: `${value.toFixed(1)} ${unit}`,
    reference: reference ? `${base.toFixed(1)} ${unit}` : '',
    ratio: reference ? judged.toFixed(2) : '',
    aim: `at most ${aim}${reference ? ' times' : ` ${unit}`}`,
    reached: judged <= aim ? 'yes' : 'NO',
  }
}

const failure = ({ name }, error) => ({ measured: name, ours: 'failed', reached: 'NO', reason: error.message.split('\n')[0] })

const server = await serve()
const browser = await chromium.launch({ executablePath: findChromium() })
const rows = []
try {
  const baseURL = `http://127.0.0.1:${server.httpServer.address().port}`
  for (const measurement of await loadMeasurements(process.argv[2] ?? '')) {
    console.log(measurement.name)
    rows.push(await run(browser, baseURL, measurement).catch(error => failure(measurement, error)))
  }
} finally {
  await browser.close()
  await server.close()
}
console.table(Object.fromEntries(rows.map(({ measured, ...row }) => [measured, row])))
