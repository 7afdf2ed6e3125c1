import { expect, type Locator } from '@playwright/test'

/** Turns a wheel of an open picker to an entry. `place` counts from 0. */
export async function turnWheel(within: Locator, place: number, entry: string | RegExp) {
  const wheel = within.locator('.van-picker-column').nth(place)
  await wheel.getByText(entry).dispatchEvent('click')
  await expect(wheel.locator('.van-picker-column__item--selected')).toHaveText(entry)
}

/**
 * Turns a date picker's wheels to the first minute of this year, which is in the past. In the last hour of a year the
 * picker starts with the next one.
 */
export async function turnToNewYear(within: Locator) {
  const entries = [`${new Date().getFullYear()}年`, '01月', '01日', '00时', '00分']
  for (const [index, entry] of entries.entries()) await turnWheel(within, index, entry)
}

/** Turns the wheels of the open day picker to a day, "2025-03-09", and confirms it. */
export async function pickDay(screen: Locator, day: string) {
  const sheet = screen.getByRole('dialog').filter({ has: screen.page().locator('.van-picker') })
  for (const [index, part] of day.split('-').entries()) {
    await turnWheel(sheet, index, new RegExp(`^${part}`))
  }
  await sheet.getByRole('button', { name: '完成' }).click()
  await expect(sheet).toBeHidden()
}
