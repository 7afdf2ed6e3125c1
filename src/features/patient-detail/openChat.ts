import { openPage } from '@/runtime/navigation'
import { linkTo } from '@/urls/links'
import type { PatientDetail } from './api'
import type { PatientView } from './view'

/** The chat of a deceased patient opens for reading only. */
export const openChat = (view: PatientView, patient?: PatientDetail) =>
  openPage(
    linkTo('pages/inquiry/index', {
      team_id: view.teamId || patient?.list?.teamId,
      patient_id: view.patientId,
      chatType: patient?.isDeath ? 'review' : undefined,
    }),
  )
