// Vite serves the app and passes everything else on to a sandbox that restarts when its files change.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { createServer as createSocketServer, type AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { createServer } from 'vite'
import { announce, PORT } from './announce'

const NOT_THE_APP = String.raw`^/(?!$|\?|index\.html|src/|node_modules/|\.cache/|@|~|__)`

async function freePort() {
  const probe = createSocketServer().listen(0, '127.0.0.1')
  await once(probe, 'listening')
  const { port } = probe.address() as AddressInfo
  await once(probe.close(), 'close')
  return port
}

const origin = `http://127.0.0.1:${PORT}`
const sandboxPort = await freePort()

const vite = await createServer({
  mode: 'sandbox',
  server: {
    host: '127.0.0.1',
    port: PORT,
    strictPort: true,
    proxy: {
      [NOT_THE_APP]: {
        target: `http://127.0.0.1:${sandboxPort}`,
        ws: true,
        bypass: ({ url }) => (existsSync(`public${url}`) ? url : undefined),
      },
    },
  },
})
await vite.listen()

const tsx = fileURLToPath(import.meta.resolve('tsx/cli'))
const watch = ['watch', '--clear-screen=false', 'scripts/devSandbox.ts', String(sandboxPort), origin]
const sandbox = spawn(process.execPath, [tsx, ...watch], { stdio: ['ignore', 'inherit', 'inherit'] })
process.on('exit', () => sandbox.kill())

announce(origin)
