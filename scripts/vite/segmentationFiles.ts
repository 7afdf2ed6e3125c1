import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

const ROOT = dirname(createRequire(import.meta.url).resolve('@mediapipe/selfie_segmentation/package.json'))

/** Copies the script and the model of the meeting's virtual background into the build, under `segmentation/`. */
export function segmentationFiles(): Plugin {
  return {
    name: 'segmentation-files',
    generateBundle() {
      for (const name of readdirSync(ROOT)) {
        if (!name.startsWith('selfie_segmentation') || name.includes('landscape')) continue
        const source = readFileSync(join(ROOT, name))
        this.emitFile({ type: 'asset', fileName: `segmentation/${name}`, source })
      }
    },
  }
}
