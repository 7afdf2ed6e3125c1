import type { TagGroupFilter } from '@/store/patientList'
import { timeText } from './seed/dates'
import type { StoredPatient, StoredTeamPatient } from './seed/patients'

type Test = (criterion: TagGroupFilter, patient: StoredPatient, row: StoredTeamPatient) => boolean

const within = ({ startTime, endTime }: TagGroupFilter, moment: number | undefined) =>
  moment === undefined
    ? !startTime && !endTime
    : (!startTime || timeText(moment) >= startTime) && (!endTime || timeText(moment) <= endTime)

const anyOf = ({ tagIds }: TagGroupFilter, values: (string | undefined)[]) =>
  !tagIds?.length || tagIds.some((id) => values.includes(id))

/** The criteria groups that come from a patient's course, by group id. An item's id is its name. */
export const COURSE_CRITERIA = {
  gene: ({ course }) => [course.gene],
  subtype: ({ course }) => [course.subtype],
  treatment: ({ course }) => course.treatments,
  stage: ({ course }) => [course.stage],
} satisfies Record<string, (patient: StoredPatient) => (string | undefined)[]>

const fromCourse =
  (valuesOf: (patient: StoredPatient) => (string | undefined)[]): Test =>
  (criterion, patient) =>
    anyOf(criterion, valuesOf(patient)) && within(criterion, patient.diagnosedAt)

const TESTS: Record<string, Test> = {
  ...Object.fromEntries(Object.entries(COURSE_CRITERIA).map(([id, valuesOf]) => [id, fromCourse(valuesOf)])),
  filing: (criterion, patient) =>
    anyOf(criterion, [patient.filingStatusDesc]) && within(criterion, patient.filedAt),
  sexList: (criterion, patient) => anyOf(criterion, [patient.sex]),
  ageRange: ({ ageBegin, ageEnd }, { age = 0 }) => age >= (ageBegin || 0) && age <= (ageEnd || Infinity),
  patientBindTime: (criterion, _, row) => within(criterion, row.auditedAt),
  patientActivity: (criterion, patient, row) => {
    const absent = (moment?: number) => moment === undefined || !within(criterion, moment)
    return anyOf(criterion, [
      absent(row.lastMessageAt) ? 'noImMessae' : undefined,
      absent(patient.filedAt) ? 'noMedical' : undefined,
    ])
  },
}

/** Any other group is a category of drugs. */
const takesDrug = fromCourse(({ course }) => course.drugs)

export const meetsCriterion: Test = (criterion, patient, row) =>
  (TESTS[criterion.tagGroupId] ?? takesDrug)(criterion, patient, row)
