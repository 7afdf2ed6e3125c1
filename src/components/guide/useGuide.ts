import { useTimeoutFn } from '@vueuse/core'
import { storage } from '@/common/storage'
import { useLayer } from '@/composables/useLayer'
import { onPageHide } from '@/runtime/page'
import type { GuideAnswer, GuideStep } from './guideStep'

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

  /** Starts at once. Resolves with the answer that ended it; undefined when nothing was shown. */
  async function run() {
    if (storage.get(key)) return undefined
    let answer: GuideAnswer | undefined
    for (const cShowItem of steps) {
      const rectangle = measure(cShowItem.showID)
      if (!rectangle) continue
      storage.set(key, 'true')
      answer = await new Promise<GuideAnswer>((onClick) => {
        void layer.show(() => ({ ...rectangle, ...look, cShowItem, onClick }))
      })
      if (answer !== 'isNext') break
    }
    layer.hide()
    return answer
  }

  // A page that is still sliding in would be measured in the wrong place.
  const { start, stop } = useTimeoutFn(run, 500, { immediate: false })
  onPageHide(stop)
  return { start: () => start(), run }
}
