import { until } from '@vueuse/core'
import type { Loader } from './useLoader'

/** A stored record, as the draft that its form starts from. */
export interface FormRecord<Draft> {
  /** The record as the server gave it. */
  stored: () => unknown
  draft: () => Draft | false
  reload: () => Promise<Draft | false>
}

export function recordOf<Stored, Draft>(
  loader: Loader<Stored>,
  draftOf: (stored: Stored) => Draft,
): FormRecord<Draft> {
  const draft = () => loader.data !== false && draftOf(loader.data)

  async function reload(): Promise<Draft | false> {
    const hasCome = (await loader.reload()) !== false
    // Another reload may have replaced this one, as when the page has returned meanwhile. Reloading again would replace
    // that one in turn, and the two could go on so for good: this one waits for the other's end.
    if (!hasCome) await until(() => loader.loading).toBe(false)
    return hasCome || !loader.failed ? draft() : false
  }
  return { stored: () => loader.data, draft, reload }
}
