import { expect } from '@playwright/test'
import type { App } from './app'

/** Searches for patients by name in a picker, and ticks them. */
export async function tickPatients({ screen }: App, ...names: string[]) {
  for (const name of names) {
    await screen.getByRole('searchbox').fill(name)
    await screen.getByRole('searchbox').press('Enter')
    await expect(screen.getByRole('article')).toHaveCount(1)
    await screen.getByRole('checkbox', { name }).click()
  }
}
