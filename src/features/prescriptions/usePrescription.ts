import { computed, reactive } from 'vue'
import type { DataOf } from '@/common/server/endpoints'
import { write } from '@/common/server/write'
import { roleOf } from '@/common/user'
import { useDelay } from '@/composables/useDelay'
import { recordOf, useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useSingleEditor } from '@/composables/useLocalDraft'
import { usePickerPage } from '@/composables/usePickerPage'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { onPageShow, requestReload, usePage } from '@/runtime/page'
import { useStore } from '@/store/central'
import { PRESCRIBE } from '@/store/signing/answer'
import { openFaceRecognition } from '@/store/signing/faceRecognition'
import { finishSigning, returnToStart } from '@/store/signing/finish'
import { clearInquiryExaminingStatus } from '@/store/signing/locks'
import { mayLeaveUnread } from '@/store/signing/patientMessages'
import { noteRewrittenPrescription } from '@/store/signing/rewrittenPrescription'
import { HAS_DIED, isInquiryOver, leadsToUnsaved, sendAgain } from '@/store/signing/sending'
import { prescriptionDraft, voidSignature } from '@/store/signing/signatures'
import { refreshGlobalControlConfig } from '@/store/user'
import { linkTo } from '@/urls/links'
import type { Query } from '@/urls/useQuery'
import type { PickedDiagnosis } from './api'
import { diagnosesOf, diagnosisLists, addDiagnosesToHistory } from './diagnoses'
import { dosageText, editableLine, lineToSend, prescriptionFault, type DrugLine } from './drugLines'
import {
  loadPrescription,
  readPatient,
  viewOfLoaded,
  type LoadedPrescription,
  type PrescriptionIds,
} from './loadPrescription'
import { CHAT_PATH, keepRecordInStep, startingRecord } from './outpatientRecord'
import { checkMayPrescribe } from './prescriber'
import { endText, unsentPrescriptionSignature } from './progress'
import { isRefused, awaitedSignature } from './review'

/**
 * How long to wait after the last review before the prescription is read again. By then the server has drawn the final
 * picture, with both reviewers' signatures.
 */
const LAST_PICTURE_MS = 1800

/**
 * The form's starting values. As long as the prescription is being written, its diagnoses are those of the outpatient
 * record.
 */
function draftOf(stored: LoadedPrescription) {
  const ofRecord = startingRecord(stored.order).diagnoses
  const isForm = viewOfLoaded(stored) === 'form' && ofRecord.length > 0
  return {
    diagnoses: isForm ? ofRecord : diagnosesOf(stored.prescription),
    lines: stored.items.map(editableLine),
  }
}

/** One prescription, new or stored: its loading, its draft, and the save that leads to the signature. */
export function usePrescription(query: Query<'pages/inquiry/add-prescription'>) {
  const store = useStore()
  const role = roleOf(store.userInfo)
  const wait = useDelay()
  const team = useTeam()
  const screen = useScreen()
  const page = usePage()

  // The ids of the prescription's version on this page. Each save makes a new version, and the page continues with that
  // one.
  let named: PrescriptionIds = query
  const loader = useLoader(() => loadPrescription(named), { immediate: false })
  const loaded = computed(() => loader.data || { items: [] })
  const prescription = computed(() => loaded.value.prescription)
  const view = computed(() => viewOfLoaded(loaded.value))
  // The patient of a prescription that can only be read. Loaded separately, so that the prescription shows without
  // waiting for the name.
  const owner = useLoader(
    async () => {
      const { patientId, order } = loaded.value
      return readPatient(prescription.value ?? { patientId, tradeId: order?.id })
    },
    {
      immediate: false,
      // Also loads the patient if there is no prescription, because the inquiry ended before one was saved.
      query: () => view.value !== 'form' && (prescription.value?.id ?? loaded.value.patientId),
    },
  )
  const patient = computed(() => loader.data && (loader.data.patient ?? owner.data))
  /**
   * Whether the patient died before the last review was passed. Nobody can write, submit or pass the prescription any
   * more.
   */
  const hasDied = computed(
    () => !!patient.value && !!patient.value.isDeath && prescription.value?.status !== 'DispensedSign',
  )
  /**
   * Why the prescription was refused. The reason stays while the doctor corrects the prescription, though each attempt
   * to sign makes a new version.
   */
  const refusal = computed<string | undefined>((former) =>
    isRefused(prescription.value)
      ? (prescription.value?.rejectReason ?? '')
      : view.value === 'form'
        ? former
        : undefined,
  )
  /** The user's signature under the prescription, if the server has not received it. */
  const unsent = computed(() => {
    const { order } = loaded.value
    if (hasDied.value) return undefined
    return order ? unsentPrescriptionSignature(order) : awaitedSignature(role, prescription.value)
  })

  const draft = reactive({ diagnoses: [] as PickedDiagnosis[], lines: [] as DrugLine[] })
  /** The server's reply to the last save, with the address for signing the prescription. */
  let signing: Partial<DataOf<'/prescription/init'>> = {}

  async function send({ diagnoses, lines }: typeof draft) {
    if (!loader.data || !checkMayPrescribe()) return false
    const { patientId, order } = loader.data
    if (order && !(await keepRecordInStep(order, diagnoses))) return false
    const body = {
      prescription: {
        patientId,
        teamId: order?.teamId || prescription.value?.teamId || team.id,
        ...diagnosisLists(diagnoses),
        tradeId: order?.id ?? null,
      },
      prescriptionItemList: lines.map(lineToSend),
      callBackUrl: CHAT_PATH,
      navigateBackDelta: PRESCRIBE,
      source: query.source ?? '',
    }
    // This save is no `create`: if the call arrives twice, the extra version stays unsigned and does no harm.
    const reply = await write('/prescription/init', body)
    if (!reply.success || !reply.data) return false
    signing = reply.data
    const former = prescription.value
    noteRewrittenPrescription(order ?? { id: former?.id ?? '', prescription: former }, reply.data.id)
    named = { prescriptionId: signing.id, tradeId: signing.tradeId, patientId }
    voidSignature(signing.tradeId || former?.id, signing.id)
    await addDiagnosesToHistory(diagnoses, patientId, signing.teamId)
    return true
  }
  const draftKey = prescriptionDraft(query.tradeId ?? query.prescriptionId ?? query.patientId)
  useSingleEditor(draftKey)
  const form = useForm(draft, send, {
    draftKey,
    record: recordOf(loader, draftOf),
    names: { diagnoses: '诊断', lines: '药品' },
    texts: { lines: dosageText },
    closedText() {
      if (view.value === 'form') return undefined
      if (hasDied.value) return HAS_DIED
      const { order } = loaded.value
      return `${order && isInquiryOver(order) ? endText(order) : '处方刚刚已在别处提交'}，不能再修改`
    },
    faultOf: ({ diagnoses, lines }) => prescriptionFault(diagnoses, lines),
    // If a colleague has changed part of a dosage meanwhile, the doctor sees the whole dosage before it is sent.
    outcome: ({ lines }) => dosageText(lines),
  })
  const openPicker = usePickerPage('selectDiagnose', (picked) => (draft.diagnoses = picked))

  onPageShow(async () => {
    void refreshGlobalControlConfig()
    const { prescriptionId, tradeId } = named
    if (prescriptionId && tradeId) void clearInquiryExaminingStatus({ prescriptionId, tradeId })
    const stored = await loader.reload()
    if (stored && stored.prescription?.status === 'DispensedSign' && (await wait(LAST_PICTURE_MS)))
      await loader.reload()
  })

  const sign = useSubmit(async () => {
    const signature = unsent.value
    if (signature && !form.isEdited()) return (await sendAgain(signature)) && returnToStart(page)
    if (!(await form.submit()) || leadsToUnsaved(signing)) return
    const { order } = loaded.value
    if (order && !(await mayLeaveUnread(order, page))) return
    const { id: prescriptionId, tradeId, shortUrl, type } = signing
    if (store.globalControlConfig.kycControl && Number(type) !== 1)
      return finishSigning({ prescriptionId, tradeId, orderNo: 'kycControl=true' }, page)
    const { source = '' } = query
    await openFaceRecognition({ shortUrl, type, prescriptionId, tradeId, source }, screen.onTop)
  })

  return {
    role,
    loader,
    prescription,
    owner,
    patient,
    hasDied,
    refusal,
    view,
    unsent,
    draft,
    isEdited: form.isEdited,
    sign,
    pickDiagnoses: () =>
      openPicker(
        linkTo('pages/inquiry/add-diagnose', { patientId: loaded.value.patientId }),
        draft.diagnoses,
      ),
    /** Shows the drugs as text because the picture did not load. A reviewer would otherwise see an empty page. */
    drawFromLines() {
      named = { ...named, brokenPicture: prescription.value?.posterUrl }
      void loader.reload()
    },
    /** Reloads after a review. The old data is cleared first, so that the page does not offer the same review again. */
    showReviewed() {
      loader.data = false
      requestReload(page)
    },
  }
}
