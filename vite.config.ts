import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vite'
import { chunks } from './scripts/vite/chunks.ts'
import { dvhFallback } from './scripts/vite/dvh.ts'
import { firstPage } from './scripts/vite/firstPage.ts'
import { gzip } from './scripts/vite/gzip.ts'
import { headers } from './scripts/vite/headers.ts'
import { pdfFiles } from './scripts/vite/pdfFiles.ts'
import { rpxToRem } from './scripts/vite/rpx.ts'
import { segmentationFiles } from './scripts/vite/segmentationFiles.ts'
import { vant } from './scripts/vite/vant.ts'

const ROOT = fileURLToPath(new URL('.', import.meta.url))

/** The builds of the app and of its workers don't report how long their plug-ins took. */
const checks = { bundlerTimings: false }

export default defineConfig({
  base: './',
  cacheDir: '.cache/vite',
  plugins: [
    vue({ features: { optionsAPI: false } }),
    icons({
      compiler: 'vue3',
      scale: 1,
      iconCustomizer(_set, _name, attributes) {
        attributes['aria-hidden'] = 'true'
      },
    }),
    vant(),
    firstPage(),
    pdfFiles(),
    segmentationFiles(),
    headers(),
    gzip(),
  ],
  resolve: { alias: { '@': `${ROOT}src` } },
  css: { postcss: { plugins: [rpxToRem(), dvhFallback()] } },
  // Found only as pages open, Vant's styles would make the dev server reload again and again.
  optimizeDeps: { entries: ['index.html'], exclude: ['vant'] },
  server: {
    watch: {
      ignored: ['.cache', 'dist', 'screenshots', 'android', 'ios'].map((name) => `${ROOT}${name}/**`),
    },
  },
  worker: { rolldownOptions: { checks } },
  build: {
    // The oldest browsers that the README promises.
    target: ['chrome92', 'ios15.4'],
    reportCompressedSize: false,
    // Many web servers hide `.vite/`, where Vite would put this file. The licences of other files are in `public/licences/`.
    license: { fileName: 'licences/packages.md' },
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      preserveEntrySignatures: false,
      checks,
      output: { codeSplitting: { groups: [chunks] } },
    },
  },
})
