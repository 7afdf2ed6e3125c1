import { useEventListener } from '@vueuse/core'
import { nextTick, type Ref } from 'vue'

const NEAR_END = 24

/** Keeps the end of a growing list in view, except while the reader has scrolled back. */
export function useFollowEnd(list: Readonly<Ref<HTMLElement | null>>) {
  let following = true
  let lastTop = 0

  function noteScroll() {
    if (!list.value) return
    const { scrollTop, scrollHeight, clientHeight } = list.value
    if (scrollHeight - scrollTop - clientHeight < NEAR_END) following = true
    else if (scrollTop < lastTop) following = false
    lastTop = scrollTop
  }
  useEventListener(list, 'scroll', noteScroll, { passive: true })

  async function follow() {
    await nextTick()
    if (following) list.value?.scrollTo(0, list.value.scrollHeight)
  }

  function toEnd() {
    following = true
    return follow()
  }

  return { follow, toEnd }
}
