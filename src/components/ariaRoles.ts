import type { Directive } from 'vue'

function mend(widget: HTMLElement) {
  const all = (selector: string) => widget.querySelectorAll(selector)
  // Removes roles that don't fit: a calendar's grid has no rows, and the picture carousel and the shades behind popups
  // are dialogs and buttons without a name.
  for (const part of all('[role^=grid], .van-image-preview, .van-overlay')) {
    part.removeAttribute('role')
    part.removeAttribute('tabindex')
  }
  // The list of a picker's wheel holds buttons, not list items.
  for (const wheel of all('.van-picker-column ul')) wheel.setAttribute('role', 'group')
  for (const picture of all('.van-image__img')) picture.setAttribute('alt', '图片')
}

/**
 * Corrects the ARIA roles of Vant's widgets that a screen reader cannot follow, and that no prop or slot can change.
 */
export const vAriaRoles: Directive<HTMLElement> = {
  mounted(widget) {
    mend(widget)
    // Corrects the parts that a widget draws later, such as another month. The observer goes with its element.
    new MutationObserver(() => mend(widget)).observe(widget, { childList: true, subtree: true })
  },
}
