import type { MsgExtData } from '@/features/chat/cardRecords'
import type { FormType } from '@/features/forms/api'
import { clinicCard, mdtCard, servicePackCard } from '../../chat/recommendations'
import { requireRow } from '../../serve'
import type { World } from '../../world'
import { dateText, daysAgo, timeText } from '../dates'
import { pdfDocument, recording } from '../documents'
import { formRecordsIn } from '../forms'
import { INQUIRY } from '../inquiries'
import { PATIENT } from '../patients'
import { cover, reportSheet } from '../pictures'
import { prescriptionsIn } from '../prescriptions'
import { allergiesOf, pastDiseasesOf, recordsIn } from '../records'
import { RECORD } from '../records/courses'
import { TEAM } from '../teams'
import { prescriptionCard } from './inquiry'
import { says, sends, systemSends, WELCOME, type Line, type Scene } from './lines'

const bloodCount = (white: number, neutrophils: number, haemoglobin: number, platelets: number) => [
  ['项目', '结果', '参考范围'],
  ['白细胞', white, '3.5-9.5'],
  ['中性粒细胞', neutrophils, '1.8-6.3'],
  ['血红蛋白', haemoglobin, '115-150'],
  ['血小板', platelets, '125-350'],
]
const CT = ['右肺上叶病灶最大径约1.6cm，与前相仿。', '未见新发病灶。']

const filled = (world: World, type: FormType) => ({
  formRecordId: formRecordsIn(world).find(
    ({ patientId, formType }) => patientId === PATIENT.lung && formType === type,
  )?.id,
})

const joining = (world: World): Line[] => [
  sends('doctor', 'InviteBind'),
  systemSends('System', '林半夏已加入肿瘤全程管理组'),
  sends('doctor', 'TeamPatientTransfer', '林半夏已由放疗随访组转入肿瘤全程管理组'),
  sends('doctor', 'ImRecord', '放疗随访组的历史聊天记录', { fromTeamId: TEAM.outside }),
  says('doctor', WELCOME),
  sends('doctor', 'PatientInfoEdit', '请完善患者信息'),
  sends('patient', 'PatientInfoSubmit', '已提交患者信息'),
  sends('doctor', 'UploadMedicalRecord', '请上传病历资料'),
  sends('patient', 'MedicalRecord', '', {
    medicalRecord: {
      diagnosisTime: timeText(daysAgo(391)),
      attachment: ['入院记录', '病理报告', '基因检测报告', '胸部CT', '出院小结', '门诊病历'].map((title) => ({
        picture: reportSheet(world, title, ['姓名：林半夏　性别：女', '诊断：右肺腺癌 IV期，EGFR 突变']),
      })),
    },
  }),
  sends('doctor', 'PatientEducation', '靶向药服用须知与常见不良反应', { targetId: 'article-targeted' }),
]

const allowance = (world: World): Line[] => [
  systemSends('PatientChatLimitFeeNotify', '患者可免费发送5条消息'),
  systemSends('PatientChatLimitFeeUsage', '患者的免费消息已用完'),
  systemSends('AddedChatCount', '林知远医生赠予患者1条消息'),
  sends('doctor', 'RecommendFollowUpServicePack', '', servicePackCard(world, TEAM.main, 'doctor')),
  systemSends('FollowUpServicePackage', '患者已开通随访服务包'),
]

function inquiry(world: World): Line[] {
  const card = (id: string) => prescriptionCard(requireRow(prescriptionsIn(world), id))
  const refused = card('prescription-refill-refused')
  const dispensed = card('prescription-refill')
  const trade = {
    id: INQUIRY.refill,
    patientInfo: { name: '林半夏', sex: 'Woman', age: 58 },
    chiefComplaint: '服用奥希替尼八个月，药快吃完了，想续方，近来没有明显不适。',
    pastHistory: pastDiseasesOf(PATIENT.lung),
    allergicHistory: allergiesOf(PATIENT.lung),
    pastMedicalHistory: '无肿瘤家族史',
    diagnose: '右肺腺癌 IV期',
    diseaseAttachment: [reportSheet(world, '血常规', bloodCount(5.0, 2.9, 123, 180))],
  } satisfies MsgExtData['trade']
  return [
    systemSends('InquiryMpCancel', '本次问诊已取消'),
    systemSends('InquiryCancel', '问诊超时未接诊，费用已退回'),
    sends('patient', 'Inquiry', '', { trade }),
    systemSends('InquiryStart', '问诊开始'),
    says('doctor', '复查结果稳定，原方案继续。我们视频看一下皮肤情况。'),
    sends('doctor', 'VideoCommunicate', '', {
      meetingId: '862 417 305',
      endTimestamp: daysAgo(151, '18:00'),
      joinUrl: `${world.origin}/sandbox/video-call`,
    }),
    sends('doctor', 'PrescriptionAdd', '', { ...refused.msgExtData, rejectReason: undefined }),
    refused,
    { ...dispensed, msgType: 'PrescriptionSigned' },
    { ...dispensed, msgType: 'PrescriptionAuditPassSign' },
    dispensed,
    sends('doctor', 'MedicalAdvice', '', {
      medicalRecordPngOssUrl: reportSheet(world, '门诊病历', [
        '诊断：右肺腺癌 IV期',
        '处理：继续靶向治疗，三个月后复查。',
      ]),
    }),
    systemSends('InquiryEnd', '问诊结束'),
  ]
}

function checkUp(world: World): Line[] {
  const report = pdfDocument(world, '胸部增强CT报告', CT)
  const picture = reportSheet(world, '胸部CT', CT)
  const record = { careSiteName: '澜栖市肿瘤医院', diagnosisTime: timeText(daysAgo(35)) }
  return [
    sends('nurse', 'BackHospital', '林女士您好，请于本周四上午回院复查，抽血需空腹。'),
    sends('nurse', 'InHospital', '已为您预约日间病房，请带好身份证和医保卡。'),
    sends('doctor', 'MedicalRecordUploadRemind', '血常规', {
      medicalRecordUploadRemind: { generalTypeDesc: '检验', parseTemplateName: '血常规' },
    }),
    sends(
      'patient',
      'File',
      report,
      { name: '胸部增强CT报告单（第三季度复查）.pdf', size: 482_304, fileType: 'PDF' },
      {
        id: 'message-ct-file',
        handleTypesDesc: ['已录入'],
        patientMedicalRawIds: recordsIn(world).flatMap(
          ({ id, medicalRawId }) => (id === RECORD.lungScan && medicalRawId) || [],
        ),
      },
    ),
    sends('patient', 'ReportDateEdit', report, {
      msg: '报告日期确认为',
      confirmDate: dateText(daysAgo(35)),
      content: picture,
    }),
    sends('patient', 'MedicalRecord', '', {
      medicalRecord: {
        ...record,
        id: `upload-${RECORD.lungScan}`,
        diagnosisTypeDesc: '检查',
        parseTemplateName: '胸部CT',
      },
    }),
    sends('doctor', 'MedicalRecord', '', {
      medicalRecord: {
        ...record,
        diagnosisTypeDesc: '检验',
        parseTemplateName: '血常规',
        attachment: [{ picture: reportSheet(world, '血常规', bloodCount(4.1, 2.2, 122, 165)) }],
      },
    }),
    says('doctor', '病灶和上次差不多，很稳定。', { quotes: 'message-ct-file' }),
    sends('doctor', 'ActionCard', '本季度随访小结', {
      name: '随访小结',
      attrs: {
        ossUrl: { pngOssUrl: [cover(world, '随访小结')], pdfOssUrl: pdfDocument(world, '随访小结', CT) },
      },
    }),
  ]
}

const advice = (world: World): Line[] => [
  says('patient', '林医生，我妈妈这种情况以后还有手术的机会吗？', { patientRelationShip: '女儿' }),
  sends('system', 'AutoReply', '是否适合手术，需要胸外科和影像科一起评估，建议预约多学科门诊。', {
    contentType: 'Text',
    cosine: '87%',
    patientMsg: '林医生，我妈妈这种情况以后还有手术的机会吗？',
    title: '还有手术机会吗？',
  }),
  sends('doctor', 'RecommendMDTInquiry', '肺癌多学科门诊', mdtCard(world, TEAM.mdt)),
  sends('doctor', 'Recommend1v1Inquiry', '', clinicCard(world, 'doctor')),
  sends('doctor', 'CallRecord', '', { patientPhoneMask: '0001', durationStr: '06:42' }),
  sends('doctor', 'Notice', '门诊调整：下周起我的门诊改为周二、周四上午。', {
    pictureUrl: [cover(world, '门诊安排', 400, 400), cover(world, '来院路线', 400, 400)],
  }),
  systemSends('FollowUpServicePackageForPatientExpire', '患者的随访服务包即将到期'),
  sends('nurse', 'Questionnaire', '服药情况问卷', undefined, filled(world, 'Questionnaire')),
  sends('patient', 'Questionnaire', '服药情况问卷', undefined, filled(world, 'Questionnaire')),
  sends('doctor', 'CommonScale', '焦虑自评量表（GAD-7）', undefined, filled(world, 'CommonScale')),
]

const rash = (world: World): Line[] => [
  sends('doctor', 'Scale', '靶向治疗', undefined, { ...filled(world, 'Scale'), imTaskStatus: 'Undone' }),
  sends(
    'patient',
    'Scale',
    '靶向治疗',
    {
      indications: ['皮疹', '甲沟炎'],
      formInput: [{ type: 'Input', value: '脸上和前胸起了红疹，有点痒' }],
    },
    { ...filled(world, 'Scale'), id: 'message-feedback', imTaskStatus: 'Done' },
  ),
  says('doctor', '这是常见的药物反应，先不用停药。', {
    messageScene: 'Reply',
    msgExtData: {
      referMessage: { ...filled(world, 'Scale'), id: 'message-feedback', content: '皮疹 甲沟炎' },
    },
  }),
  sends('doctor', 'Remind', '皮疹护理：<br/>1. 温水清洁，早晚涂保湿霜<br/>2. 外出防晒，不要抓挠', {
    pictureUrl: [cover(world, '皮疹居家护理')],
  }),
  sends(
    'member',
    'Transfer',
    '@林知远 皮疹已到2级，是否加用口服药？',
    {
      textNode: '<span style="color:#386EF5;">@林知远 </span>皮疹已到2级，是否加用口服药？',
    },
    { receiveUserList: [{ userId: 'doctor', name: '林知远' }] },
  ),
  sends('doctor', 'Voice', recording(world, 6), { voiceTime: 6 }),
  sends('patient', 'Withdraw'),
  says('patient', `好的。女儿找到这篇文章，说得对吗？ ${world.origin}/sandbox/reading`),
]

const lately = (world: World): Line[] => [
  sends('patient', 'Picture', reportSheet(world, '血常规', bloodCount(3.2, 1.9, 119, 158)), undefined, {
    id: 'message-blood-count',
  }),
  says('patient', '林医生，这是前天的血常规。'),
  says('doctor', '白细胞略低，一周后再查一次，药继续按时吃。皮疹好些了吗？', {
    quotes: 'message-blood-count',
  }),
  sends('patient', 'Voice', recording(world, 4), { voiceTime: 4 }),
  says('patient', '皮疹退了不少，就是这两天有点拉肚子，一天三次，要紧吗？'),
]

/** A year with 林半夏, in which every kind of message occurs. */
export const lungConversation = (world: World): Scene[] => [
  [390, joining(world)],
  [300, allowance(world)],
  [150, inquiry(world)],
  [34, checkUp(world)],
  [30, advice(world)],
  [9, rash(world)],
  [0, lately(world)],
]
