import { installPackages, run } from './install.mjs'

const port = process.env.PORT || '4173'

installPackages()
run('npx', ['vite', 'build', '--logLevel', 'warn'])
console.log(`
The client with its sample organisation: http://127.0.0.1:${port}
Sign in as 13800000001 (manager) or 13800000002 (clerk), password Tiv-sample-1, SMS code 123456.
`)
run('npx', ['vite', 'preview', '--logLevel', 'warn', '--port', port, '--strictPort'])
