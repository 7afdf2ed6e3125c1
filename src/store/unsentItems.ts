import { nextTick } from 'vue'
import { momentText } from '@/common/dates'
import type { UnsentItem } from '@/common/edits/storedForms'
import { listUnsentForms } from '@/common/edits/unsentForms'
import { storage } from '@/common/storage'
import { loadScript } from '@/platform/loadScript'

/**
 * The functions that read the unsent items, one for each kind. Most phones have none, so a long script is loaded only
 * if something is stored.
 */
const KINDS: (() => UnsentItem[] | Promise<UnsentItem[]>)[] = [
  async () => {
    if (!storage.get('signatures')) return []
    return (await loadScript(() => import('./signing/unsentSignatures'))).listUnsentSignatures()
  },
  listUnsentForms,
]

/** All unsent items, the newest first, since the list shows only a few at once. */
export async function readUnsentItems() {
  // A form that closes at this moment is stored first.
  await nextTick()
  const items = await Promise.all(KINDS.map((read) => read()))
  return items.flat().sort((one, other) => momentText(other.since).localeCompare(momentText(one.since)))
}
