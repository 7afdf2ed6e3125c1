import type { Hono } from 'hono'
import type { WebSocket } from 'ws'
import type { Category, CategoryQuery } from '@/common/categories'
import type { BodyOf, Path, WireReplyOf } from '@/common/server/endpoints'
import type { MetaData } from '@/common/server/metaData'
import type { UserInfo } from '@/common/user'
import type { World } from './world'

export interface Context {
  world: World
  /** The caller. On an open path without a session, reading `user` ends the call with code -1. */
  user: UserInfo
  /** The caller of an open path, if signed in. */
  visitor?: UserInfo
  headers: Headers
  /** The values in the call's address. */
  query: Record<string, string>
}

type Payload<P extends Path> = Omit<WireReplyOf<P>, 'success' | 'code' | 'message' | 'timestamp'>

/** Returns the reply's own fields (`{}` for none); `success`, `code` and `timestamp` are added. */
export type Handler<P extends Path> = (body: BodyOf<P>, context: Context) => Payload<P> | Promise<Payload<P>>

type Fields = Record<string, string | number | boolean>

/** Something that happens outside the app. Tests run it with `sandbox.control`, people on the page `/sandbox/`. */
export interface Control<Args extends Fields = Fields, Result = unknown> {
  title: string
  defaults: Args
  /** The values that the page offers for a field. */
  choices?: Partial<Record<string, readonly string[]>>
  run(args: Args, world: World): Result
}

type Widened<Args> = { [Name in keyof Args]: Args[Name] extends boolean ? boolean : Args[Name] }

/** `control('患者发来消息', { text: '医生您好' }, ({ text }, world) => …)`: the defaults name the fields. */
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
  /** The rows of `/category/list`, by `categoryType`. Modules that share a type add up. */
  categories?: Record<string, (query: CategoryQuery, context: Context) => Category[]>
  /** Web pages by path (see `htmlPage`); they need no sign-in. */
  pages?: Record<string, (query: Record<string, string>, world: World) => string | Promise<string>>
  /** Anything that is not a JSON call: downloads, form posts, event streams. */
  routes?: (app: Hono, world: World) => void
  /** Web sockets by path. */
  sockets?: Record<string, (socket: WebSocket, query: URLSearchParams, world: World) => void>
}

export interface Module extends Extras {
  handlers: Record<string, (body: never, context: Context) => object>
}

/** A feature's share of the sandbox. Add the result to the list in `endpoints.ts`. */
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

/** Ends the call, from any depth, with a failed reply. */
export function refuse(code: number, message: string): never {
  throw new Refusal(code, message)
}

/** The row with that id, or a failed reply. */
export function requireRow<Row extends { id?: unknown }>(
  rows: readonly Row[],
  id: Row['id'] | undefined,
): Row {
  return rows.find((row) => row.id === id) ?? refuse(-404, '记录不存在')
}

/** The page of `rows` that the body asks for, with the paging fields of the wire. A server may give no more than `most`. */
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
