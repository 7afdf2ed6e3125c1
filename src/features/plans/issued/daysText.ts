import { dayOf } from '@/common/dates'
import { distinctPatientName } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanPatientTask } from '../api'

type PatientRow = Pick<ManagementPlanPatient, 'patient'>

/**
 * Lists patients with dates, each on a line of his own, such as "石决明（2026-12-30、2027-01-13）". Patients without a date
 * are left out.
 */
export function daysText(rows: readonly (PatientRow & { days: string[] })[]) {
  const patients = rows.map(({ patient }) => patient)
  return rows
    .filter(({ days }) => days.length)
    .map(
      ({ patient, days }) => `${distinctPatientName(patient, patients)}（${[...new Set(days)].join('、')}）`,
    )
    .join('\n')
}

export const returnDay = ({ planExecTime }: PlanPatientTask) => dayOf(planExecTime) || '未设置基线'

/** Lists patients with the dates of their back-to-hospital tasks, in the form that `daysText` gives. */
export const backHospitalText = (rows: readonly (PatientRow & { tasks: PlanPatientTask[] })[]) =>
  daysText(
    rows.map(({ patient, tasks }) => {
      const returns = tasks.filter(({ execType }) => execType === 'BackHospital')
      return { patient, days: returns.map(returnDay) }
    }),
  )
