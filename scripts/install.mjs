import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, readFileSync } from 'node:fs'
import { findChromium, hasWebKit } from './browsers.mjs'

/** Installs the packages when they are missing, or others than the lock file names. */
export function installPackages() {
  const wanted = 'package-lock.json'
  const installed = 'node_modules/.installed-lock.json'
  if (existsSync(installed) && readFileSync(installed, 'utf8') === readFileSync(wanted, 'utf8')) return
  console.log('Installing packages ...')
  run('npm', ['ci', '--no-fund', '--no-audit'])
  copyFileSync(wanted, installed)
}

const isDebianRoot = () => process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')

/** Installs the browser of tests and measurements, where there is none. */
export function installChromium() {
  if (findChromium()) return
  if (!isDebianRoot()) throw new Error('This needs Chromium: install it, or name an installed browser in CHROMIUM_PATH.')
  installForSystem('chromium')
}

/** Installs the engine of iPhones. Where it cannot be had, tests go on without. */
export function installWebKit() {
  if (hasWebKit()) return
  try {
    if (isDebianRoot()) installForSystem('webkit2gtk-driver', 'xvfb')
  } catch {
    // The reason stands above.
  }
  if (!hasWebKit()) console.log('No test in WebKit: Debian has it in webkit2gtk-driver and xvfb.')
}

function installForSystem(...packages) {
  run('apt-get', ['update', '-qq'])
  run('apt-get', ['install', '-y', '-qq', ...packages])
}

export function run(command, args) {
  execFileSync(command, args, { stdio: 'inherit' })
}
