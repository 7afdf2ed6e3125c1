import { bus } from '@/common/events'
import { storage } from '@/common/storage'
import { useDelay } from '@/composables/useDelay'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import type { Recommendation } from './api'

/** The text of an empty list of MDT clinics. */
export const NO_MDT_CLINIC = '暂无MDT团队，您可联系平台管理员\n为您创建，或通过页面help留言'

/**
 * Gives a function that hands the recommended clinics or doctors to the chat, and returns to it. The chat is
 * `pagesBack` pages below.
 */
export function useRecommend(key: 'MDT_recommend' | '1v1_recommend', pagesBack = 1) {
  const screen = useScreen()
  const wait = useDelay()
  return useSubmit(async (recommendations: Recommendation[]) => {
    storage.set(key, recommendations)
    bus('sendMsg').emit({})
    if (await wait(500)) await screen.leave(pagesBack)
  })
}
