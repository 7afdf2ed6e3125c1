import { randomUUID } from 'node:crypto'
import type { Page } from '@playwright/test'
import type { StorageKeys } from '@/common/storage'
import type { Sandbox } from '../../sandbox/server'

export type Stored = Partial<StorageKeys>

/** What a sign-in leaves on a phone whose owner has seen the home's guide. */
export function signInStorage(sandbox: Sandbox, account: string): Stored {
  const { user, token, platform } = sandbox.signIn(account)
  const userPlatform = { platform, includes: user.physician?.platformRoleObj }
  return { token, user, userInfo: user, userId: user.id, userPlatform, 'quick-home-guide': 'true' }
}

/** Stores values just before the app's next start; later starts find what the app has made of them. */
export async function storeAtNextStart(page: Page, values: Stored) {
  await page.addInitScript(
    ({ mark, entries, keepsTeam }) => {
      if (window !== top || location.protocol !== 'http:' || sessionStorage.getItem(mark)) return
      sessionStorage.setItem(mark, 'stored')
      for (const [key, value] of entries) {
        if (value === undefined) localStorage.removeItem(key)
        else localStorage.setItem(key, JSON.stringify(value))
      }
      // Only a start that goes on where a reload interrupted keeps the chosen team.
      if (keepsTeam) history.replaceState({ depth: 0, addresses: [location.hash.slice(1)] }, '')
    },
    {
      mark: randomUUID(),
      entries: Object.entries(values),
      keepsTeam: !!values.token && !!values.teamId,
    },
  )
}
