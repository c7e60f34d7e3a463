import { compressedCode, mainThreadTime } from './measure.mjs'

const openSignIn = async page => {
  await page.goto('/#/views/login/login')
  await page.locator('input[type=password]').waitFor()
}

const openReference = async page => {
  await page.goto('/reference/signIn.html')
  await page.locator('input[type=password]').waitFor()
}

export default [
  {
    name: 'First use: compressed code until the sign-in page can be used',
    unit: 'kB',
    aim: 120,
    ours: page => compressedCode(page, () => openSignIn(page)),
  },
  {
    name: 'First use: main-thread time until the sign-in page can be used',
    unit: 'ms',
    aim: 3,
    ours: page => mainThreadTime(page, () => openSignIn(page)),
    reference: page => mainThreadTime(page, () => openReference(page)),
  },
]
