import { bus } from '@/common/events'
import { storage } from '@/common/storage'
import { useDelay } from '@/composables/useDelay'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import type { Recommendation } from './api'

export const NO_MDT_CLINIC = '暂无MDT团队，您可联系平台管理员\n为您创建，或通过页面help留言'

/** Gives the function that stores recommendations for the chat, which is `pagesBack` below, and returns to it. */
export function useRecommend(key: 'MDT_recommend' | '1v1_recommend', pagesBack = 1) {
  const screen = useScreen()
  const wait = useDelay()
  return useSubmit(async (recommendations: Recommendation[]) => {
    storage.set(key, recommendations)
    bus('sendMsg').emit({})
    if (await wait(500)) await screen.leave(pagesBack)
  })
}
