import { execFileSync, spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { ANDROID_EDITS, IOS_EDITS } from './shellSettings'

const folder = mkdtempSync(join(tmpdir(), 'shell-'))
afterAll(() => rmSync(folder, { recursive: true }))

const has = (tool: string) => !spawnSync(tool, ['--version']).error

/** The files of Capacitor's template after the changes, which are applied twice, as by an update. */
function edited(template: string, files: typeof ANDROID_EDITS) {
  execFileSync('tar', ['xzf', `node_modules/@capacitor/cli/assets/${template}.tar.gz`, '-C', folder])
  const version = { name: '2.3.1', code: '231' }
  const texts = Object.entries(files).map(([file, edit]) => {
    const text = readFileSync(join(folder, file.replace(/^(android|ios)\//, '')), 'utf8')
    const once = edit(text, version)
    expect(edit(once, version)).toBe(once)
    return [basename(file), once]
  })
  return Object.fromEntries(texts) as Record<string, string>
}

test('the Android project has its permissions, version and light theme', () => {
  const {
    'AndroidManifest.xml': manifest = '',
    'styles.xml': styles,
    'build.gradle': gradle,
  } = edited('android-template', ANDROID_EDITS)
  const permissions = [...manifest.matchAll(/permission\.(\w+)"(?: android:maxSdkVersion="(\d+)")?/g)]
  expect(permissions.map(([, name, maxSdk]) => [name, maxSdk].filter(Boolean).join(' '))).toEqual([
    'INTERNET',
    'ACCESS_NETWORK_STATE',
    'CAMERA',
    'RECORD_AUDIO',
    'MODIFY_AUDIO_SETTINGS',
    'READ_EXTERNAL_STORAGE 32',
    'WRITE_EXTERNAL_STORAGE 29',
  ])
  expect(manifest).toMatch(/configChanges=".*density\|fontScale"/)
  expect(manifest).toContain('android.media.action.IMAGE_CAPTURE')
  expect(gradle).toMatch(/versionCode 231\s+versionName "2.3.1"/)
  expect(styles).not.toContain('DayNight')
})

test('the iOS project has its language, version and oldest system', () => {
  const {
    'Info.plist': plist,
    'project.pbxproj': project = '',
    Podfile: podfile,
  } = edited('ios-pods-template', IOS_EDITS)
  expect(plist).toMatch(/CFBundleDevelopmentRegion<\/key>\s*<string>zh-Hans</)
  expect(project).toMatch(/developmentRegion = "zh-Hans";[^]*knownRegions = \(\s*"zh-Hans",\s*Base,/)
  for (const [name, value] of [
    ['MARKETING_VERSION', '2.3.1'],
    ['CURRENT_PROJECT_VERSION', '231'],
    ['IPHONEOS_DEPLOYMENT_TARGET', '15.4'],
  ] as const)
    expect(new Set(project.match(new RegExp(`${name} = .*`, 'g')))).toEqual(new Set([`${name} = ${value};`]))
  expect(podfile).toContain("platform :ios, '15.4'")
})

test('the web view keeps clear of bars, cutout and keyboard', () => {
  const activity = readFileSync('scripts/shell/MainActivity.java', 'utf8')
  expect(activity).toMatch(/systemBars\(\)[^]*displayCutout\(\)[^]*ime\(\)[^]*setPadding[^]*CONSUMED/)
})

// Android's own classes are not available here, so errors about missing classes don't count.
const MISSING = /does not exist|cannot find symbol|does not override/

test.runIf(has('javac'))(
  'the Java sources compile, as far as that shows without Android',
  { timeout: 60_000 },
  () => {
    const sources = readdirSync('scripts/shell').flatMap((name) =>
      name.endsWith('.java') ? `scripts/shell/${name}` : [],
    )
    const { stderr } = spawnSync('javac', ['-proc:none', '-Xmaxerrs', '9999', '-d', folder, ...sources])
    const faults = String(stderr).match(/^.*error: .*$/gm) ?? []
    expect(faults.filter((fault) => !MISSING.test(fault))).toEqual([])
  },
)

test.runIf(has('aapt2'))('the Android resources compile', { timeout: 60_000 }, () => {
  execFileSync('aapt2', ['compile', '--dir', join(folder, 'app/src/main/res'), '-o', join(folder, 'res.zip')])
})
