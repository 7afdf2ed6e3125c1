// Makes the Android or iOS project around `dist/`, or brings an existing one up to date.
import { execSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { withAndroidSettings, withIosSettings } from './shellSettings'

const SHELLS = {
  android: { add: 'android', file: 'android/app/src/main/AndroidManifest.xml', edit: withAndroidSettings },
  // Swift packages come with Xcode, so nothing else needs installing.
  ios: { add: 'ios --packagemanager SPM', file: 'ios/App/App/Info.plist', edit: withIosSettings },
}

const name = process.argv[2]
if (name !== 'android' && name !== 'ios') throw new Error('Name the shell: android or ios')
const { add, file, edit } = SHELLS[name]

execSync(existsSync(name) ? `npx cap sync ${name}` : `npx cap add ${add}`, { stdio: 'inherit' })
writeFileSync(file, edit(readFileSync(file, 'utf8')))
console.log(`The project is in ${name}/. Open it with: npx cap open ${name}`)
