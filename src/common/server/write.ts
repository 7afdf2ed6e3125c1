import type { UnsentNotice } from '../edits/storedForms'
import { withUnsentItem } from '../edits/unsentForms'
import type { BodyOf, WritingPath } from './endpoints'
import { sendWrite, type RequestOptions } from './httpClient'

export interface WriteOptions extends RequestOptions {
  /**
   * The name of the write. One that a tap sends without a form needs a name: if the app ends before the server has
   * answered, the first screen lists the write by its name as an unsent item (`withUnsentItem`).
   */
  what?: string
  /**
   * The checks between the tap and the call, such as whether the patient is still alive. Unless they resolve with true,
   * nothing is sent. If the app ends during them, the write is an unsent item, too.
   */
  prepare?: () => unknown
  /**
   * Changes to the unsent item by which the first screen lists this write, where the page's patient or address would
   * mislead.
   */
  unsentNotice?: Partial<UnsentNotice>
}

/**
 * Makes the checks of a write, then sends it by `act`. Until the server has answered, a write that has a name is listed
 * as an unsent item. For `write` and `create` alone.
 */
export const prepareAndSend = <Reply>({ prepare, ...notice }: WriteOptions, act: () => Promise<Reply>) =>
  withUnsentItem(notice, async () => (!prepare || (await prepare()) ? act() : ({ success: false } as Reply)))

/**
 * Changes what the server has, and resolves as `request` does. After a failure the page reloads its data (`useSubmit`).
 */
export function write<P extends WritingPath>(path: P, body?: BodyOf<P>, options: WriteOptions = {}) {
  return prepareAndSend(options, () => sendWrite(path, body, options))
}
