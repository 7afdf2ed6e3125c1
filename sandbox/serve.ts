import type { Hono } from 'hono'
import type { WebSocket } from 'ws'
import type { Category, CategoryQuery } from '@/common/categories'
import type { BodyOf, Path, WireReplyOf } from '@/common/server/endpoints'
import type { MetaData } from '@/common/server/metaData'
import type { UserInfo } from '@/common/user'
import type { World } from './world'

export interface Context {
  world: World
  /** The user who makes the call. On an open path without a session, reading `user` ends the call with code -1. */
  user: UserInfo
  /** The user who makes the call, if signed in. For open paths, which answer without a sign-in. */
  visitor?: UserInfo
  headers: Headers
  /** The query in the call's address. */
  query: Record<string, string>
}

type Payload<P extends Path> = Omit<WireReplyOf<P>, 'success' | 'code' | 'message' | 'timestamp'>

/** Answers a call. Returns the reply's own fields (`{}` for none); `success`, `code` and `timestamp` are added. */
export type Handler<P extends Path> = (body: BodyOf<P>, context: Context) => Payload<P> | Promise<Payload<P>>

type Fields = Record<string, string | number | boolean>

/**
 * Something that happens outside the app, such as a patient's message. Tests trigger it with `sandbox.control`, people
 * on the page `/sandbox/`.
 */
export interface Control<Args extends Fields = Fields, Result = unknown> {
  title: string
  defaults: Args
  /** The values to choose from for a field, on the page `/sandbox/`. */
  choices?: Partial<Record<string, readonly string[]>>
  run(args: Args, world: World): Result
}

type Widened<Args> = { [Name in keyof Args]: Args[Name] extends boolean ? boolean : Args[Name] }

/** Makes a control: `control('患者发来消息', { text: '医生您好' }, ({ text }, world) => …)`. The defaults name its fields. */
export function control<Args extends Fields, Result>(
  title: string,
  defaults: Args,
  run: (args: Widened<Args>, world: World) => Result,
  choices?: { [Name in keyof Args]?: readonly string[] },
): Control<Widened<Args>, Result> {
  return { title, defaults: defaults as Widened<Args>, run, choices }
}

type Settings = {
  [Code in keyof MetaData]?: MetaData[Code] extends string | unknown[]
    ? MetaData[Code]
    : Partial<MetaData[Code]>
}

/** What a module offers beside its endpoints. */
export interface Extras<P extends Path = Path, Controls = Record<string, Control>> {
  /** The heading of the module's controls on the page `/sandbox/`. */
  title?: string
  /** The paths that answer without a sign-in. */
  open?: readonly P[]
  controls?: Controls
  /** The platform's settings by code; data is sent as JSON text. Records of one code are merged. */
  metaData?: (world: World) => Settings
  /** The rows that `/category/list` sends, by `categoryType`. If several modules have a type, their rows are joined. */
  categories?: Record<string, (query: CategoryQuery, context: Context) => Category[]>
  /** Web pages by path (see `htmlPage`); they need no sign-in. */
  pages?: Record<string, (query: Record<string, string>, world: World) => string | Promise<string>>
  /** Routes for anything that is not a JSON call: downloads, form posts, event streams. */
  routes?: (app: Hono, world: World) => void
  /** The handlers of web sockets, by path. */
  sockets?: Record<string, (socket: WebSocket, query: URLSearchParams, world: World) => void>
}

export interface Module extends Extras {
  handlers: Record<string, (body: never, context: Context) => object>
}

/** Makes a module: a feature's share of the sandbox. Add the result to the list in `endpoints.ts`. */
export function serve<
  P extends Path = never,
  Controls extends Record<string, Control> = Record<never, never>,
>(handlers: { [K in P]: Handler<K> }, extras: Extras<NoInfer<P>, Controls> = {}) {
  return { handlers, ...extras }
}

export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}

/** Ends a call with a failed reply, from any depth of its handler. */
export function refuse(code: number, message: string): never {
  throw new Refusal(code, message)
}

/** The row with that id. If there is none, the call fails. */
export function requireRow<Row extends { id?: unknown }>(
  rows: readonly Row[],
  id: Row['id'] | undefined,
): Row {
  return rows.find((row) => row.id === id) ?? refuse(-404, '记录不存在')
}

/** The page of `rows` that a call asks for, with the reply's paging fields. A server may give no more than `most`. */
export function paged<Row>(
  body: { page?: number; size?: number },
  rows: readonly Row[],
  { most = Infinity } = {},
) {
  const page = Number(body.page) || 1
  const size = Math.min(Number(body.size) || 10, most)
  return {
    list: rows.slice((page - 1) * size, page * size),
    page,
    size,
    total: rows.length,
    page_total: Math.ceil(rows.length / size),
    next_page: page * size < rows.length,
  }
}

/** Whether one of the texts contains the keyword. No keyword matches everything. */
export function matches(
  keyword: string | null | undefined,
  ...texts: (string | null | undefined)[]
): boolean {
  const wanted = keyword?.trim().toLowerCase()
  return !wanted || texts.some((text) => text?.toLowerCase().includes(wanted))
}
