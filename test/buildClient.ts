import { execFileSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { TestProject } from 'vitest/node'

/** Where the tested client lies, and where tests open it; `/` belongs to the test runner. */
export const built = { folder: fileURLToPath(new URL('../node_modules/.tested', import.meta.url)), path: '/client' }

/** Tests go through the client as its users get it: opening it costs a few files, not one for each module. */
export default function (project: TestProject) {
  build()
  project.onTestsRerun(build)
}

function build() {
  const options = ['--base', `${built.path}/`, '--outDir', built.folder, '--emptyOutDir', '--logLevel', 'error']
  execFileSync('npx', ['vite', 'build', ...options], { env: { ...process.env, NODE_ENV: 'production' }, stdio: 'inherit' })
}
