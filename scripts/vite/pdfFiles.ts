import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

const PDF_ROOT = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))

/**
 * The PDF viewer's character maps, fonts and picture decoders. Without the maps, Chinese text is blank, and there is no
 * error.
 */
const FOLDERS = ['cmaps', 'standard_fonts', 'wasm']

/** Copies the files that the PDF viewer loads on demand into the build, under `pdf/`. */
export function pdfFiles(): Plugin {
  return {
    name: 'pdf-files',
    generateBundle() {
      for (const folder of FOLDERS) {
        for (const name of readdirSync(join(PDF_ROOT, folder))) {
          const source = readFileSync(join(PDF_ROOT, folder, name))
          this.emitFile({ type: 'asset', fileName: `pdf/${folder}/${name}`, source })
        }
      }
    },
  }
}
