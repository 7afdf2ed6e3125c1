import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vite'
import { rpxToRem } from './scripts/vite/rpx.ts'
import { vantStyles } from './scripts/vite/vantStyles.ts'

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
    vantStyles(),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  css: { postcss: { plugins: [rpxToRem()] } },
  // Found only as pages open, Vant's styles would make the dev server reload again and again.
  optimizeDeps: { exclude: ['vant'] },
  build: { reportCompressedSize: false, chunkSizeWarningLimit: 1500 },
})
