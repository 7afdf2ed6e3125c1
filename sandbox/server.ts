import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { WebSocketServer } from 'ws'
import type { BodyOf, Path } from '@/common/server/endpoints'
import { modules, type Controls } from './endpoints'
import { callsIn, crashesIn, mountApi, unservedIn } from './engine/api'
import { mountControls, runControl } from './engine/controls'
import { issueToken } from './engine/sessions'
import { platformRolesIn, userOf } from './seed/users'
import type { World } from './world'

export type Sandbox = Awaited<ReturnType<typeof startSandbox>>

const LOCAL = /^(\w+:\/\/)?(localhost|127\.0\.0\.1)(:\d+)?$/i

/**
 * Whether a call comes from a page of this machine, be it at another port or in a shell. A web site that is open in the
 * same browser could otherwise read the sign-in. The host tells when a site's own name leads here.
 */
const isLocal = (host = '', origin = host) => LOCAL.test(host) && LOCAL.test(origin)

/** Serves the built app, with the response headers that the build lists in `headers.json`. */
function mountBuiltApp(app: Hono, root: string) {
  const headers: Record<string, string> = JSON.parse(readFileSync(join(root, 'headers.json'), 'utf8'))
  app.use(
    serveStatic({
      root,
      precompressed: true,
      onFound(_file, http) {
        // Files in `/assets/` are named after their content, so a browser can cache them for good.
        if (http.req.path.startsWith('/assets/')) http.header('Cache-Control', 'max-age=31536000, immutable')
        // The other headers are not for `/assets/`, where the workers are: older browsers would then compile no
        // WebAssembly.
        else for (const [name, value] of Object.entries(headers)) http.header(name, value)
      },
    }),
  )
}

function createApp(world: World, appDir?: string): Hono {
  const app = new Hono()
  app.use(async (http, next) => {
    if (isLocal(http.req.header('Host'), http.req.header('Origin'))) return next()
    return http.text(`沙箱只供本机使用，请打开 ${world.origin}`, 403)
  })
  app.use(cors({ origin: (origin) => origin }))
  for (const { routes, pages = {} } of modules) {
    routes?.(app, world)
    for (const [path, draw] of Object.entries(pages)) {
      app.get(path, async (http) => http.html(await draw(http.req.query(), world)))
    }
  }
  // Shared links name a page of the app in their path. They lead to that page, which the app has after the #.
  app.get('/pages/*', (http) => {
    const { pathname, search } = new URL(http.req.url)
    return http.redirect(`/#${pathname}${search}`)
  })
  mountApi(app, world, modules)
  mountControls(app, world, modules)
  if (appDir) mountBuiltApp(app, appDir)
  return app
}

function acceptSockets(server: Server, world: World): WebSocketServer {
  const sockets = new WebSocketServer({
    server,
    verifyClient: ({ req: { headers } }: { req: IncomingMessage }) => isLocal(headers.host, headers.origin),
  })
  sockets.on('connection', (socket, request) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', world.origin)
    const accept = modules.map((module) => module.sockets?.[pathname]).find(Boolean)
    socket.on('error', () => socket.terminate())
    if (accept) return accept(socket, searchParams, world)
    unservedIn(world).push(pathname)
    socket.close()
  })
  return sockets
}

interface Options {
  /** The port on which the sandbox listens. By default, any free port. */
  port?: number
  /** A server from `listen`, to be used in place of a port. It stays open for the next sandbox. */
  server?: Server
  /** The folder of the built app, if the sandbox is to serve it. */
  appDir?: string
  /** The address at which browsers reach the sandbox, if they go through a proxy. */
  origin?: string
}

/** Replaces the function that answers the server's requests, and closes the connections that are still open. */
function answerWith(server: Server, listener: RequestListener) {
  server.removeAllListeners('request').on('request', listener).closeAllConnections()
}

export async function listen(port = 0) {
  const server = createServer().listen(port, '127.0.0.1')
  await once(server, 'listening')
  return server
}

/** Starts a sandbox with fresh data, which only this computer can reach. */
export async function startSandbox({ port, server: lent, appDir, origin }: Options = {}) {
  const server = lent ?? (await listen(port))
  const world: World = { origin: origin ?? `http://127.0.0.1:${(server.address() as AddressInfo).port}` }
  answerWith(server, getRequestListener(createApp(world, appDir).fetch, { overrideGlobalObjects: false }))
  const sockets = acceptSockets(server, world)

  return {
    url: world.origin,
    /** The sandbox's data, for reading and changing tables: `teamsIn(sandbox.world)`. */
    world,
    calls: callsIn(world),
    unserved: unservedIn(world),
    crashes: crashesIn(world),

    /** The bodies of the calls to a path, oldest first. */
    received: <P extends Path>(path: P) =>
      callsIn(world).flatMap((call) => (call.path === path ? [call.body as BodyOf<P>] : [])),

    /** Runs a control: `sandbox.control('failNext', { path: '/team/get' })`. */
    control: <Name extends keyof Controls>(name: Name, args: Partial<Controls[Name]['defaults']> = {}) =>
      runControl(world, modules, name, args) as ReturnType<Controls[Name]['run']>,

    /** Signs a user in without the sign-in screen, by user id or phone number. */
    signIn(idOrPhone: string) {
      const user = userOf(world, idOrPhone)
      const platform = platformRolesIn(world).get(user.id) ?? 'PatientManage'
      return { user, platform, token: issueToken(world, user.id) }
    },

    async close() {
      for (const socket of sockets.clients) socket.terminate()
      sockets.close()
      answerWith(server, (request) => request.socket.destroy())
      if (!lent) await once(server.close(), 'close')
    },
  }
}
