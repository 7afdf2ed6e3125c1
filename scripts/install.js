// Plain JavaScript without dependencies: it runs before anything is installed.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

const read = (file) => JSON.parse(readFileSync(file, 'utf8'))

function isInstalled([folder, locked]) {
  const manifest = `${folder}/package.json`
  return existsSync(manifest) && read(manifest).version === locked.version
}

const needed = Object.entries(read('package-lock.json').packages).filter(
  ([folder, locked]) => folder && !locked.optional && !locked.devOptional,
)

if (!needed.every(isInstalled)) {
  console.log('Installing packages…')
  const install = 'npm install --include=dev --no-audit --no-fund --loglevel=error'
  process.exitCode = spawnSync(install, { shell: true, stdio: 'inherit' }).status ?? 1
}
