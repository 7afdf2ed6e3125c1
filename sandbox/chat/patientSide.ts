import { htmlPage } from '../engine/html'
import { recording } from '../seed/documents'
import { messagesOf } from '../seed/messages'
import { PATIENT } from '../seed/patients'
import { reportSheet } from '../seed/pictures'
import { roomOf } from '../seed/rooms'
import { TEAM } from '../seed/teams'
import { control, refuse, serve } from '../serve'
import type { World } from '../world'
import type { NewMessage } from './compose'
import { withdraw } from './messages'
import { postMessage } from './post'

const ROOM: { team: string; patient: string } = { team: TEAM.main, patient: PATIENT.lung }

const post = (world: World, { team, patient }: typeof ROOM, draft: NewMessage) =>
  postMessage(world, { teamId: team, patientId: patient }, draft).id

const messagesAt = (world: World, { team, patient }: typeof ROOM) =>
  messagesOf(world, roomOf(world, team, patient).id)

/** Controls that do what a patient does in a chat. Each answers with the id of the patient's message. */
export const patientSide = serve(
  {},
  {
    title: '聊天（扮演患者）',
    controls: {
      patientWrites: control('患者发来文字', { ...ROOM, text: '医生您好，今天感觉好多了。' }, (args, world) =>
        post(world, args, { from: 'patient', msgType: 'Text', content: args.text }),
      ),
      patientSendsPicture: control(
        '患者发来图片',
        { ...ROOM, title: '肝功能', qrCode: '' },
        (args, world) => {
          const content = reportSheet(
            world,
            args.title,
            ['各项指标均在参考范围内。'],
            args.qrCode ? [args.qrCode] : [],
          )
          return post(world, args, { from: 'patient', msgType: 'Picture', content })
        },
      ),
      patientSendsVoice: control('患者发来语音', { ...ROOM, seconds: 3 }, (args, world) =>
        post(world, args, {
          from: 'patient',
          msgType: 'Voice',
          content: recording(world, args.seconds),
          msgExtData: { voiceTime: args.seconds },
        }),
      ),
      patientReads: control('患者读了所有消息', ROOM, (args, world) => {
        for (const message of messagesAt(world, args).filter((each) => each.patientReadStatus === 'Unread')) {
          message.patientReadStatus = 'Read'
          post(world, args, {
            from: 'patient',
            msgType: 'PatientRead',
            messageScene: 'Signal',
            content: message.id,
          })
        }
      }),
      patientWithdraws: control('患者撤回最后一条消息', ROOM, (args, world) => {
        const last = messagesAt(world, args).findLast(
          (each) => each.senderRole === 'User' && each.msgType !== 'Withdraw',
        )
        withdraw(world, last ?? refuse(-404, '患者还没有发过消息'), 'patient')
      }),
      suggestAnswer: control(
        'Orvena 给出建议回复',
        { ...ROOM, question: '拉肚子怎么办？', answer: '请清淡饮食、多补水；每天超过四次请及时就诊。' },
        (args, world) =>
          post(world, args, {
            from: 'system',
            msgType: 'AutoReply',
            content: args.answer,
            msgExtData: {
              contentType: 'Text',
              cosine: '92%',
              patientMsg: args.question,
              title: args.question,
            },
          }),
      ),
    },
    pages: {
      '/sandbox/video-call': () =>
        htmlPage('视频通话', '<h1>视频通话</h1><p>这里代替外部的视频通话服务。</p>'),
      '/sandbox/reading': () =>
        htmlPage(
          '靶向药皮疹',
          '<h1>靶向药皮疹怎么办</h1><p>多数皮疹可以通过保湿和防晒缓解，请不要自行停药。</p>',
        ),
    },
  },
)
