import type { World } from '../../world'
import { PATIENT } from '../patients'
import { reportSheet } from '../pictures'
import { seededRandom } from '../random'
import { roomId, type Room } from '../rooms'
import { leadOf, TEAM } from '../teams'
import { says, sends, systemSends, WELCOME, type Line, type Scene } from './lines'
import { lungConversation } from './lung'

const EXCHANGES = [
  [
    '医生，今天早上的药忘记吃了，要补吗？',
    '离下次服药超过12小时就补上，否则跳过，不要加量。',
    '明白了，谢谢医生。',
  ],
  [
    '这几天胃口不太好，吃一点就饱。',
    '少量多餐，多吃鸡蛋、鱼肉这类高蛋白食物，每周称一次体重。',
    '好的，我试试。',
  ],
  ['下次复查是什么时候？需要空腹吗？', '下周四上午，要抽血，请空腹来。', '收到，准时到。'],
  ['晚上总睡不好，可以吃助眠的药吗？', '先固定作息、少睡午觉，一周后还不好再来门诊开药。', '好的。'],
  ['昨晚体温37.6度，今天退了。', '继续监测，超过38度请马上查血常规并告诉我。', '好，有情况再联系您。'],
  ['最近可以出去散步吗？', '可以，每天半小时左右，以不觉得累为度。', '谢谢，这就放心了。'],
] as const

const exchange = (doctor: string, [question, answer, thanks]: (typeof EXCHANGES)[number]): Line[] => [
  says('patient', question),
  says(doctor, answer),
  says('patient', thanks),
]

/** Messages after each of twenty treatment cycles, so that the chat is long enough to page through. */
const cycles = (doctor: string) =>
  Array.from({ length: 20 }, (_, index): Scene => [
    (20 - index) * 14,
    [
      says(doctor, `第${index + 1}次随访：这两周感觉怎么样？`),
      ...exchange(doctor, EXCHANGES[index % EXCHANGES.length] ?? EXCHANGES[0]),
    ],
  ])

const SCRIPTS: Record<string, (world: World) => Scene[]> = {
  [roomId(TEAM.main, PATIENT.lung)]: lungConversation,
  [roomId(TEAM.main, PATIENT.bowel)]: (world) => [
    ...cycles('doctor'),
    [
      0,
      [
        sends('patient', 'Picture', reportSheet(world, '腹部增强CT', ['肝内多发转移灶，较前增大、增多。'])),
        says('doctor', '肝上的病灶比上次大了，需要换二线方案。下周二请来门诊，我们当面商量。'),
        says('patient', '好的林医生。换方案需要住院吗？我从外地过来，想先订好车票。'),
      ],
    ],
  ],
  [roomId(TEAM.paid, PATIENT.breast)]: () => [
    [200, [says('doctor', WELCOME), systemSends('FollowUpServicePackage', '患者已开通随访服务包')]],
    [
      0,
      [
        says('patient', '林医生，下次打曲妥珠单抗之前还要做心脏彩超吗？'),
        says('doctor', '要的，每三个月一次，这次正好到时间了。'),
        says('member', '彩超已经帮您约在周三上午九点。'),
      ],
    ],
  ],
  [roomId(TEAM.paid, PATIENT.transferred)]: () => [
    [
      0,
      [
        sends('doctor', 'TeamPatientTransfer', '叶紫苏已由肿瘤全程管理组转入乳腺肿瘤随访组'),
        sends('doctor', 'ImRecord', '肿瘤全程管理组的历史聊天记录', { fromTeamId: TEAM.main }),
        systemSends('PatientChatLimitFeeNotify', '患者可免费发送5条消息'),
      ],
    ],
  ],
  [roomId(TEAM.main, 'patient-4')]: () => [
    [3, exchange('member', EXCHANGES[2])],
    [
      0,
      ['苏医生在吗？', '今天咳嗽比前几天厉害，痰是黄的。', '要不要提前去医院？'].map((text) =>
        says('patient', text),
      ),
    ],
  ],
  [roomId(TEAM.caseStudy)]: () => [
    [
      0,
      [
        says('member', '有一例肺腺癌，靶向治疗14个月后单个病灶进展，想听听各位的意见。'),
        says('colleague-4', '建议先再次活检，排除小细胞转化。'),
        says('colleague-1', '如果只是寡进展，可以考虑局部处理，原方案继续。'),
        says('doctor', '同意，先活检，结果出来我们再讨论。'),
      ],
    ],
  ],
}

/** What has been said in a room when the world begins. */
export function conversationOf(world: World, room: Room): Scene[] {
  const script = SCRIPTS[room.id]
  if (script) return script(world)
  const doctor = room.teamUserId ?? leadOf(world, room.teamId)?.userId
  if (!doctor || !room.patientId) return []
  return [[0, [says(doctor, WELCOME), ...exchange(doctor, seededRandom(room.id).pick([...EXCHANGES]))]]]
}
