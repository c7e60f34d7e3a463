/*
 * Measures the first visit to the sign-in page, by the code it loads and by main-thread time. Both
 * end when a tap would reach the password field; only the time has a reference page to compare
 * with.
 */
import { compressedCode, mainThreadTime, openUntilUsable } from './measure.mjs'

const passwordField = 'input[type=password]'
const openSignIn = page => openUntilUsable(page, '/#/views/login/login', passwordField)
const openReference = page => openUntilUsable(page, '/reference/signIn.html', passwordField)

export default [
  {
    name: 'First use: compressed code until the sign-in page can be used',
    unit: 'kB',
    aim: 85,
    ours: page => compressedCode(page, () => openSignIn(page)),
  },
  {
    name: 'First use: main-thread time until the sign-in page can be used',
    unit: 'ms',
    aim: 2,
    ours: page => mainThreadTime(page, () => openSignIn(page)),
    reference: page => mainThreadTime(page, () => openReference(page)),
  },
]
