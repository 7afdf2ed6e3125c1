// Builds the app and makes the Android or iOS project around it, or brings an existing one up to date.
import { execSync } from 'node:child_process'
import { copyFileSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { loadEnv } from 'vite'
import { DEFAULT_VERSION } from '../src/platform/version'
import { drawAndroidPictures, drawIosPictures } from './shellPictures'
import { ANDROID_EDITS, ANDROID_BACKUP_RULES, IOS_EDITS } from './shellSettings'

const SHELLS = {
  android: {
    files: ANDROID_EDITS,
    sources: 'android/app/src/main/java/app/tavio/doctor',
    ending: '.java',
    draw: drawAndroidPictures,
  },
  ios: { files: IOS_EDITS, sources: 'ios/App/App', ending: '.swift', draw: drawIosPictures },
}

const name = process.argv[2]
if (name !== 'android' && name !== 'ios') throw new Error('Name the shell: android or ios')
const { files, sources, ending, draw } = SHELLS[name]

const env = loadEnv('production', process.cwd())
if (!env.VITE_HOST_PROD) {
  console.error('Name the server in VITE_HOST_PROD (see .env.example): a shell has none at its own origin.')
  process.exit(1)
}
const version = {
  name: env.VITE_APP_VERSION || DEFAULT_VERSION.name,
  code: env.VITE_APP_VERSION_CODE || DEFAULT_VERSION.code,
}

const run = (command: string) => execSync(command, { stdio: 'inherit' })
run('npx vite build --logLevel warn')
// Removes the gzipped files from the build. They are for web servers, and would only make the installer larger.
for (const file of readdirSync('dist', { recursive: true, encoding: 'utf8' }))
  if (file.endsWith('.gz')) rmSync(`dist/${file}`)
run(`npx cap ${existsSync(name) ? 'sync' : 'add'} ${name}`)

for (const [file, edit] of Object.entries(files)) {
  writeFileSync(file, edit(readFileSync(file, 'utf8'), version))
}
// The files in `scripts/shell` replace those of Capacitor's template.
for (const source of readdirSync('scripts/shell'))
  if (source.endsWith(ending)) copyFileSync(`scripts/shell/${source}`, `${sources}/${source}`)
if (name === 'android')
  writeFileSync('android/app/src/main/res/xml/data_extraction_rules.xml', ANDROID_BACKUP_RULES)
await draw()
console.log(`The project is in ${name}/. Open it with: npx cap open ${name}`)
