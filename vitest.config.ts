import { playwright } from '@vitest/browser-playwright'
import sirv from 'sirv'
import type { Plugin } from 'vite'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/browsers.mjs'
import { built } from './test/buildClient.ts'
import viteConfig from './vite.config.ts'

// Replies are handed over at once.
process.env.VITE_REPLY_DELAY = '0'

const client: Plugin = {
  name: 'client',
  configureServer: ({ middlewares }) => void middlewares.use(built.path, sirv(built.folder, { dev: true })),
}

/**
 * Plain logic (`*.test.ts`) runs in Node, what needs a browser (`*.page.test.ts`) in Chromium, and a journey in the engine of
 * iPhones (`*.webkit.test.ts`). Tests lie beside what they test, those that need the sample organisation in `test/`.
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
        test: {
          name: 'webkit',
          include: ['test/*.webkit.test.ts'],
          globalSetup: 'test/buildClient.ts',
          testTimeout: 120_000,
        },
      },
      {
        extends: true,
        plugins: [client],
        test: {
          name: 'pages',
          include: ['{src,test}/**/*.page.test.ts'],
          globalSetup: 'test/buildClient.ts',
          // Tests go on as soon as they see what they wait for; a slow machine may take long until then.
          testTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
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
