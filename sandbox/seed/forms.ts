import type { Form, FormItem, FormRecord } from '@/features/forms/api'
import { table } from '../world'
import { daysAgo, timeText } from './dates'
import { PATIENT } from './patients'
import { TEAM } from './teams'

const symptomForm = (id: string, symptom: string): Form => ({
  id,
  title: `${symptom}症状评估`,
  formType: 'Scale',
  indications: [symptom],
})

const RASH = symptomForm('form-rash', '皮疹')
const DIARRHOEA = symptomForm('form-diarrhoea', '腹泻')
const NAUSEA = symptomForm('form-nausea', '恶心')
const ANXIETY: Form = { id: 'form-anxiety', title: '焦虑自评量表（GAD-7）', formType: 'CommonScale' }
const MEDICATION: Form = { id: 'form-medication', title: '服药情况问卷', formType: 'Questionnaire' }

const ticked = (value: string): FormItem => ({
  type: 'CheckBox',
  label: '请选择最符合的情况',
  selectItems: [{ label: value, value, selected: true }],
})

const FILLED: [patientId: string, form: Form, days: number, answer: string, score?: number][] = [
  [PATIENT.lung, RASH, 2, '皮疹覆盖体表10%-30%，伴瘙痒', 2],
  [PATIENT.lung, DIARRHOEA, 2, '每日大便次数增加少于4次', 1],
  [PATIENT.lung, ANXIETY, 9, '有几天感到紧张', 4],
  [PATIENT.lung, MEDICATION, 16, '没有漏服'],
  [PATIENT.lung, RASH, 41, '皮疹覆盖体表少于10%', 1],
  [PATIENT.lung, ANXIETY, 99, '一半以上的日子感到紧张', 12],
  [PATIENT.bowel, NAUSEA, 20, '进食减少，体重没有明显下降', 2],
]

export const formRecordsIn = table((): FormRecord[] =>
  FILLED.map(([patientId, form, days, answer, formScore], index) => ({
    id: `form-record-${index + 1}`,
    patientId,
    teamId: TEAM.main,
    form,
    formType: form.formType,
    formInput: [ticked(answer)],
    formScore,
    status: 'Completed',
    createTime: timeText(daysAgo(days)),
    isExportForMeeting: true,
  })),
)
