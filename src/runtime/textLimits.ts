import { nextPaint } from '@/platform/frame'
import type { Page } from './page'
import { msg } from './toast'

type Field = HTMLInputElement | HTMLTextAreaElement

/** The text field that a `TextCount` counts: the one nearest to it. */
function fieldOf(count: Element) {
  let part = count.parentElement
  while (part && !part.querySelector('textarea, input')) part = part.parentElement
  return part?.querySelector<Field>('textarea, input')
}

/** What a text field asks for, taken from its label: "原因" for "请输入原因（必填）". */
const nameOf = (field: Field) =>
  (field.getAttribute('aria-label') ?? field.labels?.[0]?.textContent ?? '')
    .replace(/^请(?:输入|填写|描述)|[(（].*/g, '')
    .trim() || '内容'

/**
 * Whether every text in a part of the screen fits its field. If one is too long, a toast says by how much, and that
 * field gets the focus. Fields that can't be edited are not checked.
 */
export function textsFit(part: ParentNode | null | undefined) {
  for (const count of part?.querySelectorAll<HTMLElement>('[data-excess]') ?? []) {
    const field = fieldOf(count)
    if (!field || field.disabled || field.readOnly) continue
    msg(`${nameOf(field)}超出${count.dataset.excess}个字，请先精简`)
    // Waits for a dialog that closes now: it first puts the focus back where it was.
    void nextPaint().then(() => {
      count.scrollIntoView()
      field.focus({ preventScroll: true })
    })
    return false
  }
  return true
}

/** Whether all texts of a page fit their fields, wherever the page is in the stack. */
export const pageTextsFit = (page: Page | undefined) =>
  textsFit(document.querySelector(`[data-page="${page?.id}"]`))
