import type { PatientOverviewItem } from '@/features/patient-detail/api'
import type { RecordCounts, RecordKind } from '@/features/records/api'
import { countRecords, KIND_NAMES, recordsOfKind } from '../records'
import { requireMember, requirePatient } from '../rights'
import { dateText, daysAgo } from '../seed/dates'
import { patientsIn } from '../seed/patients'
import { mayDo, memberOf, teamsIn, teamsOf } from '../seed/teams'
import { todosIn } from '../seed/todos'
import { requireRow, serve, type Context } from '../serve'
import { axisOf } from './axis'

const COUNT_KEYS = {
  Diagnose: 'diagnoseCount',
  Inspect: 'inspectCount',
  BioMarker: 'bioMarkerCount',
  Treatment: 'treatmentCount',
  PatientReport: 'patientReportCount',
  Scale: 'scaleCount',
  Evaluation: 'evaluationCount',
  Ae: 'aeRecordCount',
  DeathCertificate: 'deathCertificateCount',
} satisfies Record<RecordKind, keyof RecordCounts>

const EVALUATION_DUE_DAYS = 90

/** The kinds of records that the team shows, each with its count. Without a team, all kinds. */
function overviewOf({ patientId, teamId }: { patientId: string; teamId: string }, { world }: Context) {
  const counts = countRecords({ patientId, teamId }, world)
  const shown = teamsIn(world).find(({ id }) => id === teamId)?.generalTypes
  const kinds = (Object.keys(COUNT_KEYS) as RecordKind[]).filter((kind) => shown?.includes(kind) ?? true)
  return {
    list: kinds.map((kind): PatientOverviewItem => {
      const recordCount = counts[COUNT_KEYS[kind]] ?? 0
      const status = recordCount ? 'Done' : 'NoUpload'
      return { patientGeneralType: kind, patientGeneralTypeDesc: KIND_NAMES[kind], recordCount, status }
    }),
  }
}

export const patientOverview = serve({
  '/patient/medical-record/getPatientOverviewData': overviewOf,
  '/patient/medical-record/mdt/getPatientOverviewData': overviewOf,
  '/patient/medical-record/axis': ({ patientId }, { world }) => ({ list: axisOf(world, patientId) }),

  '/patient/medical-record/treatmentEvaluationReminderzByPatient': ({ patientId }, { world }) => {
    const days = recordsOfKind(world, patientId, 'Evaluation').map((record) => record.diagnosisTime ?? '')
    const isDue = days.length
      ? days.every((day) => day < dateText(daysAgo(EVALUATION_DUE_DAYS)))
      : todosIn(world).some((todo) => todo.kind === 'evaluation' && todo.patientId === patientId)
    return { list: isDue && !requireRow(patientsIn(world), patientId).isDeath ? [{ patientId }] : [] }
  },

  '/patient/remark-update': ({ id, remark, teamId }, context) => {
    requireMember(context, teamId)
    requirePatient(context.world, teamId, id).remark = remark
    return {}
  },

  '/team/updateBatch': ({ generalTypes, isAll, teamIds }, { world, user }) => {
    for (const team of teamsOf(world, user.id)) {
      const isOffered =
        ['PatientManager', 'Personal'].includes(team.teamType) &&
        mayDo(memberOf(world, team.id, user.id), 'PatientOverviewSettings')
      if (isOffered && isAll !== teamIds.includes(team.id)) team.generalTypes = [...generalTypes]
    }
    return {}
  },
})
