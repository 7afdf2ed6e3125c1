import type { CallKind } from './endpoints'

let kinds: Partial<Record<string, CallKind>> = {}

/** Comes with the table of pages, right after the first one has been drawn. */
export const learnCalls = (calls: Record<string, CallKind>) => (kinds = calls)

/** Whether a call changes something that a doctor would look for. */
export const isWrite = (path: string) => kinds[path] === 'Write' || kinds[path] === 'Create'

let failedWrites = 0

/** How many writes were refused or got no answer, for whoever compares two moments. */
export const failedWritesSoFar = () => failedWrites

export function noteFailure(path: string) {
  if (isWrite(path)) failedWrites += 1
}
