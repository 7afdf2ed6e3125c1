import { defineConfig, mergeConfig } from 'vitest/config'
import viteConfig from './vite.config.ts'

process.env.TZ = 'Asia/Shanghai'

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      // Each file gets a fresh context without the cost of a fresh process.
      pool: 'vmThreads',
      restoreMocks: true,
      unstubGlobals: true,
      // Vant's styles are imported by its modules, which Node alone cannot load.
      server: { deps: { inline: ['vant'] } },
      projects: [
        { extends: true, test: { name: 'app', include: ['src/**/*.test.ts'], environment: 'happy-dom' } },
        { extends: true, test: { name: 'node', include: ['{sandbox,scripts}/**/*.test.ts'] } },
      ],
    },
  }),
)
