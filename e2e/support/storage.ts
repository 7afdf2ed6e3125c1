import { randomUUID } from 'node:crypto'
import type { Page } from '@playwright/test'
import type { StorageKeys } from '@/common/storage'
import type { Sandbox } from '../../sandbox/server'

/** Values for the phone's storage, by key. */
export type Stored = Partial<StorageKeys>

/** What the phone stores after a sign-in, once the home page's guide has been seen. */
export function signInStorage(sandbox: Sandbox, account: string): Stored {
  const { user, token, platform } = sandbox.signIn(account)
  const userPlatform = { platform, includes: user.physician?.platformRoleObj }
  return { token, user, userInfo: user, userId: user.id, userPlatform, 'quick-home-guide': 'true' }
}

/**
 * Puts values into the phone's storage just before the app's next start. Later starts keep what the app has changed
 * since.
 */
export async function storeAtNextStart(page: Page, values: Stored) {
  await page.addInitScript(
    ({ mark, entries, keepsTeam }) => {
      if (window !== top || location.protocol !== 'http:' || sessionStorage.getItem(mark)) return
      sessionStorage.setItem(mark, 'stored')
      for (const [key, value] of entries) {
        if (value === undefined) localStorage.removeItem(key)
        else localStorage.setItem(key, JSON.stringify(value))
      }
      // Makes this start look like a reload, since only then the app keeps the chosen team.
      if (keepsTeam) history.replaceState({ depth: 0, addresses: [location.hash.slice(1)] }, '')
    },
    {
      mark: randomUUID(),
      entries: Object.entries(values),
      keepsTeam: !!values.token && !!values.teamId,
    },
  )
}
