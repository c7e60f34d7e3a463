/*
 * Times the opening of a board with six charts, in the client and in a reference page fed with the
 * same figures. useBoard stubs the board's configuration and the analysis replies, so both sides
 * draw the same five values.
 */
import { loadReference, openPage, signIn } from './client.mjs'
import { openingTime } from './measure.mjs'

/**
 * The length matters beyond the modules: lastChart waits for the drawing at index kinds.length -
 * 1, here the sixth.
 */
const kinds = ['column', 'line', 'bar', 'ring', 'funnel', 'gauge']
const result = [65, 48, 33, 21, 12].map((value, index) => ({ name: `2026-0${index + 1}`, value, group: '' }))

const modules = kinds.map(kind => ({
  type: 'chart', class_type: kind, name: kind, show: true, list: { portalId: kind, portalName: kind },
}))
const configurationJson = JSON.stringify({ app_list_data: [], module_list_data: { index: [], conferenceCenter: modules } })

async function useBoard(page) {
  const answer = data => route => route.fulfill({ json: { error_code: 0, error_msg: '', data } })
  await page.route('**/gw/userConfiguration/getUserConfigurationInfo*', answer({ userConfigurationInfo: { configurationJson } }))
  await page.route('**/gw/analysis/GetAnalysisExecute*', answer({ type: 'BAR', sName: '订单', result }))
}

/** The page to compare with draws bitmaps, as the library does by itself. */
const lastChart = page => page.locator('canvas, [role=img] svg').nth(kinds.length - 1)

export default [{
  name: 'Board: opening one with six charts',
  unit: 'ms',
  aim: 1.2,
  async ours(page) {
    // The stubs come before sign-in, so they are in place whenever the client first asks for its
    // configuration.
    await useBoard(page)
    await signIn(page)
    const open = () => openPage(page, 'views/conferenceCenter/conference-center-default')
    return openingTime(page, open, lastChart(page))
  },
  async reference(page) {
    await useBoard(page)
    return openingTime(page, await loadReference(page, 'board'), lastChart(page))
  },
}]
