import type { Plugin, ResolvedConfig } from 'vite'

/** A developer may name any server. */
const ANY_SERVER = ['https:', 'wss:', ...['http', 'ws'].map((scheme) => `${scheme}://127.0.0.1:*`)]

function settingsOf({ env, define = {} }: ResolvedConfig) {
  return (name: string): string => {
    const defined: unknown = define[`import.meta.env.${name}`]
    return typeof defined === 'string' ? JSON.parse(defined) : (env[name] ?? '')
  }
}

/** Where the app may send anything: its server and what the settings name besides. */
function connections(setting: (name: string) => string) {
  const server = setting('VITE_HOST_PROD')
  const addresses = [
    server,
    server.replace(/^http/, 'ws'),
    ...['VITE_MEETING_SIGNAL_URL', 'VITE_ANALYTICS_URL', 'VITE_REGION_FILE'].map(setting),
  ]
  const stores = setting('VITE_OBJECT_STORE_HOSTS').split(/[\s,]+/)
  return [
    "'self'",
    // Pictures that were taken on this phone.
    'blob:',
    'data:',
    ...addresses.flatMap((address) => /^\w+:\/\/[^/]+/.exec(address.trim())?.[0] ?? []),
    ...stores.filter(Boolean).map((host) => `https://${host}`),
    ...(setting('VITE_DEVELOPER_SCREENS') === 'true' ? ANY_SERVER : []),
  ]
}

/**
 * The app runs its own script files and nothing inline or evaluated. The mp3 encoder, the PDF viewer and the
 * virtual background compile WebAssembly, and the QR scanner starts its worker from a blob. Pictures and sound
 * are not restricted: they come from whichever hosts the server names. The app itself confines its frames, and
 * only an app may frame it: the shells name theirs so.
 */
const policy = (setting: (name: string) => string) =>
  [
    "script-src 'self' 'wasm-unsafe-eval'",
    `connect-src ${[...new Set(connections(setting))].join(' ')}`,
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'none'",
    "frame-ancestors 'self' https://localhost capacitor://localhost",
  ].join('; ')

/** Prints the headers that the app's web server must send, and leaves them in `headers.json`. */
export function headers(): Plugin {
  let config: ResolvedConfig
  return {
    name: 'headers',
    apply: 'build',
    configResolved: (resolved) => void (config = resolved),
    generateBundle() {
      const wanted = {
        'Content-Security-Policy': policy(settingsOf(config)),
        'X-Content-Type-Options': 'nosniff',
        'Referrer-Policy': 'strict-origin',
        // A site that has opened the app could otherwise move it to another chat.
        'Cross-Origin-Opener-Policy': 'same-origin',
        'Strict-Transport-Security': 'max-age=31536000',
      }
      this.emitFile({ type: 'asset', fileName: 'headers.json', source: JSON.stringify(wanted, null, 2) })
      const lines = Object.entries(wanted).map(([name, value]) => `${name}: ${value}`)
      config.logger.info(`\nHave the web server send, but not with assets/:\n\n${lines.join('\n')}\n`)
    },
  }
}
