/*
 * Prepares packages and browsers, then checks types, lints and tests, ending at the first step
 * that fails.
 */
import { installChromium, installPackages, installWebKit, run } from './install.mjs'

try {
  installPackages()
  installChromium()
  installWebKit()
  for (const step of [['vue-tsc', '--noEmit'], ['oxlint'], ['vitest', 'run', ...process.argv.slice(2)]]) {
    console.log(`\n> ${step.join(' ')}`)
    run('npx', step)
  }
} catch (error) {
  // A failed command has a status and has already printed its reason.
  if (error.status === undefined) console.error(error.message)
  process.exit(error.status || 1)
}
