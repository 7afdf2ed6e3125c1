import { hasLeft, inactiveReason } from '@/features/patients/active'
import type { TeamPatientStatus } from '@/features/patients/api'
import type { Query } from '@/urls/useQuery'

export type PatientPageQuery = Query<'pages/patient/detail'>

/** The page's patient, and what the page was opened for. It never changes while the page is open. */
export type PatientView = ReturnType<typeof doctorView | typeof dataManagerView>

function viewOf(query: PatientPageQuery, teamId: string) {
  const { patientId = '', source, from, filter } = query
  const transferReview = filter === 'transApply'
  const requestReview = from === 'requestList'
  const order = source === 'order'
  const caseFile = source === 'case'
  const synchroConfigs = (transferReview && query.synchroConfigs?.split(',')) || []
  /** Whether the viewer may see a kind of data that a transfer can leave behind. */
  const carries = (kind: string) => !transferReview || synchroConfigs.includes(kind)
  const inTeam = !requestReview && !order

  return {
    query,
    patientId,
    teamId,
    transferReview,
    requestReview,
    order,
    caseFile,
    /** Whether the page was opened from the patient list. Only then plan prompts and the feedback button show. */
    fromList: source === 'patientList',
    /** Whether the viewer's team has not accepted the patient. */
    unaccepted: transferReview || requestReview || from === 'rejectList',
    showGroup: inTeam && !transferReview,
    showTag: inTeam && carries('PatientTag') && (!transferReview || query.showTag === 'true'),
    showRemarkInfo: inTeam && (!transferReview || query.showRemark === 'true'),
    showFormerChat: transferReview && carries('ImRecord'),
    hasPlans: inTeam && carries('ManagementPlan'),
    hasEvaluations: !requestReview && !transferReview,
  }
}

export const doctorView = (query: PatientPageQuery, teamId: string) => ({
  ...viewOf(query, teamId),
  role: 'doctor' as const,
})

/**
 * What a data manager's page of a patient was opened for. It has no modes, such as a transfer review, and always works
 * in the data-management team.
 */
export const dataManagerView = ({ patientId, id, source, planPatientId }: PatientPageQuery, teamId = '') => ({
  ...viewOf({ patientId, id, planPatientId, source: source === 'patientList' ? source : undefined }, teamId),
  role: 'dataManager' as const,
})

/** Whether the patient is in the team's care, so that the menu and the reminders apply. Death is checked separately. */
export const remindCheck = (view: PatientView, status?: TeamPatientStatus) =>
  !view.unaccepted && !hasLeft({ status })

/** Whether "提醒患者上传" is offered. */
export const offersReminder = (
  view: PatientView,
  patient: { status?: TeamPatientStatus; isDeath?: boolean },
) => view.role === 'doctor' && !view.unaccepted && !inactiveReason(patient) && !view.order
