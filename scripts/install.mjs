import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, readFileSync } from 'node:fs'
import { findChromium } from './chromium.mjs'

/** Installs the packages when they are missing, or others than the lock file names. */
export function installPackages() {
  const wanted = 'package-lock.json'
  const installed = 'node_modules/.installed-lock.json'
  if (existsSync(installed) && readFileSync(installed, 'utf8') === readFileSync(wanted, 'utf8')) return
  console.log('Installing packages ...')
  run('npm', ['ci', '--no-fund', '--no-audit'])
  copyFileSync(wanted, installed)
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
