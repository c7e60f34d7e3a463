import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'
import viteConfig from './vite.config.ts'

/** Plain logic (`*.test.ts`) runs in Node; pages (`*.page.test.ts`) run in a real browser against the sample organisation. */
export default mergeConfig(viteConfig, defineConfig({
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'logic',
          include: ['src/**/*.test.ts', 'gateway/**/*.test.ts', 'test/**/*.test.ts'],
          exclude: ['**/*.page.test.ts', '**/node_modules/**'],
        },
      },
      {
        extends: true,
        test: {
          name: 'pages',
          include: ['src/**/*.page.test.ts', 'test/**/*.page.test.ts'],
          testTimeout: 30_000,
          // All page tests talk to one sample organisation, which each of them resets.
          fileParallelism: false,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 375, height: 812 },
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
}))
