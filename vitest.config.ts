import { readFileSync } from 'node:fs'
import { playwright } from '@vitest/browser-playwright'
import type { Plugin } from 'vite'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'
import viteConfig from './vite.config.ts'

// Replies are handed over at once.
process.env.VITE_REPLY_DELAY = '0'

/** The test runner sends every lazy import of the modules that it serves through this object. */
const runner = '<script>__vitest_browser_runner__ = { wrapDynamicImport: load => load() }</script>'

/** The whole client at `/client`, for tests that go through it as a user does; `/` belongs to the test runner. */
const client: Plugin = {
  name: 'client',
  configureServer: server => void server.middlewares.use('/client', async (_request, response) => {
    response.setHeader('Content-Type', 'text/html')
    const html = await server.transformIndexHtml('/client', readFileSync('index.html', 'utf8'))
    response.end(html.replace('<head>', `<head>${runner}`))
  }),
}

/**
 * Plain logic (`*.test.ts`) runs in Node, what needs a browser (`*.page.test.ts`) in a real one. Tests lie beside what they
 * test, those that need the sample organisation in `test/`.
 */
export default mergeConfig(viteConfig, defineConfig({
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'logic',
          include: ['{src,gateway}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts'],
          testTimeout: 30_000,
        },
      },
      {
        extends: true,
        plugins: [client],
        test: {
          name: 'pages',
          include: ['{src,test}/**/*.page.test.ts'],
          // Tests go on as soon as they see what they wait for; a slow machine may take long until then.
          testTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
          // All page tests talk to one sample organisation, which each of them resets.
          fileParallelism: false,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 375, height: 812 },
            provider: playwright({
              launchOptions: { executablePath: findChromium() },
              contextOptions: { reducedMotion: 'reduce' },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
}))
