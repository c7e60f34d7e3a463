import { existsSync } from 'node:fs'
import { findChromium } from './chromium.mjs'
import { installPackages, run } from './install.mjs'

try {
  installPackages()
  installChromium()
  for (const step of [['vue-tsc', '--noEmit'], ['oxlint'], ['vitest', 'run', ...process.argv.slice(2)]]) {
    console.log(`\n> ${step.join(' ')}`)
    run('npx', step)
  }
} catch (error) {
  if (error.status === undefined) console.error(error.message)
  process.exit(error.status || 1)
}

function installChromium() {
  if (findChromium()) return
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    throw new Error('The page tests need Chromium: install it, or name an installed browser in CHROMIUM_PATH.')
  }
  run('apt-get', ['update', '-qq'])
  run('apt-get', ['install', '-y', '-qq', 'chromium'])
}
