import type { Locator } from '@playwright/test'

/** All texts, fields and buttons of a page with their states, except popups and countdowns. */
export const shownOn = (screen: Locator) =>
  screen.evaluate((layer: HTMLElement) => {
    const isOnPage = (part: Element) =>
      part.checkVisibility() && !part.closest('[role=dialog], [role=status]')
    const texts = [...layer.querySelectorAll('*')].flatMap((box) =>
      isOnPage(box)
        ? [...box.childNodes].flatMap((node) => (node instanceof Text && node.data.trim()) || [])
        : [],
    )
    const fields = [...layer.querySelectorAll<HTMLInputElement>('input, textarea')]
      .filter(isOnPage)
      .map((field) => `${field.ariaLabel}: ${field.value} ${field.checked} ${field.disabled}`)
    const states = [...layer.querySelectorAll('[aria-checked], button')]
      .filter(isOnPage)
      .map(
        (part) => `${part.ariaLabel ?? part.textContent}: ${part.ariaChecked} ${part.matches(':disabled')}`,
      )
    return [...texts, ...fields, ...states].map((part) => part.replace(/(\d+[天时分])*\d+秒/, '…秒'))
  })
