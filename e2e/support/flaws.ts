import AxeBuilder from '@axe-core/playwright'
import type { Locator, Page } from '@playwright/test'

/** What is plainly wrong with a page as it is drawn: nothing on it, leaked values, broken pictures. */
export const flawsOf = (screen: Locator) =>
  screen.evaluate((layer: HTMLElement) => {
    const LEAK = /.{0,20}(\bundefined\b|\bnull\b|\bNaN\b|\[object \w+\]|Invalid Date).{0,20}/g
    const shown = <E extends Element>(selector: string) =>
      [...layer.querySelectorAll<E>(selector)].filter((element) => element.checkVisibility())

    // A bar with a title is there on every page, and says nothing about the page itself.
    const barText = shown<HTMLElement>('header.navbar')[0]?.innerText ?? ''
    const hasText = layer.innerText.replace(barText, '').trim() !== ''
    const hasContent = hasText || shown('img, canvas, iframe, video, input, textarea').length > 0

    const fields = shown<HTMLInputElement>('input, textarea').flatMap((field) => [
      field.value,
      field.placeholder,
    ])
    const texts = [document.title, document.body.innerText, ...fields].join('\n')
    // The rich-text editor steers its caret with pictures that have no source.
    const broken = shown<HTMLImageElement>('img:not(.ProseMirror-separator)').filter(
      (picture) => picture.complete && !picture.naturalWidth,
    )

    return [
      ...(hasContent ? [] : ['the screen is empty']),
      ...(texts.match(LEAK) ?? []).map((text) => `leaked value: ${text}`),
      ...broken.map((picture) => `broken picture: ${picture.outerHTML.slice(0, 200)}`),
    ]
  })

/** The buttons, links, fields and pictures of the top page that have no name. */
export async function namelessOn(page: Page) {
  const { violations } = await new AxeBuilder({ page })
    .include('[data-top]')
    .options({ runOnly: ['button-name', 'link-name', 'label', 'image-alt'], iframes: false })
    .exclude('iframe')
    .setLegacyMode()
    .analyze()
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
}
