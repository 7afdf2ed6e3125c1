import { expect, type Locator } from '@playwright/test'

/** Turns the wheels of the open day picker to a day, "2025-03-09", and confirms it. */
export async function pickDay(screen: Locator, day: string) {
  const sheet = screen.getByRole('dialog').filter({ has: screen.page().locator('.van-picker') })
  for (const [index, part] of day.split('-').entries()) {
    const wheel = sheet.locator('.van-picker-column').nth(index)
    await wheel.getByText(new RegExp(`^${part}`)).dispatchEvent('click')
    await expect(wheel.locator('.van-picker-column__item--selected')).toContainText(part)
  }
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(sheet).toBeHidden()
}
