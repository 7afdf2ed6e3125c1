import { onUnmounted, watch } from 'vue'
import { logger } from '@/platform/logger'
import { onPageHide } from '@/runtime/page'
import type { Product } from './api'

/** What the analytics are told about an article. */
export const articleFields = ({ id, title, publishTime }: Product) => ({
  article_id: id,
  article_name: title,
  article_publish_time: publishTime,
  article_type: 'recommend',
})

/** Tells the analytics how long an article was read: when another page covers it, and when it closes. */
export function useReadingTime(article: () => Product | undefined) {
  let arrivedAt = Date.now()
  watch(article, () => (arrivedAt = Date.now()))

  function report() {
    const read = article()
    if (!read) return
    logger.track('doctor_visit_article', {
      ...articleFields(read),
      article_view_duration: Date.now() - arrivedAt,
    })
  }
  onPageHide(report)
  onUnmounted(report)
}
