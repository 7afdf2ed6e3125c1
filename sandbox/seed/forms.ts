import type { FormItem, FormRecord } from '@/features/forms/api'
import { requireRow } from '../serve'
import { table, type World } from '../world'
import { daysAgo, timeText } from './dates'
import { recording } from './documents'
import { FORMS } from './formCatalogue'
import { PATIENT, teamPatientsIn } from './patients'
import { reportSheet } from './pictures'
import { TEAM } from './teams'

/** A patient's answer: a text, pictures, or the index of the chosen option. */
type Given = string | string[] | number | undefined

function answered(item: FormItem, given: Given): FormItem {
  if (typeof given !== 'number') return { ...item, value: given }
  if (item.type === 'CheckBox') {
    return {
      ...item,
      selectItems: item.selectItems?.map((option, index) => ({ ...option, selected: index === given })),
    }
  }
  const option = item.selectItems?.[given]
  return { ...item, value: item.type === 'ScaleItem' ? option?.score : option?.label }
}

/** A patient's copy of a form, made at that moment. Without answers it is still to be filled in. */
export function formCopy(formId: string, at: number, answers?: Given[]): Omit<FormRecord, 'id'> {
  const form = requireRow(FORMS, formId)
  const scores = answers?.map(
    (given, index) => form.formSetting?.[index]?.selectItems?.[Number(given)]?.score ?? 0,
  )
  const total = {
    Scale: scores?.[0],
    CommonScale: scores?.reduce((sum, score) => sum + score),
    Questionnaire: undefined,
  }
  return {
    formId,
    form,
    formType: form.formType,
    formInput: form.formSetting?.map((item, index) => answered(item, answers?.[index])),
    formScore: form.formType && total[form.formType],
    status: answers ? 'Completed' : 'Init',
    isValid: true,
    physicianProcStatus: 'Pending',
    createTime: timeText(at),
    createTimestamp: at,
    completionTime: answers && timeText(at),
    isExportForMeeting: true,
  }
}

type Seed = [patientId: string, formId: string, days: number, answers?: Given[], rest?: Partial<FormRecord>]

const seeds = (world: World): Seed[] => [
  [PATIENT.lung, 'form-rash', 2, [1, 4, 0, '氢化可的松乳膏', 1, [reportSheet(world, '皮肤科门诊记录')]]],
  // The patient first answered that she had taken a drug, so the items that are now hidden still have answers.
  [PATIENT.lung, 'form-diarrhoea', 2, [0, 2, 1, '蒙脱石散', 0]],
  [PATIENT.lung, 'form-anxiety', 9, [undefined, 1, 1, 1, 0, 0, 1, 0]],
  [PATIENT.lung, 'form-medication', 16, [0, undefined, '每天早饭后固定服药。']],
  [PATIENT.lung, 'form-rash', 41, [0, 1, 1]],
  [PATIENT.lung, 'form-anxiety', 99, [undefined, 2, 2, 2, 2, 1, 2, 1]],
  [PATIENT.bowel, 'form-nausea', 20, [1, 5, 0, '昂丹司琼', 0]],
  [
    PATIENT.stomach,
    'form-symptom-3',
    5,
    [1, 5, 1],
    { reply: '乏力可能与甲状腺功能减退有关，请本周来门诊复查。', msgType: 'Text' },
  ],
  [
    PATIENT.stomach,
    'form-nausea',
    30,
    [0, 2, 1],
    { reply: recording(world, 6), msgType: 'Voice', voiceTime: 6 },
  ],
  [PATIENT.stomach, 'form-diarrhoea', 60, [0, 1, 1], { physicianProcStatus: 'Ignore' }],
  [PATIENT.stomach, 'form-rash', 4, [0, 0, 1], { isValid: false }],
  [PATIENT.stomach, 'form-pain', 1],
  [PATIENT.breast, 'form-symptom-9', 1, [1, 3, 1], { teamId: TEAM.paid }],
  ...teamPatientsIn(world)
    .filter(({ teamId, status }) => teamId === TEAM.main && status === 'Bind')
    .slice(-8)
    .map(({ patientId }, index): Seed => [
      patientId,
      `form-symptom-${index + 1}`,
      index + 6,
      [index % 3, index, 1],
    ]),
]

export const formRecordsIn = table((world): FormRecord[] =>
  seeds(world).map(([patientId, formId, days, answers, rest], index) => ({
    id: `form-record-${index + 1}`,
    patientId,
    teamId: TEAM.main,
    ...formCopy(formId, daysAgo(days), answers),
    ...rest,
  })),
)
