import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs'
import { join, resolve } from 'node:path'

const BUILDS = resolve('.cache/builds')
const INPUTS = ['src', 'public', 'scripts/vite', 'index.html', 'vite.config.ts', 'package-lock.json']
const KEPT_MS = 30 * 60_000

function filesOf(path: string): string[] {
  if (!existsSync(path)) return []
  if (!statSync(path).isDirectory()) return path.endsWith('.test.ts') ? [] : [path]
  return readdirSync(path).flatMap((name) => filesOf(join(path, name)))
}

function fingerprint(settings: object) {
  const stamps = INPUTS.flatMap(filesOf).map((file) => [file, statSync(file).mtimeMs])
  return createHash('sha1')
    .update(JSON.stringify([settings, stamps]))
    .digest('hex')
    .slice(0, 12)
}

function dropUnusedBuilds() {
  for (const folder of readdirSync(BUILDS).map((name) => join(BUILDS, name))) {
    if (Date.now() - statSync(folder).mtimeMs > KEPT_MS) rmSync(folder, { recursive: true, force: true })
  }
}

/**
 * Builds the app with exactly these settings (no .env file is read) and gives its folder. A build is named
 * after its inputs, so an unchanged app is not built again and a running test never has its files replaced.
 */
export async function buildForTests(settings: Record<`VITE_${string}`, string> = {}) {
  const folder = join(BUILDS, fingerprint(settings))
  mkdirSync(BUILDS, { recursive: true })
  if (!existsSync(folder)) {
    const outDir = `${folder}-${process.pid}`
    const { build } = await import('vite')
    const define = Object.fromEntries(
      Object.entries(settings).map(([name, value]) => [`import.meta.env.${name}`, JSON.stringify(value)]),
    )
    await build({ logLevel: 'warn', envDir: false, define, build: { outDir } })
    if (existsSync(folder)) rmSync(outDir, { recursive: true })
    else renameSync(outDir, folder)
  }
  utimesSync(folder, new Date(), new Date())
  dropUnusedBuilds()
  return folder
}
