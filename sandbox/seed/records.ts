import type {
  Attachment,
  DataFeedback,
  MedicalHistory,
  MedicalRawRecord,
  ParseTemplate,
} from '@/features/records/api'
import { table, type World } from '../world'
import { daysAgo, timeText } from './dates'
import { PATIENT, patientsIn } from './patients'
import { reportSheet } from './pictures'
import { LEAD_COURSES } from './records/courses'
import { evaluationRecords, TEMPLATE_VERSION } from './records/evaluations'
import { evaluationTree } from './records/evaluationTrees'
import { pictureAttachment, withPaper } from './records/paper'
import { recordsOf, type StoredRecord } from './records/record'
import { shortCourse } from './records/shortCourse'
import { survivalRecords } from './records/survival'

/** Every entered medical record, of every kind. */
export const recordsIn = table((world): StoredRecord[] =>
  patientsIn(world)
    .flatMap((patient) => recordsOf(patient.id, LEAD_COURSES[patient.id]?.() ?? shortCourse(patient)))
    .map((record) => withPaper(world, record))
    .concat(evaluationRecords(world), survivalRecords(world)),
)

/**
 * The raw records (pictures of pages): one behind each recognised record, and two of several pages that wait to be
 * entered.
 */
export const uploadsIn = table((world): MedicalRawRecord[] => {
  const pages = (title: string, count: number) =>
    Array.from({ length: count }, (_, page) =>
      pictureAttachment(reportSheet(world, title, [`第${page + 1}页`])),
    )
  return [
    ...recordsIn(world).flatMap(({ medicalRawId: id, patientId, attachment = '[]', createTime }) =>
      id
        ? [
            {
              id,
              patientId,
              medicalSource: 'UserAdd',
              attachment: JSON.parse(attachment),
              createTime,
            } as const,
          ]
        : [],
    ),
    {
      id: 'upload-clinic-notes',
      patientId: PATIENT.lung,
      medicalSource: 'UserAdd',
      attachment: pages('门诊病历', 4),
      createTime: timeText(daysAgo(2, '19:10')),
    },
    {
      id: 'upload-discharge-notes',
      patientId: PATIENT.lung,
      medicalSource: 'PhysicianAdd',
      attachment: [...pages('出院小结', 4), { type: 'File' }],
      createTime: timeText(daysAgo(1, '11:20')),
    },
  ]
})

/** The templates for the records that the app itself writes, by code. */
export const templatesIn = table((): Partial<Record<string, ParseTemplate>> => ({
  LXPJ: {
    id: 'template-evaluation',
    version: TEMPLATE_VERSION,
    parseDataSetting: JSON.stringify(evaluationTree()),
  },
}))

/** What doctors have reported about mistakes in the data. */
export const feedbackIn = table((): DataFeedback[] => [])

export const MEDICAL_HISTORIES: Partial<Record<string, MedicalHistory>> = {
  [PATIENT.lung]: {
    pastMedicalHistory: '甲状腺结节#慢性胃炎',
    allergicHistory: '青霉素',
    smokingHistory: '从不吸烟',
  },
  [PATIENT.bowel]: { pastMedicalHistory: '结肠息肉', drinkingHistory: '已戒酒', smokingHistory: '已戒烟' },
  [PATIENT.stomach]: {
    pastMedicalHistory: '高血压#萎缩性胃炎',
    allergicHistory: '磺胺类#海鲜',
    drinkingHistory: '偶尔饮酒',
  },
}

/** What a patient is allergic to, as an inquiry says it. */
export const allergiesOf = (patientId: string) =>
  MEDICAL_HISTORIES[patientId]?.allergicHistory?.replaceAll('#', '、') ?? '无'

/** A patient's earlier diseases, as an inquiry says them. */
export const pastDiseasesOf = (patientId: string) =>
  MEDICAL_HISTORIES[patientId]?.pastMedicalHistory?.replaceAll('#', '、') ?? '否认慢性病史'

/** The pictures of a patient's reports, newest first. */
export const reportPicturesOf = (world: World, patientId: string) =>
  recordsIn(world)
    .filter((record) => record.patientId === patientId && record.medicalRawId)
    .sort((a, b) => (b.diagnosisTime ?? '').localeCompare(a.diagnosisTime ?? ''))
    .flatMap(({ attachment = '[]' }) =>
      (JSON.parse(attachment) as Attachment[]).map(({ picture = '' }) => picture),
    )
