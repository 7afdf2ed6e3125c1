import { useEventListener, useMutationObserver, useResizeObserver, useTimeoutFn } from '@vueuse/core'
import { computed, ref, type Ref } from 'vue'
import { onPageReturn } from '@/runtime/page'
import { liesOverSomething } from './underneath'

/** How close a text or picture may come to a floating button, in px, before the button moves aside. */
const MARGIN = 4

/**
 * Whether a floating button has to move aside: while its page is scrolled, until the page rests at its top or end, and
 * wherever the button would cover something.
 */
export function useAside(area: Ref<HTMLElement | null>, button: Ref<HTMLElement | null>) {
  const content = computed(() => area.value?.closest('[data-route]')?.querySelector('main'))
  const isAside = ref(true)

  /** The part of the screen that the whole button takes. While the button is aside, only its smaller tab is drawn. */
  function ownPlace({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement) {
    const { left = 0, top = 0 } = area.value?.getBoundingClientRect() ?? {}
    const [x, y] = [left + offsetLeft - MARGIN, top + offsetTop - MARGIN]
    return new DOMRect(x, y, offsetWidth + 2 * MARGIN, offsetHeight + 2 * MARGIN)
  }

  function judge() {
    if (!content.value || !button.value) return
    // Rows that have just moved take no taps, so `liesOverSomething` would not see them.
    if (content.value.querySelector('[data-moved]')) return
    const { scrollTop, scrollHeight, clientHeight } = content.value
    const isBetweenEnds = scrollTop > 1 && scrollHeight - scrollTop - clientHeight > 1
    isAside.value = isBetweenEnds || liesOverSomething(content.value, ownPlace(button.value))
  }
  /** Decides whether the button stays aside, once nothing has moved for a moment. */
  const { start: settle } = useTimeoutFn(judge, 100)

  function noteScroll() {
    isAside.value = true
    settle()
  }
  useEventListener(content, 'scroll', noteScroll, { passive: true })
  const everything = { subtree: true, childList: true, characterData: true, attributes: true }
  useMutationObserver(content, () => settle(), everything)
  useResizeObserver([content, button], () => settle())
  onPageReturn(settle)

  return { isAside: computed(() => isAside.value && !!content.value), settle }
}
