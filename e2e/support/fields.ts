import type { Locator } from '@playwright/test'

/** The text field with exactly this label. */
export const field = (within: Locator, name: string) => within.getByRole('textbox', { name, exact: true })

/** Searches a doctor picker for a name, and ticks that doctor. */
export async function tickDoctor(screen: Locator, name: string) {
  await screen.getByRole('searchbox').fill(name)
  await screen.getByRole('searchbox').press('Enter')
  await screen.getByRole('checkbox', { name }).click()
}
