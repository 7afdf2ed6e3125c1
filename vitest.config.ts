import { configDefaults, defineConfig, mergeConfig } from 'vitest/config'
import viteConfig from './vite.config.ts'

process.env.TZ = 'Asia/Shanghai'

/** Only a process can change its time zone, and no thread. */
const ABROAD = 'src/common/timeZones.test.ts'

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      // Each file gets a fresh context without the cost of a fresh process.
      pool: 'vmThreads',
      restoreMocks: true,
      // `npm test` runs the other checks at the same time, which a slow computer feels.
      testTimeout: 30_000,
      unstubGlobals: true,
      // Vant's styles are imported by its modules, which Node alone cannot load.
      server: { deps: { inline: ['vant'] } },
      projects: [
        {
          extends: true,
          test: {
            name: 'app',
            include: ['src/**/*.test.ts'],
            exclude: [...configDefaults.exclude, ABROAD],
            environment: 'happy-dom',
          },
        },
        { extends: true, test: { name: 'abroad', include: [ABROAD], pool: 'forks' } },
        { extends: true, test: { name: 'node', include: ['{sandbox,scripts}/**/*.test.ts'] } },
      ],
    },
  }),
)
