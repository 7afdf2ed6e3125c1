import { setTimeout as sleep } from 'node:timers/promises'
import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import { control, serve } from '../serve'
import { removeRows, table, type World } from '../world'

interface Fault {
  /** The path whose call fails; empty for any path. */
  path: string
  times: number
  /** Returns the reply to send in place of the handler's, or nothing to let the handler answer. */
  strike(http: Context): Response | Promise<unknown>
}

export const faultsIn = table((): Fault[] => [])
const heldIn = table((): { path: string; release(refusal: string): void }[] => [])

/** Triggers the first fault that is planned for this path. */
export async function faultyAnswer(world: World, path: string, http: Context): Promise<Response | undefined> {
  const fault = faultsIn(world).find((fault) => fault.times > 0 && [path, ''].includes(fault.path))
  if (!fault) return undefined
  fault.times -= 1
  const answer = await fault.strike(http)
  return answer instanceof Response ? answer : undefined
}

/** A function that a test can set to change every successful reply. */
export const rewritingIn = table((): { rewrite?: (reply: unknown, path: string) => unknown } => ({}))

/** What the forms for a fault begin with: the call that is to fail, and how often. */
const NEXT_CALL = { path: '/user/current-get', times: 1 }

/** Plans a fault for the next calls of a path. */
export function planFault(world: World, { path, times }: typeof NEXT_CALL, strike: Fault['strike']) {
  faultsIn(world).push({ path, times, strike })
}

export const faults = serve(
  {},
  {
    title: '故障（path 留空表示任意接口，/oss 表示上传文件）',
    controls: {
      failNext: control(
        '下次调用失败',
        { ...NEXT_CALL, code: -500, message: '服务繁忙，请稍后再试' },
        (args, world) =>
          planFault(world, args, (http) =>
            http.json({ success: false, code: args.code, message: args.message }),
          ),
      ),
      answerNext: control(
        '下次调用返回指定内容',
        { ...NEXT_CALL, json: '{"success":true,"code":0}' },
        (args, world) =>
          planFault(world, args, (http) => http.body(args.json, 200, { 'Content-Type': 'application/json' })),
      ),
      garbleNext: control('下次调用返回的不是 JSON', NEXT_CALL, (args, world) =>
        planFault(world, args, (http) => http.html('<h1>502 Bad Gateway</h1>', 502)),
      ),
      askUpdateNext: control(
        '下次调用提示更新（1001，强制为 1002）',
        { ...NEXT_CALL, forced: false },
        (args, world) =>
          planFault(world, args, (http) =>
            http.json({
              success: false,
              code: args.forced ? 1002 : 1001,
              title: '发现新版本',
              message: args.forced ? '当前版本已停用，请更新后继续使用' : '新版本已发布，建议更新',
              confirmText: '去更新',
            }),
          ),
      ),
      dropNext: control('下次调用连接中断', NEXT_CALL, (args, world) =>
        planFault(world, args, (http) => {
          // Breaks the connection within the reply. Before the first byte, a browser would silently repeat the call.
          const { socket } = (http.env as HttpBindings).incoming
          socket.end('HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n{')
          return http.body(null)
        }),
      ),
      delayNext: control('下次调用变慢', { ...NEXT_CALL, ms: 3000 }, (args, world) =>
        planFault(world, args, () => sleep(args.ms, undefined, { ref: false })),
      ),
      holdNext: control('挂起下次调用，直到放行', NEXT_CALL, (args, world) =>
        planFault(
          world,
          args,
          (http) =>
            new Promise((goOn) => {
              const release = (message: string) =>
                goOn(message ? http.json({ success: false, code: -500, message }) : undefined)
              heldIn(world).push({ path: args.path, release })
            }),
        ),
      ),
      release: control(
        '放行挂起的调用（填写 refusal 则拒绝）',
        { path: '', refusal: '' },
        ({ path, refusal }, world) => {
          for (const call of removeRows(heldIn(world), (call) => !path || call.path === path))
            call.release(refusal)
        },
      ),
      clearFaults: control('撤销尚未发生的故障', {}, (_, world) => void faultsIn(world).splice(0)),
    },
  },
)
