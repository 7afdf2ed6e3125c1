import { existsSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join, posix } from 'node:path'
import type { Plugin } from 'vite'

const VANT_IMPORT = /import\s*\{([^}]+)\}\s*from\s*['"]vant['"]/g
const VANT_ROOT = dirname(createRequire(import.meta.url).resolve('vant/package.json'))

/** The folder of a Vant widget: `date-picker` for `DatePicker`, `image-preview` for `showImagePreview`. */
const folderOf = (widget: string) =>
  widget
    .replace(/^(show|close)(Confirm|Loading|Success|Fail)?/, '')
    .replace(/\B[A-Z]/g, '-$&')
    .toLowerCase()

/**
 * Whether a widget needs a style file of Vant's. The icon font is half of all styles, and only needed for the cross
 * that clears a field.
 */
const needsStyle = (file: string, widget: string) => widget === 'Field' || !file.includes('/icon/')

function importsOf(imported: string) {
  const [widget = ''] = imported.split(/\s+as\s+/)
  const folder = folderOf(widget)
  const styleList = join(VANT_ROOT, 'es', folder, 'style/index.mjs')
  if (!existsSync(styleList)) throw new Error(`Vant has no folder for ${widget}`)
  const styles = [...readFileSync(styleList, 'utf8').matchAll(/import "([^"]+)"/g)]
    .map(([, file = '']) => posix.join('vant/es', folder, 'style', file))
    .filter((file) => needsStyle(file, widget))
  return [
    `import { ${imported} } from 'vant/es/${folder}/index.mjs'`,
    ...styles.map((file) => `import '${file}'`),
  ]
}

/**
 * Replaces every `import { X } from 'vant'` by imports of the file and the styles of X. Through Vant's own index, each
 * widget would seem to need all others, and the bundler could not tell which pages share which widgets.
 */
export function vant(): Plugin {
  return {
    name: 'vant',
    enforce: 'post',
    transform: {
      filter: { id: { exclude: /node_modules|type=style/ }, code: /from\s*['"]vant['"]/ },
      handler(code) {
        // The new imports of Vant's files stay on one line. Source maps then stay right, and a component's styles
        // follow Vant's.
        const direct = code.replace(VANT_IMPORT, (_statement, names: string) =>
          names
            .split(',')
            .map((name) => name.trim())
            .filter(Boolean)
            .flatMap(importsOf)
            .join(';'),
        )
        return { code: direct, map: null }
      },
    },
  }
}
