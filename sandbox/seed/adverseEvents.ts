import type { AeConstants, AeRecord, SymptomTab } from '@/features/records/adverse-events/api'
import { table } from '../world'
import { dateText, daysAgo } from './dates'
import { PATIENT } from './patients'
import { RECORD } from './records/courses'
import { TEAM } from './teams'

const options = (names: Record<string, string>) =>
  Object.entries(names).map(([value, name], index) => ({ code: index + 1, value, name }))

export const AE_CONSTANTS = {
  ctcaeLevelEnumList: options({ One: '1级', Two: '2级', Three: '3级', Four: '4级', Five: '5级' }),
  saeCodeEnumList: options({
    Death: '导致死亡',
    LifeThreatening: '危及生命',
    Hospitalised: '导致住院或住院时间延长',
    Disability: '导致永久或严重的残疾',
    BirthDefect: '导致先天异常或出生缺陷',
    Other: '其他重要医学事件',
  }),
  drugRelateCodeEnumList: options({
    Unchanged: '剂量不变',
    Reduced: '减少剂量',
    Interrupted: '暂停用药',
    Withdrawn: '永久停药',
  }),
  aeOutcomeEnumList: options({
    Recovered: '痊愈',
    Improved: '好转',
    Ongoing: '持续',
    Sequelae: '痊愈但有后遗症',
    Fatal: '死亡',
    Unknown: '不详',
  }),
} satisfies AeConstants

export const SYMPTOMS: SymptomTab[] = Object.entries({
  全身症状: ['乏力', '发热', '寒战', '体重下降', '四肢水肿', '疼痛'],
  消化系统: ['恶心', '呕吐', '腹泻', '便秘', '腹痛', '食欲下降', '口腔黏膜炎'],
  皮肤及附属器: ['皮疹', '瘙痒', '皮肤干燥', '甲沟炎', '脱发', '手足综合征'],
  呼吸系统: ['咳嗽', '呼吸困难', '咯血', '间质性肺炎'],
  神经系统: ['头痛', '头晕', '失眠', '周围感觉神经病变'],
  心血管系统: ['高血压', '心悸', 'QT间期延长'],
  内分泌系统: ['甲状腺功能减退', '甲状腺功能亢进', '高血糖'],
  血液指标: ['白细胞计数降低', '中性粒细胞计数降低', '血小板计数降低', '贫血', '丙氨酸氨基转移酶升高'],
}).map(([label, names]) => ({ label, children: names.map((name) => ({ label: name })) }))

const day = (days: number) => dateText(daysAgo(days))

const event = (
  id: string,
  patientId: string,
  aeName: string,
  days: number,
  rest: Partial<AeRecord>,
): AeRecord => ({
  id,
  patientId,
  aeName,
  teamId: TEAM.main,
  startDate: day(days),
  ctcaeLevel: 'Two',
  isSae: false,
  isDrugRelate: true,
  drugRelateCode: 'Unchanged',
  ...rest,
})

export const adverseEventsIn = table(() => [
  event('ae-lung-rash', PATIENT.lung, '皮疹', 41, {
    ctcaeLevel: 'One',
    aeOutcome: 'Ongoing',
    type: 'SymptomFeedback',
    fromId: 'form-record-5',
  }),
  event('ae-lung-leukopenia', PATIENT.lung, '白细胞计数降低', 3, {
    ctcaeLevel: 'One',
    type: 'EarlyWarning',
    fromId: 'warning-lung-white-cells',
    patientMedicalRecordId: RECORD.lungBlood,
  }),
  event('ae-lung-vomiting', PATIENT.lung, '呕吐', 372, {
    endDate: day(366),
    ctcaeLevel: 'Three',
    isSae: true,
    saeCode: 'Hospitalised',
    drugRelateCode: 'Interrupted',
    aeOutcome: 'Recovered',
  }),
  event('ae-bowel-hand-foot', PATIENT.bowel, '手足综合征', 90, {
    drugRelateCode: 'Reduced',
    aeOutcome: 'Improved',
  }),
  event('ae-stomach-thyroid', PATIENT.stomach, '甲状腺功能减退', 6, {}),
])
