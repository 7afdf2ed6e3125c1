import dayjs from 'dayjs'
import type {
  NamedCount,
  ManagementQuery,
  ManagementStats,
  OneTeamOrAll,
} from '@/features/team-statistics/api'
import { inquiriesIn } from './seed/inquiries'
import { patientsIn, teamPatientsIn } from './seed/patients'
import { serve, type Context } from './serve'
import { careTeamIds } from './teams/teams'

/** One arrival of a patient in a team, by check-in or by an inquiry, with its time. */
type Arrival = { teamId: string; patientId: string; at: number }

const PERIODS = { Day: 'day', Week: 'week', Month: 'month' } as const

const managed = ({ world }: Context): Arrival[] =>
  teamPatientsIn(world)
    .filter(({ status }) => status === 'Bind')
    .map((row) => ({ ...row, at: row.auditedAt ?? row.createdAt }))

/** The arrivals by inquiry. An inquiry counts for each team that cares for the patient. */
const inquiring = (context: Context): Arrival[] =>
  inquiriesIn(context.world).flatMap(({ patientId, paidAt }) =>
    managed(context)
      .filter((row) => row.patientId === patientId)
      .map((row) => ({ ...row, at: paidAt })),
  )

/** The patients of the chosen teams, each once, with the date of their first arrival. */
function cohortOf(
  context: Context,
  arrivals: Arrival[],
  { teamId }: OneTeamOrAll,
  diseases: string[] | null,
) {
  const teamIds = careTeamIds(context, teamId ?? undefined)
  return patientsIn(context.world).flatMap((patient) => {
    const times = arrivals
      .filter((one) => one.patientId === patient.id && teamIds.includes(one.teamId))
      .map(({ at }) => at)
    const fits = times.length && (!diseases || diseases.includes(patient.course.disease))
    return fits ? { ...patient.course, sex: patient.sex, since: Math.min(...times) } : []
  })
}

const tally = (names: (string | undefined)[]): NamedCount[] =>
  [...new Set(names)]
    .filter(Boolean)
    .map((name) => ({ name, count: names.filter((one) => one === name).length }))

function statsOf(context: Context, arrivals: Arrival[], query: ManagementQuery): ManagementStats {
  const cohort = cohortOf(context, arrivals, query, query.diseaseList)
  const start = dayjs().startOf(PERIODS[query.newPatientDateType]).valueOf()
  const countSex = (wanted?: string) => cohort.filter(({ sex }) => sex === wanted).length
  const newPatientCount = cohort.filter(({ since }) => since >= start).length
  return {
    sexManCount: countSex('Man'),
    sexWomanCount: countSex('Woman'),
    sexUnKnowCount: countSex(undefined),
    newPatientCount,
    oldPatientCount: cohort.length - newPatientCount,
    diseaseCount: tally(cohort.map(({ disease }) => disease)),
  }
}

export const patientStats = serve({
  '/patient/management-stats': (query, context) => ({
    managementStats: statsOf(context, managed(context), query),
  }),

  '/patient/inquiry-stats': (query, context) => ({
    managementStats: statsOf(context, inquiring(context), query),
  }),

  '/patient/management-tag-stats': (query, context) => {
    const cohort = cohortOf(context, managed(context), query, query.diseases)
    const subtypes = cohort.filter(({ disease }) => disease === '肺癌').map(({ subtype }) => subtype)
    const group = (type: string, isSmallCell: boolean) => {
      const own = subtypes.filter((subtype) => (subtype === '小细胞癌') === isSmallCell)
      return { type, count: own.length, data: tally(own) }
    }
    return {
      managementTagStat: {
        treatmentList: tally(cohort.flatMap(({ treatments }) => treatments)),
        stagesList: tally(cohort.map(({ stage }) => stage)),
        geneList: tally(cohort.map(({ gene }) => gene)),
        newPartingList: [group('小细胞癌', true), group('非小细胞癌', false)],
      },
    }
  },

  '/patient/surgeryCount': (query, context) => {
    const cohort = cohortOf(context, managed(context), query, query.diseases)
    return {
      list: tally(cohort.map(({ treatments }) => (treatments.includes('手术') ? '已手术' : '未手术'))),
    }
  },
})
