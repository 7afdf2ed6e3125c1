import type { PatientProfile } from '@/features/patients/api'

const JOBS = new Map([
  ['UnitHead', '国家机关、党群组织、企事业单位负责人'],
  ['Technical', '专业技术人员'],
  ['ClerkRelated', '办事人员和有关人员'],
  ['ServiceWorker', '商业、服务业人员'],
  ['AgricultureWater', '农、林、牧、渔、水利业生产人员'],
  ['ProductionTransport', '生产、运输设备操作人员及有关人员'],
  ['Soldier', '军人'],
  ['Student', '在校学生'],
  ['Unemployed', '未就业'],
  ['Homemaking', '家务'],
  ['Other', '其他从业人员'],
])

/** The kinds of health insurance that come with a card, whose number is then shown. */
const INSURED = ['城镇职工基本医疗保险', '城镇居民基本医疗保险', '新型农村合作医疗']

const row = (label: string, value: string | undefined, empty = '未填写') => ({ label, value: value || empty })

const place = (...names: (string | undefined)[]) => (names.some(Boolean) ? names.join(' ') : '')

const masked = (number = '') =>
  number.length === 11 ? `${number.slice(0, 3)}****${number.slice(-3)}` : number

/** The rows about the emergency contact. An empty relationship means the patient; a missing one is unknown. */
function contactRows(patient: PatientProfile) {
  const relation = patient.emergencyContactRelationship
  if (relation === '')
    return [
      row('联系人身份', '就诊人本人'),
      row('姓名', patient.name, ''),
      row('联系电话', patient.phoneNo, ''),
    ]
  return [
    row('联系人身份', relation && `就诊人${relation}`, '未知'),
    row('姓名', patient.emergencyContactPerson),
    row('联系电话', masked(patient.emergencyContactNumber)),
  ]
}

export function basicSections(patient: PatientProfile) {
  const { relationship, isKnowPatient, medicalPaymentType = '' } = patient
  return [
    {
      title: '患者信息',
      rows: [
        row(
          '就诊人身份',
          relationship === '本人' ? relationship : relationship && `就诊人${relationship}`,
          '未知',
        ),
        row('证件类型', patient.idCardTypeDesc),
        row('证件号', patient.idCard),
        row('手机号', patient.phoneNo),
        row('生日', patient.birthday?.slice(0, 10)),
        row('常住地', place(patient.provinceName, patient.cityName, patient.countyName)),
      ],
    },
    { title: '紧急联系人', rows: contactRows(patient) },
    { rows: [row('患者本人是否知晓病情', isKnowPatient == null ? '' : isKnowPatient ? '知晓' : '不知晓')] },
    {
      title: '人口学信息',
      rows: [
        row('婚姻状况', patient.maritalStatus),
        row('民族', patient.ethnic),
        row('职业', JOBS.get(patient.job ?? '')),
        row('文化程度', patient.education),
        row('家庭经济收入', patient.income),
        row('医疗付费方式', medicalPaymentType),
        ...(INSURED.includes(medicalPaymentType) ? [row('医保卡号', patient.medicalCard)] : []),
        row('籍贯', patient.nativePlace),
        row('出生地', place(patient.birthProvinceName, patient.birthCityName, patient.birthCountyName)),
      ],
    },
  ]
}
