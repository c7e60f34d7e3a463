import { login, signIn, usePhotos } from './client.mjs'
import { mainThreadTime } from './measure.mjs'

const feedPage = '#/views/communal/index?pageMarkup=Fresh&pageMarkupName=动态'
const tenthCard = page => page.locator('.item-card').nth(9).waitFor({ state: 'attached' })

export default [
  {
    name: 'Feed: opening up to the first ten cards',
    unit: 'ms',
    aim: 1.6,
    async ours(page) {
      await signIn(page)
      return mainThreadTime(page, async () => {
        await page.evaluate(address => { location.hash = address }, feedPage)
        await tenthCard(page)
        await page.waitForTimeout(300)
      })
    },
    async reference(page) {
      await usePhotos(page)
      const token = await login(page)
      return mainThreadTime(page, async () => {
        await page.goto(`/reference/feed.html?loginToken=${token}`)
        await tenthCard(page)
        await page.waitForTimeout(300)
      })
    },
  },
]
