import { useTimeoutFn } from '@vueuse/core'
import { storage } from '@/common/storage'
import { useLayer } from '@/composables/useLayer'
import { onPageHide } from '@/runtime/page'
import type { GuideStep } from './guideStep'

/** A key with "guide" in its name survives the clearing of the cache. */
type GuideKey = `${string}-guide`

interface GuideLook {
  /** Of the lit rectangle, in rpx. */
  borderRadius?: number
  /** The darkness of the rest, from 0 to 1. */
  transparency?: number
}

function measure(id: string) {
  // Covered pages stay in the document, and the newest comes last.
  const element = [...document.querySelectorAll(`[id="${id}"]`)].at(-1)
  if (!element) return undefined
  element.scrollIntoView({ block: 'nearest' })
  const { left, top, width, height } = element.getBoundingClientRect()
  return width ? { left: left - document.body.getBoundingClientRect().left, top, width, height } : undefined
}

/**
 * A guide that is shown once on this phone: `const guide = useGuide('new-list-guide', STEPS)`, then
 * `guide.start()` when the content is drawn. A step whose element is not on the page is passed over.
 */
export function useGuide(key: GuideKey, steps: GuideStep[], look: GuideLook = {}) {
  const layer = useLayer(() => import('./CaseRemind.vue'))

  function showFrom(first: number): boolean {
    const cShowItem = steps[first]
    if (!cShowItem) {
      layer.hide()
      return false
    }
    const rectangle = measure(cShowItem.showID)
    if (!rectangle) return showFrom(first + 1)
    void layer.show(() => ({
      ...rectangle,
      ...look,
      cShowItem,
      onClick: (answer) => (answer === 'isNext' ? showFrom(first + 1) : layer.hide()),
    }))
    return true
  }

  // A page that is still sliding in would be measured in the wrong place.
  const { start, stop } = useTimeoutFn(
    () => {
      if (!storage.get(key) && showFrom(0)) storage.set(key, 'true')
    },
    500,
    { immediate: false },
  )
  onPageHide(stop)
  return { start: () => start() }
}
