import { computed, onUnmounted } from 'vue'
import { useReply } from '@/composables/useLoader'
import { logger } from '@/platform/logger'
import { onPageHide, onPageShow } from '@/runtime/page'
import { useQuery } from '@/urls/useQuery'

/**
 * The report that the page's query names, loaded each time the page shows. It also tells the analytics how long the
 * report is read.
 */
export function useReport() {
  const query = useQuery('pages/user/summary')
  const isMySelf = ['', 'true', '1'].includes(query.isMySelf ?? '')

  const loader = useReply('/physicianAnnualReport/extract', () => ({ userId: query.userId }), {
    immediate: false,
  })
  const report = computed(() => (loader.failed ? undefined : loader.data || undefined))
  const ownerId = computed(() => query.userId || report.value?.userId)

  /** Reports an event to the analytics. A colleague who reads the report is not counted as its owner. */
  function track(
    event: string,
    { name = query.name || report.value?.name, duration }: { name?: string; duration?: number } = {},
  ) {
    const owner =
      isMySelf && report.value
        ? { isTest_summary: report.value.isTest, user_id_summary: ownerId.value, name }
        : { isTest_summary: '', user_id_summary: '', name: '' }
    logger.track(event, { ...owner, duration })
  }

  let shownAt: number | undefined
  async function show() {
    shownAt = Date.now()
    const loaded = await loader.reload()
    if (loaded) track('doc_summary_onshow', { name: loaded.name || query.name })
  }
  function hide() {
    if (shownAt) track('doc_summary_onhide', { duration: Date.now() - shownAt })
    shownAt = undefined
  }
  onPageShow(show)
  onPageHide(hide)
  onUnmounted(hide)

  return { report, missing: computed(() => loader.failed), isMySelf, ownerId, track }
}
