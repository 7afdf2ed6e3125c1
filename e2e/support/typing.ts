import type { Page } from '@playwright/test'

/** Types a word that the keyboard has not committed yet (IME composition). */
export async function compose(page: Page, text: string) {
  const keyboard = await page.context().newCDPSession(page)
  for (let end = 1; end <= text.length; end++)
    await keyboard.send('Input.imeSetComposition', {
      text: text.slice(0, end),
      selectionStart: end,
      selectionEnd: end,
    })
}

export async function paste(page: Page, text: string) {
  await page.evaluate((words) => navigator.clipboard.writeText(words), text)
  await page.keyboard.press('ControlOrMeta+V')
}
