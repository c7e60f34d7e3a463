import { installPackages } from './install.mjs'

const port = Number(process.env.PORT) || 4173

try {
  installPackages()
  // On a fresh machine it is there only now.
  const { build, preview } = await import('vite')
  await build({ logLevel: 'warn' })
  await preview({ logLevel: 'warn', preview: { port, strictPort: true } })
  console.log(`
The client with its sample organisation: http://127.0.0.1:${port}
Sign in as 13800000001 (manager) or 13800000002 (clerk), password Tiv-sample-1, SMS code 123456.
`)
} catch (error) {
  console.error(error.message)
  process.exit(1)
}
