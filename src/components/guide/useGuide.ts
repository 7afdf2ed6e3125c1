import { useIntervalFn, useTimeoutFn } from '@vueuse/core'
import { shallowRef } from 'vue'
import { storage } from '@/common/storage'
import { useLayer } from '@/composables/useLayer'
import { onPageHide } from '@/runtime/page'
import type { GuideAnswer, GuideStep } from './guideStep'

/**
 * The storage key that notes that a guide was shown. With "guide" in its name it survives the clearing of the cache.
 */
type GuideKey = `${string}-guide`

interface GuideLook {
  /** The radius of the lit rectangle's corners, in rpx. */
  borderRadius?: number
  /** How dark the rest of the page is, from 0 to 1. */
  transparency?: number
}

type Rectangle = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

function measure(id: string): Rectangle | undefined {
  // The element on the newest page. Covered pages stay in the document, and the newest comes last.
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
  const lit = shallowRef<{ id: string; rectangle: Rectangle }>()
  // Measures the lit element again and again, since a part that loads late, or a resized window, moves it.
  const following = useIntervalFn(
    () => {
      if (lit.value) lit.value = { ...lit.value, rectangle: measure(lit.value.id) ?? lit.value.rectangle }
    },
    100,
    { immediate: false },
  )

  /** Shows the guide at once. Resolves with the answer that ended the guide; undefined if nothing was shown. */
  async function run() {
    if (storage.get(key)) return undefined
    let answer: GuideAnswer | undefined
    for (const cShowItem of steps) {
      const rectangle = measure(cShowItem.showID)
      if (!rectangle) continue
      storage.set(key, 'true')
      lit.value = { id: cShowItem.showID, rectangle }
      following.resume()
      answer = await new Promise<GuideAnswer>((onClick) => {
        void layer.show(() => ({ ...(lit.value?.rectangle ?? rectangle), ...look, cShowItem, onClick }))
      })
      if (answer !== 'isNext') break
    }
    layer.hide()
    following.pause()
    lit.value = undefined
    return answer
  }

  // Waits until the page has slid in: before that the lit element would be measured in the wrong place.
  const { start, stop } = useTimeoutFn(run, 500, { immediate: false })
  onPageHide(stop)
  return { start: () => start(), run }
}

/** A guide of one step, which explains the element with that id. */
export const useHint = (key: GuideKey, showID: string, showMessage: string) =>
  useGuide(key, [{ showID, showMessage, popover: { isDone: true, doneText: '知道啦' } }], {
    borderRadius: 4,
    transparency: 0.8,
  })
