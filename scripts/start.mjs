import { installPackages, run } from './install.mjs'

const port = process.env.PORT || '4173'

installPackages()
run('npx', ['vite', 'build', '--logLevel', 'warn'])
console.log(`
The client with its sample organisation: http://127.0.0.1:${port}
`)
run('npx', ['vite', 'preview', '--logLevel', 'warn', '--port', port, '--strictPort'])
