import { momentText } from '@/common/dates'
import { storage } from '@/common/storage'
import type { PlatformRole } from '@/common/user'
import { loadScript } from '@/platform/loadScript'
import { openForms } from './openForms'

/** Something that the user took for done, and that never reached the server. */
export interface OpenMatter {
  id: string
  /** Such as "处方已签名，未提交". */
  what: string
  /** The patient or the receivers, if they are known. */
  whom?: string
  /** When the user did it. */
  since?: number | string
  /** The address that a tap opens. */
  to: string
  /** For what is only to be known: it has done so once it was tapped. */
  end?(): unknown
  /** In which team it then works, if neither the address nor a record says so. */
  team?: string
  /** The platform on which the user did it. */
  platform?: PlatformRole
}

/** Each gives those of its kind. Most phones have none, so a long script is loaded only if something is stored. */
const KINDS: (() => OpenMatter[] | Promise<OpenMatter[]>)[] = [
  async () => {
    if (!storage.get('signatures')) return []
    return (await loadScript(() => import('./signing/openSignatures'))).openSignatures()
  },
  openForms,
]

/** The newest first: the list shows only a few at once. */
export const readOpenMatters = async () =>
  (await Promise.all(KINDS.map((read) => read())))
    .flat()
    .sort((one, other) => momentText(other.since).localeCompare(momentText(one.since)))
