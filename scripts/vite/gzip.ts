import { createReadStream, createWriteStream } from 'node:fs'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createGzip } from 'node:zlib'
import type { Plugin } from 'vite'

const SHRINKS = /\.(js|css|html|svg|json)$/

/** Writes `x.js.gz` beside each `x.js`, for web servers that can send compressed files. */
export function gzip(): Plugin {
  return {
    name: 'gzip',
    apply: 'build',
    async writeBundle({ dir = '' }, bundle) {
      const files = Object.keys(bundle).filter((name) => SHRINKS.test(name))
      const compress = (name: string) =>
        pipeline(
          createReadStream(join(dir, name)),
          createGzip({ level: 9 }),
          createWriteStream(join(dir, `${name}.gz`)),
        )
      await Promise.all(files.map(compress))
    },
  }
}
