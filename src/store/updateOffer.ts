import { shallowRef } from 'vue'
import { parseJson } from '@/common/json'
import type { AppVersionInfo } from '@/common/server/update'
import { storage } from '@/common/storage'
import { topPage } from '@/runtime/navigation'

/** The server's reply when there is an update. */
export interface OfferReply {
  data: AppVersionInfo
  /** The server's time, in seconds. */
  timestamp?: number
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The update offer that the user has put off last: its reply, as JSON text. */
    versionStorage: string
  }
}

const QUIET_SECONDS = 2 * 24 * 60 * 60

/** The offer that the update popup shows over the page that has asked, and what to call when it closes. */
export const openOffer = shallowRef<{ reply: OfferReply; route?: string; close: () => void }>()

/** Whether the user has put off an update offer in the last two days. A forced update can't be put off. */
function isPutOff({ data, timestamp = Date.now() / 1000 }: OfferReply) {
  const earlier = parseJson<Partial<OfferReply>>(storage.get('versionStorage'))
  if (data.forceUpdate || !earlier?.timestamp || earlier.data?.versionCode !== data.versionCode) return false
  return timestamp - earlier.timestamp < QUIET_SECONDS
}

async function offerUpdate(source: string) {
  const route = topPage()?.route
  const { findUpdate } = await import('@/common/server/update')
  const reply = await findUpdate(source)
  if (!reply || isPutOff(reply)) return
  await new Promise<void>((close) => (openOffer.value = { reply, route, close }))
  openOffer.value = undefined
}

let running: Promise<void> | undefined

/** Checks for an update and shows the popup for one. Resolves when the popup has closed, or there is none. */
export function checkAppVersion(source = 'home') {
  return (running ??= offerUpdate(source).finally(() => (running = undefined)))
}
