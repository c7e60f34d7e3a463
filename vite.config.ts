import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { sampleOrganisation } from './gateway/plugin.ts'
import { vantIconFont, vantStyles } from './scripts/vantStyles.ts'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))

const shared = { minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: 12_000 }

const nameOf = (name: string) => name.startsWith('shared') ? 'shared' : '[name]'

export default defineConfig({
  plugins: [vue({ features: { optionsAPI: false } }), vantStyles(), vantIconFont(), sampleOrganisation()],
  resolve: { alias: { '@': folder('./src'), '@gateway': folder('./gateway') } },
  // Pages load when first opened; their packages are prepared at the start, so that no server reloads in the middle.
  optimizeDeps: { entries: ['index.html', 'src/**/*.{ts,vue}', '!**/*.test.ts'] },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 900,
    // What every start needs comes in one file, everything else when first used. Small parts that pages share are
    // merged: on a phone each file costs more than its content.
    rolldownOptions: {
      input: ['index.html', 'hybrid/html/index.html'],
      // What only some pages use of a folder's index stays out of the start.
      treeshake: { moduleSideEffects: [{ test: /\/src\/(?!main|chatPage).*\.(ts|vue)$/, sideEffects: false }] },
      output: {
        // The start names all files; those that are merged would be called after all of their pages.
        chunkFileNames: ({ name }) => `assets/${nameOf(name)}-[hash:7].js`,
        assetFileNames: ({ names: [name = ''] }) => `assets/${nameOf(name)}-[hash:7][extname]`,
        // Merged files may import one another; each module still runs after those that it needs.
        strictExecutionOrder: true,
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'] },
            // Forms need none of the pages that use the same parts.
            { name: 'shared-parts', test: /\/src\/(platform|core|utils|components|services|fields|form)\//, ...shared },
            { name: 'shared', ...shared },
          ],
        },
      },
    },
  },
  server: { host: '127.0.0.1', port: 5173 },
  preview: { host: '127.0.0.1', port: Number(process.env.PORT) || 4173 },
})
