/*
 * Measures how busy an untouched page keeps the main thread, with the list opened first and
 * another page after it.
 */
import { openPage, signIn } from './client.mjs'
import { mainThreadTime } from './measure.mjs'

const seconds = 3

export default [{
  name: 'Rest: a page that nobody touches, above a list with further rows',
  unit: '%',
  aim: 1,
  async ours(page) {
    await signIn(page)
    for (const address of ['views/universal/home/universal-home?entity=Account&entityName=客户', 'views/my/theme']) {
      await openPage(page, address)
      await page.waitForTimeout(1500)
    }
    // Milliseconds over seconds times ten give percent: 30 ms in 3 s are 1 %.
    return await mainThreadTime(page, () => page.waitForTimeout(seconds * 1000)) / (seconds * 10)
  },
}]
