import { execFileSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { findChromium } from './chromium.mjs'

/** Installs the packages when they are missing or older than the lock file. */
export function installPackages() {
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs) return
  console.log('Installing packages ...')
  run('npm', ['ci', '--no-fund', '--no-audit'])
}

/** Installs the browser of tests and measurements, where there is none. */
export function installChromium() {
  if (findChromium()) return
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    throw new Error('This needs Chromium: install it, or name an installed browser in CHROMIUM_PATH.')
  }
  run('apt-get', ['update', '-qq'])
  run('apt-get', ['install', '-y', '-qq', 'chromium'])
}

export function run(command, args) {
  execFileSync(command, args, { stdio: 'inherit' })
}
