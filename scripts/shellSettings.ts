// The changes that the app needs in a native project from Capacitor's template. Each can be applied again.

const SCHEME = 'tavio'
/** The language of the system's own menus and buttons in the app. */
const LANGUAGE = 'zh-Hans'
/** The oldest version of iOS that the README promises. */
const IOS = '15.4'

interface Version {
  name: string
  code: string
}

// The permissions that the app needs on Android. Newer versions choose and save pictures without the storage
// permissions.
const ANDROID_PERMISSIONS: Record<string, { maxSdk?: number }> = {
  INTERNET: {},
  ACCESS_NETWORK_STATE: {},
  CAMERA: {},
  RECORD_AUDIO: {},
  MODIFY_AUDIO_SETTINGS: {},
  READ_EXTERNAL_STORAGE: { maxSdk: 32 },
  WRITE_EXTERNAL_STORAGE: { maxSdk: 29 },
}

/** Hardware that the app can do without. Declaring so lets devices without a camera or a microphone install it. */
const OPTIONAL_HARDWARE = ['camera', 'camera.autofocus', 'microphone']

const IOS_USAGE_TEXTS = {
  NSCameraUsageDescription: '用于拍摄头像、证件、病历和聊天图片，扫描二维码，以及参加视频会议',
  NSMicrophoneUsageDescription: '用于发送语音消息、语音输入，以及参加视频会议',
  NSPhotoLibraryUsageDescription: '用于从相册选择头像、证件、病历、聊天和意见反馈的图片或视频',
  NSPhotoLibraryAddUsageDescription: '用于将名片和图片保存到相册',
  NSSpeechRecognitionUsageDescription: '用于将您的口述转换为病历文字',
}

/** Adds text to a file of the native project, before an anchor. Throws if a newer template no longer has the anchor. */
function insertBefore(text: string, anchor: string, addition: string) {
  if (text.includes(addition)) return text
  const at = text.lastIndexOf(anchor)
  if (at < 0) throw new Error(`The native project has no ${anchor.trim()}`)
  return text.slice(0, at) + addition + text.slice(at)
}

/**
 * Replaces a pattern in a file of the native project. Throws if a newer template doesn't have it, so `pattern` has to
 * match its own result, too.
 */
function swap(text: string, pattern: RegExp, by: string) {
  if (text.search(pattern) < 0) throw new Error(`The native project has no ${pattern.source}`)
  return text.replace(pattern, by)
}

const PRIVATE = ['root', 'file', 'database', 'sharedpref']
const nothing = [...PRIVATE, ...PRIVATE.map((place) => `device_${place}`), 'external']
  .map((place) => `\n        <exclude domain="${place}" path="." />`)
  .join('')

/** What Android may copy of the app's data, to the cloud or to another phone: nothing. */
export const ANDROID_BACKUP_RULES = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
    <cloud-backup>${nothing}
    </cloud-backup>
    <device-transfer>${nothing}
    </device-transfer>
</data-extraction-rules>
`

function withAndroidSettings(manifest: string) {
  // Backups must not contain the token or patients' data. From Android 12 on, a move to a new phone follows only these
  // rules.
  let text = manifest.replace('android:allowBackup="true"', 'android:allowBackup="false"')
  text = insertBefore(
    text,
    'android:icon=',
    'android:dataExtractionRules="@xml/data_extraction_rules"\n        ',
  )
  text = insertBefore(
    text,
    'android:name=".MainActivity"',
    'android:screenOrientation="portrait"\n            android:windowSoftInputMode="adjustResize"\n            ',
  )
  // Lets the app handle a changed text or display size, which would otherwise restart it.
  text = swap(text, /\|navigation(\|density\|fontScale)?"/, '|navigation|density|fontScale"')
  text = insertBefore(
    text,
    '        </activity>',
    `            <intent-filter>
                <action android:name="android.intent.action.VIEW" />
                <category android:name="android.intent.category.DEFAULT" />
                <category android:name="android.intent.category.BROWSABLE" />
                <data android:scheme="${SCHEME}" />
            </intent-filter>\n`,
  )
  // The app must declare that it looks for camera apps. From Android 11 on, it finds none otherwise.
  text = insertBefore(
    text,
    '</manifest>',
    `    <queries>
        <intent><action android:name="android.media.action.IMAGE_CAPTURE" /></intent>
    </queries>\n`,
  )
  const permissions = Object.entries(ANDROID_PERMISSIONS).map(([name, { maxSdk }]) => {
    const limit = maxSdk ? ` android:maxSdkVersion="${maxSdk}"` : ''
    return `<uses-permission android:name="android.permission.${name}"${limit} />`
  })
  const hardware = OPTIONAL_HARDWARE.map(
    (name) => `<uses-feature android:name="android.hardware.${name}" android:required="false" />`,
  )
  for (const line of [...permissions, ...hardware]) text = insertBefore(text, '</manifest>', `    ${line}\n`)
  return text
}

function withIosSettings(plist: string) {
  const portrait = '<array><string>UIInterfaceOrientationPortrait</string></array>'
  let text = swap(plist, /(<key>CFBundleDevelopmentRegion<\/key>\s*<string>).*</, `$1${LANGUAGE}<`)
  text = swap(
    text,
    /(<key>UISupportedInterfaceOrientations.*<\/key>\s*)<array>[^]*?<\/array>/g,
    `$1${portrait}`,
  )
  const entries = {
    // Makes the app need the full screen, because an iPad keeps to one orientation only then.
    UIRequiresFullScreen: '<true/>',
    // Keeps the system's widgets light: the app has no dark mode.
    UIUserInterfaceStyle: '<string>Light</string>',
    CFBundleURLTypes: `<array><dict><key>CFBundleURLSchemes</key><array><string>${SCHEME}</string></array></dict></array>`,
    ...Object.fromEntries(
      Object.entries(IOS_USAGE_TEXTS).map(([key, why]) => [key, `<string>${why}</string>`]),
    ),
  }
  for (const [key, value] of Object.entries(entries)) {
    if (!text.includes(`<key>${key}</key>`))
      text = insertBefore(text, '</dict>', `\t<key>${key}</key>\n\t${value}\n`)
  }
  return text
}

const withAndroidVersion = (gradle: string, { name, code }: Version) =>
  swap(swap(gradle, /versionCode .*/, `versionCode ${code}`), /versionName .*/, `versionName "${name}"`)

/** Gives the Android app a light theme: it has no dark mode. */
const withLightTheme = (styles: string) =>
  swap(styles, /Theme\.AppCompat\.\w+\.NoActionBar/, 'Theme.AppCompat.Light.NoActionBar')

function withIosVersion(project: string, { name, code }: Version) {
  const settings = {
    MARKETING_VERSION: name,
    CURRENT_PROJECT_VERSION: code,
    IPHONEOS_DEPLOYMENT_TARGET: IOS,
    developmentRegion: `"${LANGUAGE}"`,
  }
  let text = swap(project, /(knownRegions = \(\s*)[^,]+/, `$1"${LANGUAGE}"`)
  for (const [key, value] of Object.entries(settings))
    text = swap(text, new RegExp(`(${key} = ).*;`, 'g'), `$1${value};`)
  return text
}

const withIosTarget = (podfile: string) => swap(podfile, /(platform :ios, ).*/, `$1'${IOS}'`)

/** Makes iOS start with the view controller that `scripts/shell/AppDelegate.swift` defines. */
function withMainViewController(storyboard: string) {
  const text = storyboard.replace(
    'customClass="CAPBridgeViewController" customModule="Capacitor"',
    'customClass="MainViewController" customModule="App" customModuleProvider="target"',
  )
  if (!text.includes('MainViewController')) throw new Error('The native project has no bridge controller')
  return text
}

type Edits = Record<string, (text: string, version: Version) => string>

export const ANDROID_EDITS: Edits = {
  'android/app/src/main/AndroidManifest.xml': withAndroidSettings,
  'android/app/src/main/res/values/styles.xml': withLightTheme,
  'android/app/build.gradle': withAndroidVersion,
}

export const IOS_EDITS: Edits = {
  'ios/App/App/Info.plist': withIosSettings,
  'ios/App/App/Base.lproj/Main.storyboard': withMainViewController,
  'ios/App/App.xcodeproj/project.pbxproj': withIosVersion,
  'ios/App/Podfile': withIosTarget,
}
