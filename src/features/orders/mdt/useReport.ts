import { computed, ref, watch } from 'vue'
import { bus } from '@/common/events'
import { write } from '@/common/server/write'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { recordOf, useForm, type Agree } from '@/composables/useForm'
import { useReply } from '@/composables/useLoader'
import { useSubmit } from '@/composables/useSubmit'
import { usePage } from '@/runtime/page'
import { msg, showLoading } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { keepReportLocked, lockReport } from '@/store/signing/locks'
import type { ReportDraft } from '../api'
import { draftOf, opinionFault, REPORT_NAMES } from './report'

interface Writer {
  isLead: boolean
  /** Whether the doctor has opened the report to write. */
  isWriting: boolean
}

/**
 * A consultation report that several doctors edit at once. Others' changes are merged into the draft, and typed text
 * stays.
 */
export function useReport(tradeId: string, { isLead, isWriting }: Writer) {
  const page = usePage()
  const report = useReply('/tradeDiagnosisReport/mdt/query', () => tradeId && { tradeId }, { none: {} })
  const order = useReply('/trade/mdt/detail', () => tradeId && { query: { tradeId } })
  const reload = () => Promise.all([report.reload(), order.reload()])

  const file = computed(() => (report.data ? report.data.reportInfo : undefined))
  /**
   * The pages of the finished report. An empty list without an address for signing means that the report is not
   * finished.
   */
  const pages = computed(() => {
    const { pngOssUrls, signedUrl } = file.value ?? {}
    return pngOssUrls?.length || signedUrl ? pngOssUrls : undefined
  })
  /** Whether the doctor has given an opinion, which can't be changed any more. */
  const isGiven = computed(() => !isLead && !!report.data && !!report.data.consultationOpinion)
  /** Whether the doctor can write in the report. Nobody can any more once the report's file is made. */
  const isOpen = computed(() => isWriting && !pages.value && !isGiven.value)
  const draft = ref(draftOf({}, tradeId))

  function mayGiveOpinion(_draft: unknown, agree: Agree) {
    const content = '保存后您的会诊意见将无法修改，请核查后确认。'
    return isLead || agree({ title: '确认保存？', content, cancelText: '再改改', confirmText: '保存' })
  }

  async function send(sent: ReportDraft): Promise<boolean> {
    const path = isLead ? '/tradeDiagnosisReport/mdt/saveOrUpdate' : '/trade/saveMdtConsultationOpinion'
    showLoading('保存中...')
    const endSave = isLead ? lockReport(tradeId) : undefined
    try {
      const { success } = await write(generate.busy ? '/tradeDiagnosisReport/mdt/generateReport' : path, sent)
      if (success) void reload()
      return success
    } finally {
      endSave?.()
    }
  }
  const form = useForm(draft, send, {
    draftKey: `report-${tradeId}`,
    record: recordOf(report, (stored) => draftOf(stored, tradeId)),
    names: REPORT_NAMES,
    closedText() {
      if (isOpen.value) return undefined
      return `${isGiven.value ? '会诊意见刚刚已在别处提交' : '会诊报告刚刚已在别处生成'}，不能再修改`
    },
    faultOf: (edited) => (isLead ? undefined : opinionFault(edited)),
    prepare: mayGiveOpinion,
    staysOpen: isLead,
    delay: 800,
  })

  /** Makes the report's file, which all doctors sign. */
  const generate = useSubmit(form.submit)

  useAutoRefresh(reload, { live: true })
  bus('DiagnosisReport').on((change) => {
    if (change.tradeId !== tradeId) return
    const { sendUserId, showContent } = change.diagnosisReportCommandContentModel ?? {}
    const isOwn = change.fromPlatform !== 'PC' && sendUserId === useStore().userInfo?.id
    if (page.visible && !isOwn) msg(showContent)
    return reload()
  })

  // Locks the report for colleagues at a computer while this page is on the screen. Text that was not saved is merged
  // when the page shows again.
  let putDown: (() => void) | undefined
  watch(
    // Whether this page is on the screen. `place` counts too, because a page that closes stays `visible`.
    () => page.visible && page.place === 'top',
    (isShown) => {
      putDown?.()
      putDown = isShown ? keepReportLocked(tradeId) : undefined
    },
    { immediate: true, flush: 'sync' },
  )

  const states = computed(() => order.data && order.data.mdtTrade?.receptionInfo?.reportOperate)
  return { report, file, pages, isOpen, states, draft, save: form.save, generate }
}
