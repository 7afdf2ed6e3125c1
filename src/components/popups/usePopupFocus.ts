import { watch, type Ref } from 'vue'
import { usePage } from '@/runtime/page'

const FOCUSABLE = ':is(button, input, textarea, select):enabled, a[href], [tabindex="0"]'

/**
 * While `open`, the panel has the focus and the back key dismisses it; afterwards the focus returns.
 * Gives the panel's `keydown` listener, which answers Escape and keeps Tab inside.
 */
export function usePopupFocus(
  open: Readonly<Ref<boolean>>,
  panel: Readonly<Ref<HTMLElement | null>>,
  dismiss: () => void,
) {
  let opener: Element | null = null

  // The popup listens to the back key from its opening on, so that of several popups the one opened last is asked
  // first.
  const page = usePage()
  const { backHolders } = page
  const holdBack = () => {
    dismiss()
    return true
  }
  watch(
    open,
    (isOpen, _, onCleanup) => {
      if (!isOpen) return
      opener = document.activeElement
      backHolders.push(holdBack)
      page.popups += 1
      onCleanup(() => {
        backHolders.splice(backHolders.indexOf(holdBack), 1)
        page.popups -= 1
      })
    },
    { immediate: true },
  )

  watch(
    () => open.value && panel.value,
    (shown, _, onCleanup) => {
      if (!shown) return
      if (!shown.contains(document.activeElement)) shown.focus({ preventScroll: true })
      onCleanup(() => {
        const focus = document.activeElement
        const movedOn = focus !== document.body && !shown.contains(focus)
        if (!movedOn && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
      })
    },
    { flush: 'post' },
  )

  return (event: KeyboardEvent) => {
    if (event.key === 'Escape') {
      event.stopPropagation()
      dismiss()
    } else if (event.key === 'Tab' && panel.value) {
      event.stopPropagation()
      wrapFocus(panel.value, event)
    }
  }
}

function wrapFocus(panel: HTMLElement, event: KeyboardEvent) {
  const stops = [...panel.querySelectorAll<HTMLElement>(FOCUSABLE)]
  if (event.shiftKey) stops.reverse()
  const leaving = event.target === stops.at(-1) || (event.target === panel && event.shiftKey)
  if (stops.length && !leaving) return
  event.preventDefault()
  stops[0]?.focus()
}
