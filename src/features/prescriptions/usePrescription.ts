import { computed, reactive, watch } from 'vue'
import type { DataOf } from '@/common/endpoints'
import { request } from '@/common/httpClient'
import { copyOf } from '@/common/json'
import { storage } from '@/common/storage'
import { roleOf } from '@/common/user'
import { useDelay } from '@/composables/useDelay'
import { useGlobalEvent } from '@/composables/useEvent'
import { useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { currentPages } from '@/runtime/navigation'
import { onPageShow, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { isSigned, type FaceVerificationAnswer } from '@/store/signing/answer'
import { openFaceRecognition } from '@/store/signing/faceRecognition'
import { clearInquiryExaminingStatus } from '@/store/signing/locks'
import { CHAT, findPage, returnAfterSigning } from '@/store/signing/navigation'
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
  const screen = useScreen()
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

  const draft = reactive({ lines: [] as PrescriptionItem[] })
  /** What the server gave with the last save for signing the prescription. */
  let signing: Partial<DataOf<'/prescription/init'>> = {}

  const form = useForm(draft, async ({ lines }) => {
    if (!loader.data || !checkMayPrescribe()) return false
    const { patientId } = loader.data
    const fault = prescriptionFault(diagnoses.value, lines)
    if (fault) return msg(fault)
    const reply = await request('/prescription/init', {
      prescription: {
        patientId,
        teamId: prescription.value?.teamId || team.id,
        ...diagnosisLists(diagnoses.value),
        tradeId: tradeId || null,
      },
      prescriptionItemList: lines.map(lineToSend),
      callBackUrl: CHAT,
      navigateBackDelta: 3,
      source: query.source ?? '',
    })
    if (!reply.success || !reply.data) return false
    signing = reply.data
    prescriptionId = reply.data.id
    tradeId = reply.data.tradeId
    await recordDiagnoses(diagnoses.value, patientId, reply.data.teamId)
    return true
  })
  watch(
    () => loader.data && loader.data.items,
    (items) => items && form.load({ lines: copyOf(items) }),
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
    await screen.onTop(() => findPage(CHAT) && returnAfterSigning({ redirectUrl: CHAT }))
  }

  const sign = useSubmit(async () => {
    if (!(await form.write())) return
    const { shortUrl, type } = signing
    if (prescriptionId && store.globalControlConfig.kycControl && Number(type) !== 1)
      await submitUnverified(prescriptionId)
    else
      await openFaceRecognition(
        { shortUrl, type, prescriptionId, tradeId, source: query.source ?? '' },
        screen.onTop,
      )
  })

  return { role, loader, prescription, view, diagnoses, draft, sign, reloadAfterWrite }
}
