/**
 * Every server path, with what its call takes, gives and does. Features add theirs in their `api.ts`; the sandbox serves
 * them all.
 */
export interface Endpoints {}

export type Path = keyof Endpoints
type PathsThat<Does> = { [P in Path]: Endpoints[P] extends Does ? P : never }[Path]
/** The paths of the calls that `write` takes: they change an existing record. */
export type WritingPath = PathsThat<{ writes: true }>
/** The paths of the calls that `request` takes: they change nothing that a doctor would look for. */
export type RequestPath = Exclude<Path, WritingPath | PathsThat<{ creates: true }>>

/** A call that only reads. `Reply` holds the fields beside the envelope's, such as `{ data: Team }`. */
export interface Call<Body = object, Reply = object> {
  body: Body
  reply: Reply
  wire: Reply
}

/** A call that changes an existing record, and may arrive twice. It is sent through `write`. */
export type Write<Body = object, Reply = object> = Call<Body, Reply> & { writes: true }

/** A call that makes something new each time it arrives, such as a record or a message. It is sent through `create`. */
export type Create<Body = object, Reply = object> = Call<Body, Reply> & { creates: true }

/** A call that changes nothing that a doctor would look for, such as a sign-in, or the note that a message was read. */
export type MinorWrite<Body = object, Reply = object> = Call<Body, Reply>

/** A call that answers a bare JSON value without envelope. `request` hands it over as `bare`. */
export type BareCall<Body> = Call<Body, { bare: boolean | number }>

export interface PageQuery<Query> {
  page: number
  size?: number
  query?: Query
  sort?: Record<string, 'ASC' | 'DESC'>
}

export interface Paging {
  page: number
  total_page: number
  size: number
  total: number
}

/**
 * A call that reads a page of a list. The server sends the paging numbers flat, which `request` gathers in `total`, and
 * may leave out an empty `list`, which `request` adds for every call that names its `page`.
 */
export interface PagedCall<Query, Row, Extra = object, ExtraBody = object> {
  body: PageQuery<Query> & ExtraBody
  reply: { list: Row[]; page: number; total: Paging; next_page: boolean } & Extra
  wire: {
    list?: Row[]
    page: number
    page_total: number
    size: number
    total: number
    next_page?: boolean
  } & Extra
}

export interface ResponseEnvelope {
  success: boolean
  code?: number
  message?: string
  /** The server's time, in seconds. */
  timestamp?: number
  title?: string
  confirmText?: string
}

export type BodyOf<P extends Path> = Endpoints[P]['body']
/**
 * A call's reply, as `request` gives it. A refused reply has none of the call's own fields: test `success` before
 * reading them.
 */
export type ReplyOf<P extends Path> =
  (ResponseEnvelope & { success: true } & Endpoints[P]['reply']) | (ResponseEnvelope & { success: false })
/** A call's reply, as the server sends it. */
export type WireReplyOf<P extends Path> = Endpoints[P]['wire']

export type DataOf<P extends Path> = Endpoints[P]['reply'] extends { data?: infer Data } ? Data : never
export type RowOf<P extends Path> = Endpoints[P]['reply'] extends { list?: Array<infer Row> } ? Row : never
export type QueryOf<P extends Path> = BodyOf<P> extends { query?: infer Query } ? Query : never
