import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const chromiums = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** The browser that page tests and measurements use: `CHROMIUM_PATH`, else the first one found on the PATH. */
export const findChromium = () => process.env.CHROMIUM_PATH || chromiums.map(findProgram).find(Boolean)

/** The engine of iPhones, and a screen for it. */
export const hasWebKit = () => ['WebKitWebDriver', 'Xvfb'].every(findProgram)

function findProgram(name) {
  return (process.env.PATH ?? '').split(delimiter).map(folder => join(folder, name)).find(file => {
    try {
      accessSync(file, constants.X_OK)
      return true
    } catch {
      return false
    }
  })
}
