import { useIntervalFn, useTimeoutFn } from '@vueuse/core'
import { shallowRef } from 'vue'
import { storage } from '@/common/storage'
import { useLayer } from '@/composables/useLayer'
import { onPageHide } from '@/runtime/page'
import type { GuideAnswer, GuideStep } from './guideStep'

/** A key with "guide" in its name survives the clearing of the cache. */
type GuideKey = `${string}-guide`

interface GuideLook {
  /** The radius of the lit rectangle, in rpx. */
  borderRadius?: number
  /** The darkness of the rest, from 0 to 1. */
  transparency?: number
}

type Rectangle = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

function measure(id: string): Rectangle | undefined {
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
  const lit = shallowRef<{ id: string; rectangle: Rectangle }>()
  // A part that loads late, or a resized window, moves the lit element.
  const following = useIntervalFn(
    () => {
      if (lit.value) lit.value = { ...lit.value, rectangle: measure(lit.value.id) ?? lit.value.rectangle }
    },
    100,
    { immediate: false },
  )

  /** Starts at once. Resolves with the answer that ended it; undefined when nothing was shown. */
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

  // A page that is still sliding in would be measured in the wrong place.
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
