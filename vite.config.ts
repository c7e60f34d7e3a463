import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { sampleOrganisation } from './gateway/plugin.ts'
import { vantIconFont, vantStyles } from './scripts/vantStyles.ts'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** What visitors without an account need too is merged by itself: neither the record engine nor the texts of all pages, charts or scripts come with a button or a field. */
const forVisitors = /node_modules|src\/(platform(?!\/sandbox)|core(?!\/(translate|messages))|utils|components(?!\/chart)|services|fields|form|renderer|views\/previewInfo)\//

/** Larger parts stay apart: where too much is merged, each page ends up loading nearly everything. */
const shared = { minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: 10_000 }

const nameOf = (name: string) => name === 'start' ? name : 'part'

/** Of larger files than this, a page uses a part. */
const library = 150_000

/** Browsers that know this hint compile code while it loads, not function by function while the user waits. */
const compiledEarly: Plugin = {
  name: 'compiled-early',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk' && (file.name === 'start' || file.code.length < library)) file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      }
    },
  },
}

/** A client without its styles does not start: the start screen says what is wrong. */
const noStartWithoutStyles: Plugin = {
  name: 'no-start-without-styles',
  transformIndexHtml: {
    order: 'post',
    handler: html => html.includes('id="splash"')
      ? html.replace('<link rel="stylesheet"', `<link rel="stylesheet" onerror="explain('lost'); stop()"`)
      : html,
  },
}

export default defineConfig({
  plugins: [vue({ features: { optionsAPI: false } }), vantStyles(), vantIconFont(), sampleOrganisation(), compiledEarly, noStartWithoutStyles],
  resolve: { alias: { '@': folder('./src'), '@gateway': folder('./gateway') } },
  // Pages load when first opened; their packages are prepared at the start, so that no server reloads in the middle.
  optimizeDeps: { entries: ['index.html', 'src/**/*.{ts,vue}', '!**/*.test.ts'] },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 900,
    // Browsers that do not know such links load the same files a little later.
    modulePreload: { polyfill: false },
    // What every start needs comes in one file, everything else when first used. Small parts that pages share are
    // merged: on a phone each file costs more than its content.
    rolldownOptions: {
      input: ['index.html', 'hybrid/html/index.html'],
      // What only some pages use of a folder's index stays out of the start.
      treeshake: {
        moduleSideEffects: [{ test: /\/src\/(?!main|chatPage|platform\/missing).*\.(ts|vue)$/, sideEffects: false }],
        // Of a package's file, the start may need a name, and not the component beside it.
        manualPureFunctions: ['defineComponent'],
      },
      output: {
        // The start lists all files: their names are as short as can be.
        chunkFileNames: ({ name }) => `assets/${nameOf(name)}-[hash:7].js`,
        assetFileNames: ({ names: [name = ''] }) => `assets/${nameOf(name)}-[hash:7][extname]`,
        // Merged files may import one another; each module still runs after those that it needs.
        strictExecutionOrder: true,
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 4 },
            // Small parts would be merged into it, and bring it along.
            { name: 'markdown', test: /src\/utils\/markdown/, priority: 3 },
            { ...shared, name: 'shared-visitors', test: forVisitors, priority: 2 },
            { ...shared, name: 'shared', priority: 1 },
          ],
        },
      },
    },
  },
  server: { host: '127.0.0.1', port: 5173 },
  preview: { host: '127.0.0.1', port: Number(process.env.PORT) || 4173 },
})
