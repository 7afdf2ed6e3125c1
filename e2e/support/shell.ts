import { readFileSync } from 'node:fs'
import type { AppPlugin } from '@capacitor/app'
import type { BrowserPlugin } from '@capacitor/browser'
import type { PermissionState } from '@capacitor/core'
import type { FilesystemPlugin } from '@capacitor/filesystem'
import type { SharePlugin } from '@capacitor/share'
import type { StatusBarPlugin } from '@capacitor/status-bar'
import type { PhonePlugin } from '@/platform/shell/android'
import type { App } from './app'
import { IPHONE } from './phone'

type Os = 'android' | 'ios'
type Permission = 'CAMERA' | 'RECORD_AUDIO' | 'WRITE_EXTERNAL_STORAGE'

/** The shell's plug-ins, by the names under which the app calls them. */
interface Plugins {
  App: AppPlugin
  Browser: BrowserPlugin
  Filesystem: FilesystemPlugin
  Phone: PhonePlugin
  Share: SharePlugin
  StatusBar: StatusBarPlugin
  SecureStorage: Safe
}

/** The methods that `@aparajita/capacitor-secure-storage` calls on the phone. */
interface Safe {
  internalGetItem(asked: { prefixedKey: string }): Promise<{ data: string | null }>
  internalSetItem(given: { prefixedKey: string; data: string; access: number }): Promise<void>
  internalRemoveItem(asked: { prefixedKey: string }): Promise<{ success: boolean }>
}

/** The native methods that journeys need. All others are missing, as in a shell without them. */
type Native = {
  [Name in keyof Plugins]: Partial<Omit<Plugins[Name], 'addListener' | 'removeAllListeners'>>
}

/** A call of a plug-in's method, as the bridge sends it to the native side. */
interface Call {
  callbackId: string
  pluginId: string
  methodName: string
  options: Record<string, unknown>
}

interface Answer {
  success: boolean
  /** Whether the bridge keeps the callback for further answers, as a listener needs it. */
  save?: boolean
  data?: unknown
  error?: { message: string }
}

interface Header {
  name: string
  methods: { name: string; rtype?: 'promise' | 'callback' }[]
}

declare global {
  function askShell(call: Omit<Call, 'callbackId'>): Promise<Answer[]>
  function tellApp(pluginId: string, eventName: string, data: unknown): boolean
}

const BRIDGES = {
  android: '@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  ios: '@capacitor/ios/Capacitor/Capacitor/assets/native-bridge.js',
}

/** Runs in the browser: the native end of the bridge. */
function connect(os: Os, headers: Header[]) {
  const listeners: Call[] = []
  const answerWith = (call: Call, answers: Answer[]) =>
    answers.forEach((answer) => Reflect.get(Capacitor ?? {}, 'fromNative')({ ...call, ...answer }))

  async function postMessage(message: string | Call) {
    const call = typeof message === 'string' ? (JSON.parse(message) as Call) : message
    if (call.methodName === 'addListener') listeners.push(call)
    answerWith(call, await askShell(call))
  }

  globalThis.tellApp = (pluginId, eventName, data) => {
    const heard = listeners.filter(
      (call) => call.pluginId === pluginId && call.options.eventName === eventName,
    )
    for (const call of heard) answerWith(call, [{ success: true, save: true, data }])
    return heard.length > 0
  }
  Object.assign(window, {
    Capacitor: { DEBUG: false, isLoggingEnabled: false, Plugins: {}, PluginHeaders: headers },
    WEBVIEW_SERVER_URL: location.origin,
    ...(os === 'ios'
      ? { webkit: { messageHandlers: { bridge: { postMessage } } } }
      : { androidBridge: { postMessage } }),
  })
  // Answers the bridge, which uses `prompt` to ask whether it should handle cookies and requests, too.
  if (os === 'ios') window.prompt = () => 'false'
}

/** Runs in the browser. Removes what a web view lacks, and makes the system ask for permission to use a device. */
function limit(os: Os, userAgent: string) {
  const drop = (owner: object, ...names: string[]) =>
    names.forEach((name) => Reflect.deleteProperty(owner, name))
  drop(window, 'Notification', 'SpeechRecognition', 'webkitSpeechRecognition')
  drop(Navigator.prototype, 'setAppBadge', 'clearAppBadge', 'share', 'canShare')
  if (os === 'ios') Object.defineProperty(navigator, 'userAgent', { value: userAgent })
  else ScreenOrientation.prototype.lock = () => Promise.reject(new DOMException('', 'NotSupportedError'))
  // Makes every question for a permission's state end with "denied", as older web views do.
  Permissions.prototype.query = async () => ({ state: 'denied' }) as PermissionStatus

  const system = async (methodName: string, options: Record<string, unknown>) =>
    (await askShell({ pluginId: 'System', methodName, options }))[0]?.success
  window.open = (url) => (void system('open', { url: String(url) }), null)

  const click = HTMLAnchorElement.prototype.click
  HTMLAnchorElement.prototype.click = function () {
    if (!this.download) click.call(this)
  }

  const capture = MediaDevices.prototype.getUserMedia
  MediaDevices.prototype.getUserMedia = async function (wanted) {
    const permissions = [...(wanted?.video ? ['CAMERA'] : []), ...(wanted?.audio ? ['RECORD_AUDIO'] : [])]
    if (!(await system('allow', { permissions })))
      throw new DOMException('Permission denied', 'NotAllowedError')
    return capture.call(this, wanted)
  }
}

const headersOf = (native: Partial<Native>): Header[] =>
  Object.entries(native).map(([name, methods]) => ({
    name,
    methods: [
      { name: 'addListener', rtype: 'callback' },
      { name: 'removeListener' },
      ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' as const })),
    ],
  }))

/**
 * Runs the app as in its Capacitor shell: with Capacitor's own bridge, a native side that is played here, and without
 * the functions that a web view lacks. Call it before `open`.
 */
export async function enterShell({ page }: App, os: Os) {
  const calls: { name: string; options: unknown }[] = []
  const unheard: { pluginId: string; eventName: unknown; data: unknown }[] = []
  const answers: Partial<Record<Permission, PermissionState>> = {}
  /** The permissions that the phone has given. A current Android lets apps save pictures without a question. */
  let permissions: Partial<Record<Permission, PermissionState>> = { WRITE_EXTERNAL_STORAGE: 'granted' }

  const safe = new Map<string, string>()
  /** Asks for a permission as the phone's system does. The question is repeated until the answer is final. */
  function ask(permission: Permission) {
    if (!/granted|denied/.test(permissions[permission] ?? '')) {
      calls.push({ name: 'System.ask', options: permission })
      permissions[permission] = answers[permission] ?? 'granted'
    }
    return permissions[permission]
  }

  const android: Partial<Native> = {
    Phone: {
      checkPermissions: async () => permissions,
      requestPermissions: async (wanted) =>
        Object.fromEntries(wanted.permissions.map((each) => [each, ask(each as Permission)])),
      async openSettings() {
        permissions = { CAMERA: 'granted', RECORD_AUDIO: 'granted', WRITE_EXTERNAL_STORAGE: 'granted' }
      },
      savePicture: async () => {},
      openFile: async () => {},
      paintStatusBar: async () => {},
      clearCache: async () => {},
    },
  }
  const ios: Partial<Native> = {
    Filesystem: {
      writeFile: async ({ path }) => ({ uri: `file:///caches/${path}` }),
      deleteFile: async () => {},
    },
    Share: { share: async () => ({ activityType: 'com.apple.UIKit.activity.SaveToCameraRoll' }) },
    StatusBar: { setStyle: async () => {} },
    Phone: { clearCache: async () => {} },
  }
  const native: Partial<Native> = {
    SecureStorage: {
      internalGetItem: async ({ prefixedKey }) => ({ data: safe.get(prefixedKey) ?? null }),
      internalSetItem: async ({ prefixedKey, data }) => void safe.set(prefixedKey, data),
      internalRemoveItem: async ({ prefixedKey }) => ({ success: safe.delete(prefixedKey) }),
    },
    App: os === 'android' ? { minimizeApp: async () => {} } : {},
    Browser: { open: async () => {} },
    ...(os === 'android' ? android : ios),
  }
  const system = {
    open: async () => {},
    async allow(wanted: { permissions: Permission[] }) {
      if (!wanted.permissions.every((each) => ask(each) === 'granted')) throw new Error('refused')
    },
  }

  /** The events that the shell has kept for a listener that the app adds only now. */
  const kept = ({ pluginId, options }: Call) =>
    unheard
      .filter((event) => event.pluginId === pluginId && event.eventName === options.eventName)
      .map((event) => unheard.splice(unheard.indexOf(event), 1)[0]?.data)

  async function answer(call: Call): Promise<Answer[]> {
    const { pluginId, methodName, options } = call
    if (methodName === 'addListener') return kept(call).map((data) => ({ success: true, save: true, data }))
    const method: unknown = Reflect.get({ ...native, System: system }[pluginId as 'App'] ?? {}, methodName)
    if (typeof method !== 'function') return []
    calls.push({ name: `${pluginId}.${methodName}`, options })
    try {
      return [{ success: true, data: await method(options) }]
    } catch (error) {
      return [{ success: false, error: { message: (error as Error).message } }]
    }
  }

  await page.exposeFunction('askShell', answer)
  const bridge = readFileSync(`node_modules/${BRIDGES[os]}`, 'utf8')
  await page.addInitScript(`if (self === top && location.protocol !== 'about:') {
    (${connect})(${JSON.stringify(os)}, ${JSON.stringify(headersOf(native))});
    ${bridge}
    (${limit})(${JSON.stringify(os)}, ${JSON.stringify(IPHONE)});
  }`)

  async function tell(pluginId: keyof Plugins, eventName: string, data: object = {}) {
    const event = { pluginId, eventName, data }
    const heard = await page.evaluate(
      (told) => 'tellApp' in globalThis && tellApp(told.pluginId, told.eventName, told.data),
      event,
    )
    if (!heard) unheard.push(event)
  }

  return {
    /**
     * The answers that the user gives to the system's questions for permissions: "granted" by default, "denied" for
     * good.
     */
    answers,

    /** Replaces some native methods from now on. */
    play(changed: Partial<Native>) {
      for (const [name, methods] of Object.entries(changed))
        Object.assign(native[name as 'App'] ?? {}, methods)
    },

    /** Sends a plug-in's event to the app: `tell('App', 'appUrlOpen', { url: 'tavio://pages/user' })`. */
    tell,

    /** Android's back key. */
    back: () => tell('App', 'backButton', { canGoBack: true }),

    /**
     * The calls of a native method, oldest first: `asked('App.minimizeApp')`. `System.ask` are the system's questions.
     */
    asked: (name: `${keyof Plugins | 'System'}.${string}`) =>
      calls.filter((call) => call.name === name).map(({ options }) => options),
  }
}
