import { until } from '@vueuse/core'
import { nextPaint } from '@/platform/frame'
import { topPage } from './navigation'
import { msg } from './toast'

/** The reason why a form can't be sent yet. */
export interface Fault {
  text: string
  /** The part of the form to be corrected, by its `data-field`. */
  field: string
}

const controlIn = (part: HTMLElement) =>
  part.querySelector<HTMLElement>('textarea, input:not([type=file])') ??
  part.querySelector<HTMLElement>('button') ??
  part

function goTo(field: string) {
  const page = document.querySelector('[data-top]')
  page?.querySelectorAll('[data-fault]').forEach((part) => part.removeAttribute('data-fault'))
  const part = page?.querySelector<HTMLElement>(`[data-field="${CSS.escape(field)}"]`)
  if (!part) return
  part.setAttribute('data-fault', '')
  for (const turn of ['click', 'input'])
    part.addEventListener(turn, () => part.removeAttribute('data-fault'), { once: true })
  part.scrollIntoView()
  controlIn(part).focus({ preventScroll: true })
}

/**
 * Shows a toast with what is wrong in a form, and takes the user there: that part is scrolled to, marked and focused.
 */
export function showFault({ text, field }: Fault) {
  msg(text)
  // Waits until the page is drawn, which may just have been opened to show the fault.
  void until(() => !!topPage()?.component)
    .toBe(true)
    // Waits for a dialog that closes now, such as the one with "保存并离开": it first puts the focus back where it was.
    .then(nextPaint)
    .then(() => goTo(field))
}
