/** Every server path with its `Call`. Features add theirs in their `api.ts`; the sandbox serves them all. */
export interface Endpoints {}

export type Path = keyof Endpoints

/** `Reply` holds the fields beside the envelope's, such as `{ data: Team }`. */
export interface Call<Body = object, Reply = object> {
  body: Body
  reply: Reply
  wire: Reply
}

/**
 * For a call that writes but is named like a read: `/patient/temp-phone-get` places a phone call. `unanswered.ts` tells
 * the others by their names, since no write is repeated without a question.
 */
export type Writes<Named extends Call> = Named & { writes: true }
export type Misleading = {
  [P in Path]: Endpoints[P] extends { writes: true } ? P : never
}[Path]

/** A call that answers a bare JSON value without envelope. `request` hands it over as `bare`. */
export type BareCall<Body> = Call<Body, { bare: boolean | number }>

export interface PageQuery<Query> {
  page?: number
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

/** A list. The server sends the paging numbers flat; `request` gathers them in `total`. */
export interface PagedCall<Query, Row, Extra = object, ExtraBody = object> {
  body: PageQuery<Query> & ExtraBody
  reply: { list: Row[]; page: number; total: Paging; next_page: boolean } & Extra
  wire: {
    list: Row[]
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
/** A refused reply has none of the call's own fields: test `success` before reading them. */
export type ReplyOf<P extends Path> =
  (ResponseEnvelope & { success: true } & Endpoints[P]['reply']) | (ResponseEnvelope & { success: false })
export type WireReplyOf<P extends Path> = Endpoints[P]['wire']

export type DataOf<P extends Path> = Endpoints[P]['reply'] extends { data?: infer Data } ? Data : never
export type RowOf<P extends Path> = Endpoints[P]['reply'] extends { list?: Array<infer Row> } ? Row : never
export type QueryOf<P extends Path> = BodyOf<P> extends { query?: infer Query } ? Query : never
