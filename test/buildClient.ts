import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { TestProject } from 'vitest/node'

/** Where the tested client lies, and where tests open it; `/` belongs to the test runner. */
export const built = { folder: fileURLToPath(new URL('../node_modules/.tested', import.meta.url)), path: '/client' }

/** Tests go through the client as its users get it: opening it costs a few files, not one for each module. */
export default function (project: TestProject) {
  // Another project may have built it for this run.
  if (existsSync(built.folder) && statSync(built.folder).mtimeMs > performance.timeOrigin) return
  build()
  project.onTestsRerun(build)
}

function build() {
  const options = ['--base', `${built.path}/`, '--outDir', built.folder, '--emptyOutDir', '--logLevel', 'error']
  execFileSync('npx', ['vite', 'build', ...options], { env: { ...process.env, NODE_ENV: 'production' }, stdio: 'inherit' })
  const page = readFileSync(`${built.folder}/index.html`, 'utf8')
  for (const [name, script] of Object.entries(otherBrowsers)) {
    writeFileSync(`${built.folder}/${name}.html`, page.replace('<head>', `<head><script>${script}</script>`))
  }
}

/** What makes others of the tests' browser: one of the oldest that the client works on, and one that is too old. */
const otherBrowsers = {
  older: "delete URL.canParse; for (const name of ['toReversed', 'toSorted', 'toSpliced']) delete Array.prototype[name]",
  tooOld: 'CSS.supports = () => false',
}
