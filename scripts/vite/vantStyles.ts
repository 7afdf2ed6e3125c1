import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

const VANT_IMPORT = /import\s*\{([^}]+)\}\s*from\s*['"]vant['"]/g
const VANT_ROOT = dirname(createRequire(import.meta.url).resolve('vant/package.json'))

/** `DatePicker` is styled by `date-picker`, `showImagePreview` by `image-preview`. */
function styleOf(imported: string) {
  const name = imported.trim().split(/\s+as\s+/)[0] ?? ''
  const folder = name
    .replace(/^(show|close)(Confirm|Loading|Success|Fail)?/, '')
    .replace(/\B[A-Z]/g, '-$&')
    .toLowerCase()
  const style = `es/${folder}/style/index.mjs`
  return existsSync(join(VANT_ROOT, style)) ? [`vant/${style}`] : []
}

/** Gives every `import { X } from 'vant'` the styles of X, and no others. */
export function vantStyles(): Plugin {
  return {
    name: 'vant-styles',
    enforce: 'post',
    transform: {
      filter: { id: { exclude: /node_modules|type=style/ }, code: /from\s*['"]vant['"]/ },
      handler(code) {
        // On the import's own line: source maps stay right, and a component's styles follow Vant's.
        const styled = code.replace(VANT_IMPORT, (statement, names: string) =>
          [
            statement,
            ...names
              .split(',')
              .flatMap(styleOf)
              .map((style) => `import '${style}'`),
          ].join(';'),
        )
        return { code: styled, map: null }
      },
    },
  }
}
