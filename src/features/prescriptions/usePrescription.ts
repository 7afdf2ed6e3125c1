import { computed, ref, watch } from 'vue'
import { request } from '@/common/httpClient'
import { copyOf } from '@/common/json'
import { storage } from '@/common/storage'
import { roleOf } from '@/common/user'
import { useDelay } from '@/composables/useDelay'
import { useGlobalEvent } from '@/composables/useEvent'
import { useLoader } from '@/composables/useLoader'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { currentPages } from '@/runtime/navigation'
import { onPageShow, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { isSigned, type FaceVerificationAnswer } from '@/store/signing/answer'
import { openFaceRecognition } from '@/store/signing/faceRecognition'
import { clearInquiryExaminingStatus } from '@/store/signing/locks'
import { CHAT, findPage, returnAfterSigning } from '@/store/signing/wayBack'
import { refreshGlobalControlConfig } from '@/store/user'
import type { Query } from '@/urls/useQuery'
import type { PrescriptionItem } from './api'
import { diagnosesOf, diagnosisLists, recordDiagnoses } from './diagnoses'
import { lineToSend, prescriptionFault } from './drugLines'
import { canPrescribe, checkMayPrescribe } from './prescriber'
import { viewOf } from './review'

/** The finished sheet, with both reviewers' signatures, is drawn a moment after the last review. */
const LAST_PICTURE_MS = 1800

/** The stored diagnoses count only straight from this order's outpatient record: any others may be another patient's. */
function diagnosesFromRecord(tradeId?: string) {
  const pages = currentPages()
  const below = pages[pages.indexOf(usePage()) - 1]
  const isRecord = below?.route === 'pages/inquiry/finish-inquiry' && below.query.tradeId === tradeId
  return isRecord ? storage.get('selectDiagnose') : undefined
}

async function readLines(prescriptionId: string) {
  const body = { page: 1, size: 10, query: { prescriptionId }, sort: { createTime: 'ASC' as const } }
  const reply = await request('/prescription-item/list', body)
  return reply.success ? (reply.list ?? []) : undefined
}

/** One prescription, new or stored: its loading, its draft, and the save that leads to the signature. */
export function usePrescription(query: Query<'pages/inquiry/add-prescription'>) {
  const store = useStore()
  const role = roleOf(store.userInfo)
  const wait = useDelay()
  const team = useTeam()
  const fromRecord = diagnosesFromRecord(query.tradeId)
  // Each save makes a new prescription, which the page is about from then on.
  let { prescriptionId, tradeId } = query

  async function load() {
    const stored = prescriptionId ? await request('/prescription/get', { id: prescriptionId }) : undefined
    const prescription = stored?.success ? stored.data : undefined
    if (prescriptionId && !prescription) return undefined
    if (viewOf(role, false, prescription) === 'picture') return { prescription, items: [] }

    const patientId = prescription?.patientId || query.patientId
    if (!patientId) return undefined
    const [reply, items] = await Promise.all([
      request('/patient/get', { id: patientId }),
      prescription ? readLines(prescription.id) : [],
    ])
    if (!reply.success || !reply.data || !items) return undefined
    return { prescription, patientId, patient: reply.data, items }
  }

  const loader = useLoader(load, { immediate: false })
  const prescription = computed(() => (loader.data ? loader.data.prescription : undefined))
  const view = computed(() => viewOf(role, canPrescribe(), prescription.value))
  const diagnoses = computed(() => (view.value === 'form' && fromRecord) || diagnosesOf(prescription.value))

  // A reload that brings the same lines leaves the doctor's edits alone.
  const draft = ref<PrescriptionItem[]>([])
  watch(
    () => JSON.stringify(loader.data && loader.data.items),
    () => (draft.value = loader.data ? copyOf(loader.data.items) : []),
  )

  async function reload() {
    const loaded = await loader.reload()
    if (loaded && loaded.prescription?.status === 'DispensedSign' && (await wait(LAST_PICTURE_MS)))
      await loader.reload()
  }

  /** What was on screen is out of date, and must not be signed or refused a second time. */
  function reloadAfterWrite() {
    loader.data = false
    void reload()
  }

  onPageShow(() => {
    void refreshGlobalControlConfig()
    if (prescriptionId && tradeId) void clearInquiryExaminingStatus({ prescriptionId, tradeId })
    return reload()
  })

  const onSigned = (answer: FaceVerificationAnswer) =>
    isSigned(answer) && answer.prescriptionId === prescriptionId && reloadAfterWrite()
  useGlobalEvent('backFaceData', onSigned)
  useGlobalEvent('auditBackFaceData', onSigned)

  async function submitUnverified(id: string) {
    const reply = await request('/prescription/submit', {
      prescriptionId: id,
      tradeId,
      orderNo: 'kycControl=true',
    })
    if (!reply.success) return
    reloadAfterWrite()
    if (findPage(CHAT)) returnAfterSigning({ redirectUrl: CHAT })
  }

  const save = useSubmit(async () => {
    if (!loader.data || !checkMayPrescribe()) return
    const { patientId } = loader.data
    const fault = prescriptionFault(diagnoses.value, draft.value)
    if (fault) return msg(fault)
    const { source = '' } = query
    const teamId = prescription.value?.teamId || team.id
    const reply = await request('/prescription/init', {
      prescription: { patientId, teamId, ...diagnosisLists(diagnoses.value), tradeId: tradeId || null },
      prescriptionItemList: draft.value.map(lineToSend),
      callBackUrl: CHAT,
      navigateBackDelta: 3,
      source,
    })
    if (!reply.success || !reply.data) return
    const { data } = reply
    prescriptionId = data.id
    tradeId = data.tradeId
    await recordDiagnoses(diagnoses.value, patientId, data.teamId)

    const { shortUrl, type } = data
    if (store.globalControlConfig.kycControl && Number(type) !== 1) await submitUnverified(data.id)
    else await openFaceRecognition({ shortUrl, type, prescriptionId, tradeId, source })
  })

  return { role, loader, prescription, view, diagnoses, draft, save, reloadAfterWrite }
}
