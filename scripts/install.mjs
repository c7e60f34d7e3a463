import { execFileSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'

/** Installs the packages when they are missing or older than the lock file. */
export function installPackages() {
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs) return
  console.log('Installing packages ...')
  run('npm', ['ci', '--no-fund', '--no-audit'])
}

export function run(command, args) {
  execFileSync(command, args, { stdio: 'inherit' })
}
