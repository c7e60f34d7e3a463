import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { sampleOrganisation } from './gateway/plugin.ts'
import { vantIconFont, vantStyles } from './scripts/vantStyles.ts'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  plugins: [vue(), vantStyles(), vantIconFont(), sampleOrganisation()],
  resolve: { alias: { '@': folder('./src'), '@gateway': folder('./gateway') } },
  build: { target: 'es2022', chunkSizeWarningLimit: 900 },
  server: { host: '127.0.0.1', port: 5173 },
  preview: { host: '127.0.0.1', port: Number(process.env.PORT) || 4173 },
})
