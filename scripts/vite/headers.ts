import type { Plugin, ResolvedConfig } from 'vite'

/** The servers that a build with developer screens may call: any, since a developer can choose one there. */
const ANY_SERVER = ['https:', 'wss:', ...['http', 'ws'].map((scheme) => `${scheme}://127.0.0.1:*`)]

function settingsOf({ env, define = {} }: ResolvedConfig) {
  return (name: string): string => {
    const defined: unknown = define[`import.meta.env.${name}`]
    return typeof defined === 'string' ? JSON.parse(defined) : (env[name] ?? '')
  }
}

/** The addresses that the app may call: its server, and all others in the settings. */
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
    // Addresses of pictures from this phone.
    'blob:',
    'data:',
    ...addresses.flatMap((address) => /^\w+:\/\/[^/]+/.exec(address.trim())?.[0] ?? []),
    ...stores.filter(Boolean).map((host) => `https://${host}`),
    ...(setting('VITE_DEVELOPER_SCREENS') === 'true' ? ANY_SERVER : []),
  ]
}

/**
 * The app's Content-Security-Policy. It allows the app's own script files, and nothing inline or evaluated. The mp3
 * encoder, the PDF viewer and the virtual background compile WebAssembly, and the QR scanner starts its worker from a
 * blob. Pictures and sound may come from any host, since the server names them. The app itself restricts its iframes.
 * Only an app may show it in an iframe: the shells use such addresses.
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
        // Cuts the tie to a web site that has opened the app. The site could otherwise send the app to another chat.
        'Cross-Origin-Opener-Policy': 'same-origin',
        'Strict-Transport-Security': 'max-age=31536000',
      }
      this.emitFile({ type: 'asset', fileName: 'headers.json', source: JSON.stringify(wanted, null, 2) })
      const lines = Object.entries(wanted).map(([name, value]) => `${name}: ${value}`)
      config.logger.info(`\nHave the web server send, but not with assets/:\n\n${lines.join('\n')}\n`)
    },
  }
}
