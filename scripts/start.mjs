/*
 * Installs missing packages, builds the client and serves it; the running server keeps the process
 * alive.
 */
import { installPackages } from './install.mjs'

try {
  installPackages()
  // On a fresh machine it is there only now.
  const { build, preview } = await import('vite')
  await build({ logLevel: 'warn' })
  // A port in use is an error here, not a reason to take the next one.
  const { resolvedUrls } = await preview({ logLevel: 'warn', preview: { strictPort: true } })
  console.log(`
The client with its sample organisation: ${resolvedUrls.local[0]}
Sign in as 13800000001 (manager) or 13800000002 (clerk), password Tiv-sample-1, SMS code 123456.
`)
} catch (error) {
  console.error(error.message)
  process.exit(1)
}
