/*
 * Times opening the feed until its tenth card exists, in the client and in a reference page.
 * Sign-in or loading the reference is finished before the count starts.
 */
import { loadReference, openPage, signIn } from './client.mjs'
import { openingTime } from './measure.mjs'

const feedPage = 'views/communal/index?pageMarkup=Fresh&pageMarkupName=动态'
const tenthCard = page => page.locator('.item-card').nth(9)

export default [
  {
    name: 'Feed: opening up to the first ten cards',
    unit: 'ms',
    aim: 2,
    async ours(page) {
      await signIn(page)
      return openingTime(page, () => openPage(page, feedPage), tenthCard(page))
    },
    async reference(page) {
      return openingTime(page, await loadReference(page, 'feed'), tenthCard(page))
    },
  },
]
