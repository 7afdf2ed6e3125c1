import type { Locator } from '@playwright/test'
import type { App } from './app'

/** The button with exactly this name. */
export const button = (within: Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })

export const tap = (within: Locator, name: string | RegExp) => button(within, name).click()

/** Taps the last of several buttons with this name: the one in the popup on top. */
export const tapLast = (within: Locator, name: string | RegExp) => button(within, name).last().click()

/** Taps a button of the dialog on top, whether the dialog is the page's own or a global one. */
export const answer = ({ page }: App, name: string) => tapLast(page.getByRole('dialog'), name)

/** Opens the menu of a button and picks an item. */
export async function pickFromMenu(within: Locator, opener: string, name: string) {
  await tapLast(within, opener)
  await within.page().getByRole('menuitem', { name }).click()
}
