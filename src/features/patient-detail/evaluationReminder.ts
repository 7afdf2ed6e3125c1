import { reactive, ref } from 'vue'
import { isRecord, parseJson } from '@/common/json'
import { storage } from '@/common/storage'
import { useReply } from '@/composables/useLoader'
import { logger } from '@/platform/logger'
import { onPageShow } from '@/runtime/page'
import type { PatientView } from './view'

const MUTE_MS = 30 * 24 * 60 * 60 * 1000

function muteTimes() {
  const times = parseJson(storage.get('QM-not-remind-time'))
  return isRecord(times) ? times : {}
}

export const isMuted = (patientId: string, now = Date.now()) =>
  now - Number(muteTimes()[patientId]) <= MUTE_MS

export const mute = (patientId: string, now = Date.now()) =>
  storage.set('QM-not-remind-time', JSON.stringify({ ...muteTimes(), [patientId]: now }))

export type EvaluationReminder = ReturnType<typeof useEvaluationReminder>

/** Reminds the doctor, once per page, that the patient is overdue for an evaluation. */
export function useEvaluationReminder(
  { patientId, teamId, hasEvaluations }: PatientView,
  toTab: () => unknown,
) {
  const visible = ref(false)
  const due = useReply(
    '/patient/medical-record/treatmentEvaluationReminderzByPatient',
    () => ({ patientId, teamId }),
    { immediate: false, none: [] },
  )

  let isTold = false
  /**
   * Whether the reminder needs no further check. A closed reminder never opens again. An open one is checked at each
   * return to the page, since the evaluation may have been made.
   */
  const isSettled = () => isTold && !visible.value
  onPageShow(async () => {
    if (isSettled() || !patientId || !hasEvaluations) return
    const list = await due.reload()
    if (!list || isSettled()) return
    visible.value = list.length > 0 && !isMuted(patientId)
    if (visible.value && !isTold) logger.track('doc_patient_noevaluation_tip', { patientId })
    isTold = true
  })

  const track = (type: number, typeName: string) =>
    logger.track('doc_patient_noevaluation_tip_btn', { patientId, type, typeName })

  return reactive({
    visible,
    dismiss: () => (visible.value = false),
    mute() {
      mute(patientId)
      visible.value = false
      track(1, '不再提醒')
    },
    evaluate() {
      toTab()
      track(2, '立即评价')
    },
  })
}
