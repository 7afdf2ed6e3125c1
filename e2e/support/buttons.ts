import type { Locator } from '@playwright/test'

/** The button with exactly this name. */
export const button = (within: Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })

export const tap = (within: Locator, name: string | RegExp) => button(within, name).click()
