import type { BodyOf, WritingPath } from './endpoints'
import { sendWrite, type RequestOptions } from './httpClient'

/**
 * Changes what the server has, and resolves as `request` does. After a failure the page reloads its data (`useSubmit`).
 */
export const write = <P extends WritingPath>(path: P, body?: BodyOf<P>, options: RequestOptions = {}) =>
  sendWrite(path, body, options)
