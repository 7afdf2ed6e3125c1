import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { onUnmounted } from 'vue'
import { logger } from '@/platform/logger'
import { onPageHide, onPageShow } from '@/runtime/page'
import { bannerTitle } from './bannerTitle'

/** Reports how long a web page was read: each time it is covered, and again when it is left. */
export function useVisitTracking(src: string): void {
  let shownAt = Date.now()

  function report() {
    logger.track('doctor_visit_article', {
      article_id: bytesToHex(md5(utf8ToBytes(src))),
      article_name: bannerTitle(),
      article_view_duration: Date.now() - shownAt,
      article_type: 'banner',
    })
  }

  onPageShow(() => (shownAt = Date.now()))
  onPageHide(report)
  onUnmounted(report)
}
