import { momentText } from '@/common/dates'
import type { UnsentNotice } from '@/common/edits/storedForms'
import { storage } from '@/common/storage'
import { loadScript } from '@/platform/loadScript'
import { listUnsentForms } from './unsentForms'

/** Something that the user took for done, and that never reached the server. */
export interface UnsentItem extends UnsentNotice {
  id: string
  /** Ends a matter of which the user only has to know, once it was tapped. */
  end?(): unknown
}

/**
 * Each reads the matters of one kind. Most phones have none, so a long script is loaded only if something is stored.
 */
const KINDS: (() => UnsentItem[] | Promise<UnsentItem[]>)[] = [
  async () => {
    if (!storage.get('signatures')) return []
    return (await loadScript(() => import('./signing/unsentSignatures'))).listUnsentSignatures()
  },
  listUnsentForms,
]

/** The newest first: the list shows only a few at once. */
export const readUnsentItems = async () =>
  (await Promise.all(KINDS.map((read) => read())))
    .flat()
    .sort((one, other) => momentText(other.since).localeCompare(momentText(one.since)))
