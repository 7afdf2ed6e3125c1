// Makes the Android or iOS project around `dist/`, or brings an existing one up to date.
import { execSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { drawAndroidPictures, drawIosPictures } from './shellPictures'
import { ANDROID_BACKUP_RULES, withAndroidSettings, withIosSettings } from './shellSettings'

const SHELLS = {
  android: {
    file: 'android/app/src/main/AndroidManifest.xml',
    edit: withAndroidSettings,
    draw: drawAndroidPictures,
  },
  ios: { file: 'ios/App/App/Info.plist', edit: withIosSettings, draw: drawIosPictures },
}

const name = process.argv[2]
if (name !== 'android' && name !== 'ios') throw new Error('Name the shell: android or ios')
const { file, edit, draw } = SHELLS[name]

// The copies for web servers would only make the installer larger.
for (const file of readdirSync('dist', { recursive: true, encoding: 'utf8' }))
  if (file.endsWith('.gz')) rmSync(`dist/${file}`)
execSync(`npx cap ${existsSync(name) ? 'sync' : 'add'} ${name}`, { stdio: 'inherit' })
writeFileSync(file, edit(readFileSync(file, 'utf8')))
if (name === 'android')
  writeFileSync('android/app/src/main/res/xml/data_extraction_rules.xml', ANDROID_BACKUP_RULES)
await draw()
console.log(`The project is in ${name}/. Open it with: npx cap open ${name}`)
