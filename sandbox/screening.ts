import type { OwnCriterion, ServerSectionTitle } from '@/features/patients/screening/sections'
import type { TagGroupFilter } from '@/store/patientList'
import { among } from './rows'
import { BOWEL, BREAST, LIVER, LUNG, NODULE, STOMACH, type Course } from './seed/cancers'
import { timeText } from './seed/dates'
import type { StoredPatient, StoredTeamPatient } from './seed/patients'
import { paged, serve } from './serve'

type Test = (criterion: TagGroupFilter, patient: StoredPatient, row: StoredTeamPatient) => boolean

const within = ({ startTime, endTime }: TagGroupFilter, moment: number | undefined) =>
  moment === undefined
    ? !startTime && !endTime
    : (!startTime || timeText(moment) >= startTime) && (!endTime || timeText(moment) <= endTime)

const anyOf = ({ tagIds }: TagGroupFilter, values: (string | undefined)[]) => among(tagIds, ...values)

/**
 * The screening criteria about a patient's disease and treatment, each with the patient's values. An item's id is its
 * name.
 */
const COURSE_CRITERIA = {
  gene: (course: Course) => [course.gene],
  subtype: (course: Course) => [course.subtype],
  treatment: (course: Course) => course.treatments,
  stage: (course: Course) => [course.stage],
}

const fromCourse =
  (valuesOf: (course: Course) => (string | undefined)[]): Test =>
  (criterion, patient) =>
    anyOf(criterion, valuesOf(patient.course)) && within(criterion, patient.diagnosedAt)

const TESTS = {
  gene: fromCourse(COURSE_CRITERIA.gene),
  subtype: fromCourse(COURSE_CRITERIA.subtype),
  treatment: fromCourse(COURSE_CRITERIA.treatment),
  stage: fromCourse(COURSE_CRITERIA.stage),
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
} satisfies Record<OwnCriterion | keyof typeof COURSE_CRITERIA | 'filing', Test>

/**
 * The test for the groups of criteria that `TESTS` doesn't have: each is a category of drugs that the patient may take.
 */
const takesDrug = fromCourse((course) => course.drugs)

export const meetsCriterion: Test = (criterion, patient, row) =>
  (TESTS[criterion.tagGroupId as keyof typeof TESTS] ?? takesDrug)(criterion, patient, row)

const COURSES = [...LUNG, ...BREAST, ...BOWEL, ...STOMACH, ...LIVER, ...NODULE]
const DISEASES = [...new Set(COURSES.map((course) => course.disease))]

const DRUGS = {
  chemotherapy: ['化疗药物', '紫杉醇 多西他赛 卡铂 顺铂 奥沙利铂 培美曲塞 依托泊苷 卡培他滨 替吉奥'],
  targeted: ['靶向药物', '奥希替尼 阿来替尼 仑伐替尼 哌柏西利 曲妥珠单抗 贝伐珠单抗 T-DM1'],
  immune: ['免疫药物', '信迪利单抗 度伐利尤单抗'],
  endocrine: ['内分泌药物', '他莫昔芬 来曲唑'],
} as const

/** The groups of criteria. The app's drawer leaves out `source` and `drug`, and sends `disease` in a separate field. */
type GroupId = keyof typeof TESTS | 'source' | 'disease' | 'drug'

const group = (
  id: GroupId,
  name: ServerSectionTitle | '患者来源' | '药物',
  items: (string | undefined)[],
) => ({
  id,
  name,
  children: [...new Set(items)].flatMap((item) => (item ? { id: item, name: item } : [])),
})

function criteriaGroups(cancerType?: string) {
  const courses = COURSES.filter((course) => !cancerType || course.disease === cancerType)
  return [
    group('source', '患者来源', ['扫码报到', '医生分享']),
    group('disease', '疾病', DISEASES),
    group('gene', '基因', courses.flatMap(COURSE_CRITERIA.gene)),
    group('subtype', '分型', courses.flatMap(COURSE_CRITERIA.subtype)),
    group('treatment', '治疗方式', courses.flatMap(COURSE_CRITERIA.treatment)),
    group('stage', '分期', ['I期', 'II期', 'III期', 'IV期']),
    group('filing', '建档', ['已建档', '建档中', '未建档', '未上传']),
    group('drug', '药物', []),
  ]
}

export const screening = serve(
  {
    '/sys/dict/getDictItems/illness': () => ({
      result: DISEASES.map((title, index) => ({
        value: String(index + 1),
        title,
        text: title,
        description: title,
      })),
    }),
    '/category/getDrugTagCategorylist': (body) =>
      paged(
        body,
        Object.entries(DRUGS).map(([id, [name, drugs]]) => ({
          id,
          name,
          children: drugs.split(' ').map((drug) => ({ id: drug, name: drug, parentId: id })),
        })),
      ),
    '/team/patient/userTabShow': () => ({ data: true }),
  },
  { categories: { Patient: ({ cancerType }) => criteriaGroups(cancerType) } },
)
