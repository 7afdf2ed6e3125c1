import type { Context as Http, Hono } from 'hono'
import { Refusal, refuse, type Context, type Module } from '../serve'
import { table, type World } from '../world'
import { addressOf } from './addresses'
import { faultyAnswer, rewritingIn } from './faults'
import { refuseSwappedIds } from './ids'
import { userOfToken } from './sessions'

export interface ReceivedCall {
  path: string
  body: unknown
  headers: Record<string, string>
  userId?: string
}

/** The size of the log of calls. No test makes as many, but a sandbox may run for days. */
const CALLS_KEPT = 5000

export const callsIn = table((): ReceivedCall[] => [])

/** The addresses that were called and that no module serves. */
export const unservedIn = table((): string[] => [])

/** Errors that handlers threw, other than refusals. Each is a fault of the sandbox itself. */
export const crashesIn = table((): string[] => [])

const signInEnded = () => refuse(-1, '登录已失效，请重新登录')

/** The context of a call (its caller, query and headers), for handlers and for raw routes that need the caller. */
export function contextOf(world: World, http: Http): Context {
  const visitor = userOfToken(world, http.req.header('X-Access-Token'))
  return {
    world,
    visitor,
    headers: http.req.raw.headers,
    query: http.req.query(),
    get user() {
      return visitor ?? signInEnded()
    },
  }
}

async function bodyOf(http: Http): Promise<unknown> {
  if (http.req.method === 'GET') return http.req.query()
  const text = await http.req.text()
  try {
    return JSON.parse(text || '{}') ?? {}
  } catch {
    return refuse(-400, '请求内容不是 JSON')
  }
}

const envelope = (code: number, message: string) => ({
  success: code === 0,
  code,
  message,
  timestamp: Math.floor(Date.now() / 1000),
})

/** Leaves an empty `list` out of a reply. A server may do so, and the app has to cope. */
const withoutEmptyList = (reply: object) =>
  'list' in reply && Array.isArray(reply.list) && !reply.list.length ? { ...reply, list: undefined } : reply

/** Answers the JSON calls of all modules. Mount it after their raw routes. */
export function mountApi(app: Hono, world: World, modules: readonly Module[]) {
  const endpoints = new Map(
    modules.flatMap(({ handlers, open = [] }) =>
      Object.entries(handlers).map(([path, handle]) => {
        const isOpen = open.some((openPath) => openPath === path)
        return [addressOf(path), { path, handle, isOpen }] as const
      }),
    ),
  )

  app.on(['GET', 'POST'], '/api/*', async (http) => {
    const endpoint = endpoints.get(http.req.path)
    if (!endpoint) {
      unservedIn(world).push(http.req.path)
      return http.json(envelope(-404, `沙箱没有这个接口：${http.req.path}`), 404)
    }
    const { path, handle, isOpen } = endpoint
    const context = contextOf(world, http)
    const body = await bodyOf(http)
    const calls = callsIn(world)
    // The log gets a copy of the call's body, because a handler may keep the body as a row and change it later.
    calls.push({ path, body: structuredClone(body), headers: http.req.header(), userId: context.visitor?.id })
    if (calls.length > CALLS_KEPT) calls.shift()

    const faulty = await faultyAnswer(world, path, http)
    if (faulty) return faulty
    if (!isOpen && !context.visitor) signInEnded()
    refuseSwappedIds(world, body)
    const reply = await handle(body as never, context)
    if ('bare' in reply) return http.json(reply.bare as boolean | number)
    const { rewrite } = rewritingIn(world)
    const answer = withoutEmptyList(reply)
    return http.json({ ...envelope(0, ''), ...(rewrite ? (rewrite(answer, path) as object) : answer) })
  })

  app.onError((error, http) => {
    if (error instanceof Refusal) return http.json(envelope(error.code, error.message))
    crashesIn(world).push(`${http.req.path}: ${error.stack}`)
    console.error(http.req.path, error)
    return http.json(envelope(-500, '沙箱内部错误'), 500)
  })
}
