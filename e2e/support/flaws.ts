import { readFileSync } from 'node:fs'
import type { Locator, Page } from '@playwright/test'
import type Axe from 'axe-core'

declare const axe: typeof Axe

/** Plain faults of a page as it is drawn: no content, leaked values, broken pictures. */
export const flawsOf = (screen: Locator) =>
  screen.evaluate((layer: HTMLElement) => {
    const LEAK = /.{0,20}(\bundefined\b|\bnull\b|\bNaN\b|\[object \w+\]|Invalid Date).{0,20}/g
    const shown = <E extends Element>(selector: string) =>
      [...layer.querySelectorAll<E>(selector)].filter((element) => element.checkVisibility())

    // The title bar's text, which every page has and which therefore doesn't count as content.
    const barText = shown<HTMLElement>('header.navbar')[0]?.innerText ?? ''
    const hasText = layer.innerText.replace(barText, '').trim() !== ''
    const hasContent = hasText || shown('img, canvas, iframe, video, input, textarea').length > 0

    const fields = shown<HTMLInputElement>('input, textarea').flatMap((field) => [
      field.value,
      field.placeholder,
    ])
    const texts = [document.title, document.body.innerText, ...fields].join('\n')
    // The broken pictures. The rich-text editor's own, which have no source and place its cursor, are left out.
    const broken = shown<HTMLImageElement>('img:not(.ProseMirror-separator)').filter(
      (picture) => picture.complete && !picture.naturalWidth,
    )

    return [
      ...(hasContent ? [] : ['the screen is empty']),
      ...(texts.match(LEAK) ?? []).map((text) => `leaked value: ${text}`),
      ...broken.map((picture) => `broken picture: ${picture.outerHTML.slice(0, 200)}`),
    ]
  })

/** The loading layers and spinners that show. The spinner at the end of a list only waits to be scrolled to. */
export const loadingOn = (page: Page) =>
  page
    .locator('[role=progressbar]:not([aria-valuenow], [inert] *), [data-top] .spinner:not(.list-end *)')
    .filter({ visible: true })
    .evaluateAll((signs) => signs.map((sign) => `still loading: ${sign.parentElement?.className}`))

/** The parts of a page that are wider than the screen. Strips and tables that scroll only sideways are allowed. */
export const sidewaysOn = (screen: Locator) =>
  screen.evaluate((layer: HTMLElement) => {
    const nameOf = (element: Element | null) => `${element?.localName}.${element?.getAttribute('class')}`
    const scrollsDown = (box: Element) =>
      box.scrollHeight > box.clientHeight + 1 && getComputedStyle(box).overflow === 'auto'
    return [...layer.querySelectorAll('*')]
      .filter((box) => box.scrollWidth > box.clientWidth + 1 && box.checkVisibility())
      .filter((box) => box.matches('.app-page, .app-page-body') || scrollsDown(box))
      .flatMap((box) => {
        const edge = box.getBoundingClientRect().right + 1
        const beyond = [...box.querySelectorAll('*')].filter(
          (part) => part.getBoundingClientRect().right > edge,
        )
        // Leaves out the enlarged tap area of a button at the edge. It is invisible, and only matters if the box
        // scrolls to it.
        if (!beyond.length && !scrollsDown(box)) return []
        return `${nameOf(box)} is ${box.scrollWidth - box.clientWidth} px too wide: ${beyond.slice(0, 3).map((part) => `${nameOf(part.parentElement)} > ${nameOf(part)}`)}`
      })
  })

/** The elements that contain text themselves, and not only in their children. */
const textBoxesOn = (screen: Locator) =>
  screen.evaluateHandle((layer: HTMLElement) =>
    [...layer.querySelectorAll<HTMLElement>('*')].filter(
      (box) =>
        box.matches('input, textarea') ||
        [...box.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim()),
    ),
  )

/** The texts on a page that are smaller than 12 px. */
export const tinyTextOn = async (screen: Locator) =>
  (await textBoxesOn(screen)).evaluate((boxes) =>
    boxes
      .map((box) => ({ box, size: getComputedStyle(box).fontSize }))
      .filter(({ box, size }) => parseFloat(size) < 12 && box.checkVisibility())
      .map(({ box, size }) => `${size}: ${box.outerHTML.slice(0, 200)}`),
  )

/** Enlarges the visible text, as the phone's font size does. */
export const enlargeText = async (screen: Locator, times: number) =>
  (await textBoxesOn(screen)).evaluate((boxes, factor) => {
    const sizes = boxes.map((box) => parseFloat(getComputedStyle(box).fontSize) * factor)
    for (const [index, box] of boxes.entries()) box.style.fontSize = `${sizes[index]}px`
  }, times)

/** The brand's colours, which are exempt from the contrast check, both as text and behind white text. */
const BRAND_COLOURS = Object.values({
  blue: ['#386ef5', '#3a83ff'],
  remark: ['#f36825'],
  deadPatient: ['#666666'],
}).flat()

/**
 * Helps the contrast check of axe, which skips text under any other box, even a transparent one, and text that it takes
 * for cut off. These styles hide transparent layers, and show axe that the page's body scrolls and which background it
 * has.
 */
const IN_PLAIN_SIGHT = `
  [aria-live]:empty, .watermark, .floating-area { visibility: hidden }
  .floating-area > * { visibility: visible }
  html { overflow: visible !important }
  .app-page-body { overflow: auto !important }
  :where(.app-page-body) { background: inherit }
`

const AXE_SCRIPT = readFileSync('node_modules/axe-core/axe.min.js', 'utf8')

const AXE_OPTIONS = {
  iframes: false,
  resultTypes: ['violations' as const],
  // Pseudo-elements are tap areas and lines here, so the contrast check ignores them. A single Chinese character is a
  // word.
  checks: { 'color-contrast': { options: { ignorePseudo: true, ignoreLength: true } } },
}

function isBrandColour({ fgColor = '', bgColor = '' }: { fgColor?: string; bgColor?: string }) {
  return BRAND_COLOURS.includes(fgColor === '#ffffff' ? bgColor : fgColor)
}

/** The critical and serious faults that axe finds. It can't check text on a gradient or a picture. */
export async function barriersOn(page: Page, within = '[data-top]') {
  const style = await page.addStyleTag({ content: IN_PLAIN_SIGHT })
  await page.evaluate(AXE_SCRIPT)
  const violations = await page.evaluate(
    async ({ include, options }) => (await axe.run({ include, exclude: 'iframe' }, options)).violations,
    { include: within, options: AXE_OPTIONS },
  )
  await style.evaluate((tag: Element) => tag.remove())

  return violations
    .filter(({ impact }) => impact === 'critical' || impact === 'serious')
    .flatMap(({ id, nodes }) => nodes.map(({ html, any: [check] }) => ({ id, html, check })))
    .filter(({ id, check }) => id !== 'color-contrast' || !isBrandColour(check?.data ?? {}))
    .map(({ id, html, check }) => `${id}: ${html.slice(0, 200)} ${check?.message ?? ''}`)
}
