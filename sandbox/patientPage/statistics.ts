import dayjs from 'dayjs'
import type { Cohort, ProStat } from '../../src/features/team-statistics/api'
import { findTeamPatients } from '../patients'
import { patientsIn, type StoredPatient } from '../seed/patients'
import { seededRandom } from '../seed/random'
import { CONCLUSION } from '../seed/records/evaluationTrees'
import { serve, type Context } from '../serve'
import type { World } from '../world'
import { answerIn, entriesOf } from './entries'

function patientsOf({ teamIds, diseases }: Cohort, context: Context) {
  const rows = findTeamPatients({ teamId: teamIds[0], diseases: diseases ?? [], status: 'Bind' }, context)
  return patientsIn(context.world).filter(
    ({ id, course }) => course.treatments.length && rows.some((row) => row.patientId === id),
  )
}

const deathDays = (world: World, { id }: StoredPatient) =>
  entriesOf(world, id, 'DeathCertificate')
    .filter(({ root }) => answerIn(root, '生存状态') !== '生存中')
    .flatMap(({ record }) => record.diagnosisTime ?? [])

const progressionDays = (world: World, { id }: StoredPatient) =>
  entriesOf(world, id, 'Evaluation')
    .filter(({ root }) => answerIn(root, '总体结论') === CONCLUSION.PD)
    .flatMap(({ record }) => record.diagnosisTime ?? [])

const MONTHS = 18
const x = (months: number) => 92 + (Math.min(months, MONTHS) / MONTHS) * 522
const y = (share: number) => 300 - share * 270

/** A Kaplan-Meier curve as a picture; a patient without an event is followed until today. */
function survivalCurve(patients: StoredPatient[], eventDays: (patient: StoredPatient) => string[]) {
  if (!patients.length) return undefined
  const followed = patients
    .map((patient) => {
      const [day] = eventDays(patient).sort()
      return { ended: !!day, months: dayjs(day).diff(patient.diagnosedAt, 'month', true) }
    })
    .sort((a, b) => a.months - b.months)

  let share = 1
  let path = `M${x(0)} ${y(1)}`
  let marks = ''
  followed.forEach(({ ended, months }, index) => {
    if (ended) share *= 1 - 1 / (followed.length - index)
    else marks += `M${x(months)} ${y(share) - 6}v12`
    path += `H${x(months)}V${y(share)}`
  })

  const levels = [0, 0.25, 0.5, 0.75, 1].map(
    (level) =>
      `<path d="M${x(0)} ${y(level)}H${x(MONTHS)}" stroke="#e9ebf1" stroke-width="2"/>` +
      `<text x="80" y="${y(level) + 10}" text-anchor="end">${level * 100}%</text>`,
  )
  const ticks = [0, 3, 6, 9, 12, 15, 18].map((month) => `<text x="${x(month)}" y="332">${month}</text>`)
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 370" font-family="sans-serif" font-size="28" ' +
    `fill="#687083" text-anchor="middle">${levels.join('')}${ticks.join('')}` +
    `<text x="340" y="364">确诊后月数（n=${patients.length}）</text>` +
    `<g fill="none" stroke="#386ef5"><path d="${path}" stroke-width="4"/><path d="${marks}" stroke-width="2"/></g></svg>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}

/** How likely each symptom is in the first week of treatment; it eases from there. */
const SYMPTOM_RATES = { 乏力: 0.85, 食欲下降: 0.6, 恶心: 0.4, 皮疹: 0.2 }
const WEEKS = 12

function symptomWeeks(patients: StoredPatient[], diagnosis: string, rate: number): ProStat {
  const diagnosisTimeLine = Array.from({ length: WEEKS }, (_, index) => {
    const followed = patients.filter(({ diagnosedAt }) => dayjs().diff(diagnosedAt, 'week') > index)
    const reports = followed.flatMap(({ id }) => {
      const random = seededRandom(`${id} ${diagnosis} ${index}`)
      return random.chance(rate * 0.92 ** index) ? random.int(1, 3) : []
    })
    return {
      timeValue: index + 1,
      definitePatientTotalCount: followed.length,
      matchPatientCount: reports.length,
      matchTotalCount: reports.reduce((sum, count) => sum + count, 0),
    }
  })
  return { diagnosis, diagnosisTimeLine }
}

export const teamStatistics = serve({
  '/team/charts': (cohort, context) => {
    const { world } = context
    const patients = patientsOf(cohort, context)
    return {
      data: {
        osImageBase64: survivalCurve(patients, (patient) => deathDays(world, patient)),
        pfsImageBase64: survivalCurve(patients, (patient) => [
          ...progressionDays(world, patient),
          ...deathDays(world, patient),
        ]),
      },
    }
  },

  '/team/patient/pro-stat': ({ model }, context) => {
    const patients = patientsOf(model, context)
    const symptoms = patients.length ? Object.entries(SYMPTOM_RATES) : []
    return { data: { proStatModelList: symptoms.map(([name, rate]) => symptomWeeks(patients, name, rate)) } }
  },
})
