import { computed, onUnmounted, ref, watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { isLogin } from '@/common/signIn'
import { useBusEvent } from '@/composables/useEvent'
import { useFinish } from '@/composables/useFinish'
import { useReply } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useUnsavedFields } from '@/composables/useUnsavedFields'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { msg, showLoading, showSuccess } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { clearTradeDiagnosisReportEditStatus } from '@/store/signing/locks'
import { draftOf, editsOf } from './report'

type SavePath = '/tradeDiagnosisReport/mdt/saveOrUpdate' | '/trade/saveMdtConsultationOpinion'

/** A consultation report that several doctors work on at once: what others change comes in, what is typed stays. */
export function useReport(tradeId: string) {
  const report = useReply('/tradeDiagnosisReport/mdt/query', () => tradeId && { tradeId })
  const order = useReply('/trade/mdt/detail', () => tradeId && { query: { tradeId } })
  const reload = () => Promise.all([report.reload(), order.reload()])

  const saved = ref(draftOf({}, tradeId))
  const draft = ref(draftOf({}, tradeId))
  const isEdited = computed(() => Object.keys(editsOf(draft.value, saved.value)).length > 0)
  const unsaved = useUnsavedFields(
    `report-${tradeId}`,
    draft,
    () => saved.value,
    () => isEdited.value,
  )
  draft.value = { ...draft.value, ...unsaved.found }

  watch(
    () => report.data,
    (loaded) => {
      if (!loaded) return
      const edits = unsaved.take() ?? editsOf(draft.value, saved.value)
      saved.value = draftOf(loaded, tradeId)
      draft.value = { ...saved.value, ...edits }
    },
  )

  const page = usePage()
  useBusEvent('DiagnosisReport', (change) => {
    const { sendUserId, showContent } = change.diagnosisReportCommandContentModel ?? {}
    const isOwn = change.fromPlatform !== 'PC' && sendUserId === useStore().userInfo?.id
    if (change.tradeId !== tradeId || isOwn) return
    if (page.visible) msg(showContent)
    return reload()
  })

  let hasEdited = false
  watch(isEdited, () => (hasEdited = true))
  onUnmounted(() => {
    if (hasEdited && isLogin()) clearTradeDiagnosisReportEditStatus({ tradeId }).catch(ignoreNetworkError)
  })

  const finish = useFinish()
  const screen = useScreen()
  const save = useSubmit(async (path: SavePath, leave: boolean) => {
    if (!pageTextsFit(page)) return
    const sent = { ...draft.value }
    showLoading('保存中...')
    if (!(await request(path, sent)).success) return
    saved.value = sent
    showSuccess('保存成功', 1000)
    await (leave
      ? finish(undefined, { delay: 800, leave: () => isEdited.value || screen.leave() })
      : reload())
  })

  const generate = useSubmit(async () => {
    if (!pageTextsFit(page)) return
    const sent = { ...draft.value }
    if (!(await request('/tradeDiagnosisReport/mdt/generateReport', sent)).success) return
    saved.value = sent
    await reload()
  })

  const states = computed(() => order.data && order.data.mdtTrade?.receptionInfo?.reportOperate)
  return { report, states, draft, isEdited, save, generate }
}
