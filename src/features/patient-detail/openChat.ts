import { linkTo } from '@/urls/links'
import type { PatientDetail } from './api'
import type { PatientView } from './view'

/** The address of the patient's chat. That of a deceased patient opens for reading only. */
export const chatAddress = (view: PatientView, patient?: PatientDetail) =>
  linkTo('pages/inquiry/index', {
    team_id: view.teamId || patient?.list?.teamId,
    patient_id: view.patientId,
    chatType: patient?.isDeath ? 'review' : undefined,
  })
