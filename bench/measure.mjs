import { gzipSync } from 'node:zlib'

/**
 * Reads the browser's own counters of a page. Time counts from the moment this is called, and only while a processor works
 * for the page: what else the machine does is not in it.
 */
async function countersOf(page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  return async name => {
    const { metrics } = await session.send('Performance.getMetrics')
    return metrics.find(entry => entry.name === name).value
  }
}

/** Milliseconds that the page's main thread worked while the action ran. */
export const mainThreadTime = (page, action) => timeOf(page, 'TaskDuration', action)

/** The part of it that went into scripts. */
export const scriptTime = (page, action) => timeOf(page, 'ScriptDuration', action)

async function timeOf(page, name, action) {
  const counter = await countersOf(page)
  const before = await counter(name)
  await action()
  return (await counter(name) - before) * 1000
}

/** Waits until a page has finished what it does, so that the next measurement does not count it. */
export async function rest(page) {
  for (let time = 0; time < 60; time++) {
    if (await mainThreadTime(page, () => page.waitForTimeout(500)) <= 5) return
  }
  throw new Error('The page does not come to rest')
}

/**
 * Milliseconds of the main thread for opening a page, until its last part is there and nothing moves any more. A test's own
 * search for that part would be measured, so it comes after.
 *
 * The client and the page to compare with count from the same moment: all that they need is loaded, and somebody taps.
 */
export async function openingTime(page, open, last) {
  const counter = await countersOf(page)
  const before = await counter('TaskDuration')
  await open()
  while (true) {
    await rest(page)
    const after = await counter('TaskDuration')
    if (await last.count()) return (after - before) * 1000
  }
}

/** Opens an address until a tap reaches the element. The page waits itself: a test's own scripts would be measured with it. */
export async function openUntilUsable(page, address, selector) {
  await page.goto(address)
  const session = await page.context().newCDPSession(page)
  await session.send('Runtime.evaluate', { awaitPromise: true, expression: `new Promise(resolve => {
    const look = () => {
      const element = document.querySelector('${selector}')
      const { x, y, width, height } = element?.getBoundingClientRect() ?? {}
      if (element && document.elementFromPoint(x + width / 2, y + height / 2) === element) resolve()
      else requestAnimationFrame(look)
    }
    look()
  })` })
}

/** Megabytes that the page's scripts hold, without what can be collected. */
export async function memory(page) {
  await page.requestGC()
  const counter = await countersOf(page)
  return await counter('JSHeapUsedSize') / 1e6
}

/** Compressed kilobytes of the script and style that arrive while the action runs. */
export async function compressedCode(page, action) {
  const arrivals = []
  const listen = response => {
    if (['script', 'stylesheet'].includes(response.request().resourceType())) arrivals.push(response.body())
  }
  page.on('response', listen)
  await action()
  page.off('response', listen)
  const files = await Promise.all(arrivals)
  return files.reduce((sum, file) => sum + gzipSync(file).length, 0) / 1000
}

/** The longest chain of questions to the server while the action runs, each of them asked after the one before was answered. */
export async function rounds(page, action) {
  const questions = []
  await page.route('**/gw/**', async route => {
    const question = { depth: 1 + Math.max(0, ...questions.filter(({ answered }) => answered).map(({ depth }) => depth)) }
    questions.push(question)
    await new Promise(resolve => setTimeout(resolve, 150))
    question.answered = true
    await route.continue()
  })
  await action()
  await page.unroute('**/gw/**')
  return Math.max(...questions.map(({ depth }) => depth))
}
