import type { Sex } from '@/features/patients/api'
import type {
  EarlyWarningRecord,
  EarlyWarningSetting,
  NoticeSlot,
  WarningEntry,
} from '@/features/warnings/api'
import { requireRow } from '../serve'
import { table } from '../world'
import { dateText, daysAgo, timeText } from './dates'
import { PATIENT, patientOf } from './patients'
import { recordsIn } from './records'
import { LAB_SHEETS, rangeFor } from './records/labs'
import { templateId } from './records/record'
import { TEAM } from './teams'

const rule = (minNormalValue: number, maxNormalValue: number, unit?: string) => ({
  keyIndicatorsRule: { keyIndicatorsCTCAEList: [{ minNormalValue, maxNormalValue, unit }] },
})

export const normalRangeOf = (setting: EarlyWarningSetting) =>
  setting.keyIndicatorsRule?.keyIndicatorsCTCAEList?.[0]

/** The reference range of every indicator for patients of that sex. Its id is its abbreviation. */
export const referencesFor = (sex: Sex | undefined) =>
  Object.entries(LAB_SHEETS).flatMap(([sheet, indicators]) =>
    indicators.map((indicator): EarlyWarningSetting => {
      const [title, unit] = indicator
      const [keyIndicators = '', shortKeyIndicators] = title.split(/[（）]/)
      return {
        id: shortKeyIndicators ?? keyIndicators,
        earlyWarningSettingType: 'System',
        parseTemplateId: templateId(sheet),
        parseTemplateName: sheet,
        keyIndicators,
        shortKeyIndicators,
        unit,
        ...rule(...rangeFor(sex, indicator), unit),
      }
    }),
  )

/** The platform's catalogue of reference ranges. It is about no patient, and gives the ranges of women. */
export const REFERENCE_SETTINGS = referencesFor('Woman')

export interface StoredWarningSetting extends EarlyWarningSetting {
  relPatientIds: string[]
}

/** The ids of the seeded warning settings. */
export const SETTING = {
  /** A warning setting for two patients. One of its notice times is not among the four that the editor offers. */
  platelets: 'setting-platelets',
  marker: 'setting-marker',
} as const

function custom(id: string, indicator: string, [min, max]: [number, number], notices: NoticeSlot[]) {
  const reference = requireRow(REFERENCE_SETTINGS, indicator)
  return {
    ...reference,
    ...rule(min, max, reference.unit),
    id,
    patientId: PATIENT.lung,
    teamId: TEAM.main,
    earlyWarningSettingType: 'Patient',
    earlyWarningSettingNoticeList: notices,
  }
}

export const warningSettingsIn = table((): StoredWarningSetting[] => [
  {
    ...custom(
      SETTING.platelets,
      'PLT',
      [160, 350],
      [
        { startTimeStr: '12:00:00', endTimeStr: '18:00:00', enableSms: true, enableMail: true },
        { startTimeStr: '08:00:00', endTimeStr: '10:00:00', enableCall: true },
      ],
    ),
    relPatientIds: [PATIENT.bowel],
  },
  {
    ...custom(
      SETTING.marker,
      'CEA',
      [0, 4.5],
      [{ startTimeStr: '00:00:00', endTimeStr: '23:59:59', enableSms: true }],
    ),
    relPatientIds: [],
  },
])

/** A lab value in a warning, abnormal or normal. A value without a grade was judged by limits that doctors have set. */
type Finding = [indicator: string, value: number, grade?: number, ctcae?: string]

const LOW_WBC = '白细胞计数降低'
const LOW_ANC = '中性粒细胞计数降低'
const LOW_PLT = '血小板计数降低'

/** The seeded warnings. The lab sheet of each is in the patient's file. */
// prettier-ignore
const RAISED: [patientId: string, days: number, status: 'Init' | 'Done', ...Finding[]][] = [
  [PATIENT.lung, 3, 'Init', ['WBC', 3.2, 1, LOW_WBC], ['PLT', 158]],
  [PATIENT.stomach, 6, 'Init', ['Hb', 109, 1, '贫血']],
  [PATIENT.stomach, 6, 'Init', ['TSH', 8.7, 2, '甲状腺功能减退']],
  [PATIENT.bowel, 12, 'Init', ['ALT', 68, 1, '丙氨酸氨基转移酶升高'], ['AST', 74, 1, '天冬氨酸氨基转移酶升高'], ['TBIL或STB', 24.8, 1, '血胆红素升高']],
  [PATIENT.bowel, 12, 'Init', ['Hb', 106, 1, '贫血'], ['PLT', 141]],
  [PATIENT.stomach, 85, 'Done', ['Hb', 98, 2, '贫血']],
  [PATIENT.breast, 140, 'Done', ['WBC', 2.6, 2, LOW_WBC], ['ANC', 1.1, 2, LOW_ANC]],
  [PATIENT.breast, 170, 'Init', ['WBC', 1.6, 3, LOW_WBC], ['ANC', 0.4, 4, LOW_ANC], ['PLT', 68, 2, LOW_PLT]],
  [PATIENT.bowel, 200, 'Done', ['PLT', 96, 1, LOW_PLT]],
  [PATIENT.lung, 338, 'Done', ['WBC', 2.8, 2, LOW_WBC], ['ANC', 1.2, 2, LOW_ANC]],
  [PATIENT.lung, 359, 'Done', ['ANC', 1.4, 2, LOW_ANC]],
]

export const warningRecordsIn = table((world) =>
  RAISED.map(([patientId, days, status, ...findings], row): EarlyWarningRecord => {
    const references = referencesFor(patientOf(world, patientId)?.sex)
    const entries = findings.map(([indicator, value, grade, ctcae], at): WarningEntry => {
      const setting = grade
        ? requireRow(references, indicator)
        : requireRow(warningSettingsIn(world), SETTING.platelets)
      const { keyIndicators, shortKeyIndicators, unit, earlyWarningSettingType } = setting
      return {
        // The id of a warning. That of the first is fixed, because a seeded adverse event refers to it.
        id: row + at ? `warning-${row + 1}-${indicator}` : 'warning-lung-white-cells',
        keyIndicators,
        shortKeyIndicators,
        unit,
        earlyWarningSettingType,
        value,
        level: grade ? `${grade}级` : undefined,
        keyIndicatorsCTCAE: { ...normalRangeOf(setting), ctcae },
      }
    })
    const { parseTemplateName } = requireRow(references, findings[0]?.[0])
    const sheet = recordsIn(world).find(
      (record) =>
        record.patientId === patientId &&
        record.parseTemplateName === parseTemplateName &&
        record.diagnosisTime === dateText(daysAgo(days)),
    )
    return {
      patientId,
      teamId: patientId === PATIENT.breast ? TEAM.paid : TEAM.main,
      patientMedicalRecordId: sheet?.id,
      parseTemplateName,
      diagnosisTime: timeText(daysAgo(days, '08:40')),
      earlyWarningRecordStatus: status,
      warningCount: entries.length,
      earlyWarningRecordList: entries,
    }
  }),
)
