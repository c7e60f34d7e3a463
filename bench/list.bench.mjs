/*
 * Measures the list of customers: requests in a row, opening time, the cost of late pages and of
 * scrolling, and memory after repeated visits. Only the opening time is held against a reference
 * page; the cases for paging, scrolling and memory run the client twice, with a large and a small
 * number, so their aims say how little the cost may grow. The helpers sign in by themselves, open
 * the list and bring it to the wanted length before they measure.
 */
import { loadReference, openPage, signIn } from './client.mjs'
import { mainThreadTime, memory, openingTime, rounds } from './measure.mjs'

const listPage = 'views/universal/home/universal-home?entity=Account&entityName=客户'
const scroller = '.entity-list .pull-list__scroller'
const cards = page => page.locator('.record-card')

/**
 * The twentieth card marks the end of the first page, from which loadPages goes on counting.
 */
async function openList(page) {
  await openPage(page, listPage)
  await cards(page).nth(19).waitFor({ state: 'attached' })
}

async function openReference(page) {
  return openingTime(page, await loadReference(page, 'list'), cards(page).nth(19))
}

/** Scrolls to the end, where the list loads its next page by itself. */
const loadPages = (page, count) => page.evaluate(async ([selector, pages]) => {
  // A page counts as loaded once the content has grown by 1,000 pixels or more, so a small change
  // in height does not end the wait. The first page is there already, which is why the error adds
  // two: loaded 0 stands for page 2. Looking once per frame leaves the list time to draw.
  const list = document.querySelector(selector)
  for (let loaded = 0; loaded < pages; loaded++) {
    const height = list.scrollHeight
    list.scrollTop = height
    const asked = performance.now()
    while (list.scrollHeight < height + 1000) {
      if (performance.now() - asked > 10_000) throw new Error(`Page ${loaded + 2} did not come`)
      await new Promise(requestAnimationFrame)
    }
  }
}, [scroller, count])

async function costOfPage(page, number) {
  await signIn(page)
  await openList(page)
  // Opening brings page 1, and the page to be measured must still be missing. For 100 this loads
  // 98 more, up to page 99; for 2 it loads none.
  await loadPages(page, number - 2)
  await page.waitForTimeout(500)
  return mainThreadTime(page, async () => {
    // The browser stops a scroll at the end of the content, so one large distance reaches it at
    // any length of the list.
    await page.evaluate(selector => document.querySelector(selector).scrollBy(0, 1e6), scroller)
    await page.waitForTimeout(500)
  })
}

/** A thumb that flicks through 20,000 pixels. */
async function costOfScrolling(page, pages) {
  await signIn(page)
  await openList(page)
  // With the page from the opening this makes 100 pages, or 2,000 rows, and for 6 pages 120 rows.
  await loadPages(page, pages - 1)
  await page.waitForTimeout(500)
  return mainThreadTime(page, () => page.evaluate(async selector => {
    const list = document.querySelector(selector)
    // Goes upwards from near the end, 100 steps of 200 pixels, one step per frame so that the list
    // has to draw in between.
    for (let step = 0; step < 100; step++) {
      list.scrollBy(0, -200)
      await new Promise(requestAnimationFrame)
    }
  }, scroller))
}

/** Opens the customers from the apps tab as often as asked, and counts the rounds of the last time. */
async function roundsOfOpening(page, times) {
  await signIn(page)
  await page.getByRole('button', { name: '应用', exact: true }).click()
  const apps = page.locator('.apps')
  await apps.waitFor()
  // The user looks for their app.
  await page.waitForTimeout(2000)
  const open = async () => {
    await apps.getByText('客户', { exact: true }).click()
    await cards(page).first().waitFor()
  }
  // Starts at 1 because the last opening is the measured one: with times 1 nothing runs here, with
  // 2 the list is opened and left once before.
  for (let time = 1; time < times; time++) {
    await open()
    await page.goBack()
    await page.waitForTimeout(400)
  }
  return rounds(page, open)
}

/**
 * Each visit loads three further pages and leaves the list again, so memory that a closed list
 * keeps adds up with the visits.
 */
async function memoryAfter(page, visits) {
  await signIn(page)
  for (let visit = 0; visit < visits; visit++) {
    await openList(page)
    await loadPages(page, 3)
    await page.goBack()
    await page.waitForTimeout(400)
  }
  return memory(page)
}

export default [
  { name: 'List: rounds of the first opening', unit: 'rounds', aim: 2, ours: page => roundsOfOpening(page, 1) },
  { name: 'List: rounds of the next opening', unit: 'rounds', aim: 1, ours: page => roundsOfOpening(page, 2) },
  {
    name: 'List: opening up to the first 20 cards',
    unit: 'ms',
    // Not 2: the client has to ask what the list looks like and may show, seven questions more, and slides the page in.
    aim: 2.3,
    async ours(page) {
      await signIn(page)
      return openingTime(page, () => openPage(page, listPage), cards(page).nth(19))
    },
    reference: openReference,
  },
  {
    name: 'List: page 100 against page 2',
    unit: 'ms',
    aim: 1.2,
    ours: page => costOfPage(page, 100),
    reference: page => costOfPage(page, 2),
  },
  {
    name: 'List: scrolling through 2,000 rows against 120',
    unit: 'ms',
    aim: 1.2,
    ours: page => costOfScrolling(page, 100),
    reference: page => costOfScrolling(page, 6),
  },
  {
    name: 'List: memory after twelve visits against four',
    unit: 'MB',
    aim: 1.1,
    ours: page => memoryAfter(page, 12),
    reference: page => memoryAfter(page, 4),
  },
]
