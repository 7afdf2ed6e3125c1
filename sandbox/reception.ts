import type { UserInfo, UserReception } from '@/common/user'
import type { Hours } from '@/features/reception/api'
import type { TeamModel } from '@/features/teams/api'
import { pdfDocument } from './seed/documents'
import { followupSettingsIn } from './seed/followupSettings'
import { reportSheet } from './seed/pictures'
import { memberOf, TEAM, teamsOf, type StoredTeam } from './seed/teams'
import { userOf } from './seed/users'
import { control, requireRow, refuse, serve, type Context } from './serve'
import { table, type World } from './world'

const GENERATING_MS = 15_000

/** When the PDF of a newly signed reception agreement is ready, by user id. */
const fileDueIn = table(() => new Map<string, number>())
const agreementFileIn = table((world) =>
  pdfDocument(world, '互联网医院在线接诊服务协议', [
    '医生应在执业范围内提供在线诊疗服务。',
    '本文是沙箱中的示例文本。',
  ]),
)
const priceTableIn = table((world) =>
  reportSheet(world, '诊疗价格公示（示例）', [
    ['项目', '单位', '价格'],
    ['图文问诊', '次', '10～1000元'],
    ['多学科问诊', '人次', '10～2000元'],
    ['随访服务包', '月', '20～3000元'],
  ]),
)

const REPLY_TIME_EXAMPLE = {
  患者会看到什么: '购买服务包时，患者会看到“医生预计在4小时内回复”。',
  怎样计时: '从患者提问时开始，只计算您的在线时间。',
  超时怎么办: '我们会按您选择的方式提醒您。',
}

const mdtSeatsOf = (world: World, userId: string) =>
  teamsOf(world, userId)
    .filter((team) => team.teamType === 'Consultation')
    .flatMap(({ id, teamName }) => {
      const seat = memberOf(world, id, userId)
      return seat ? { id: seat.id, teamName, seat } : []
    })

export function signAgreement(world: World, user: UserInfo) {
  user.userReception = { ...user.userReception, esignStatus: true }
  fileDueIn(world).set(user.id, Date.now() + GENERATING_MS)
}

/** The reception settings that follow from the signed agreement and from the user's MDT clinics. */
export function receptionStanding({ world, user }: Context): UserReception {
  const seats = mdtSeatsOf(world, user.id)
  const hasFile = user.userReception?.esignStatus && Date.now() >= (fileDueIn(world).get(user.id) ?? 0)
  return {
    weatherInMdtTeam: seats.length > 0,
    showPersonalReceptionArea: seats.some(({ seat }) => !seat.receptionAmountYuan),
    ...(hasFile && { fileUrl: agreementFileIn(world), fileName: '互联网医院在线接诊服务协议.pdf' }),
  }
}

export function withMdtStanding(context: Context, user: UserInfo): UserInfo {
  const { weatherInMdtTeam, showPersonalReceptionArea } = receptionStanding(context)
  if (!weatherInMdtTeam) return user
  return { ...user, physician: { mdtServiced: !showPersonalReceptionArea, ...user.physician } }
}

/** The reception hours in the form in which they are stored: as JSON texts. The app sends a list and a record. */
const storedHours = (hours: Partial<Hours>) => ({
  receptionPeriodType: hours.receptionPeriodType ?? undefined,
  receptionPeriodDate: JSON.stringify(hours.receptionPeriodDate ?? []),
  receptionPeriodTime: JSON.stringify(hours.receptionPeriodTime ?? {}),
})

/**
 * Saves hours, price and introduction of a personal clinic. Ignores the team settings, which send a price but no hours.
 */
export function saveClinicReception(team: StoredTeam, model: TeamModel & Partial<Hours>) {
  if (!model.receiptInquiryAmountYuan || model.receptionPeriodType === undefined) return
  Object.assign(team, storedHours(model), {
    intro: model.intro,
    receiptInquiryAmountYuan: Number(model.receiptInquiryAmountYuan),
    isManualUpdateTeamInfo: true,
  })
}

export const reception = serve(
  {
    '/team/userSetting/getByUserId': (_, { world, user }) => ({
      data: mdtSeatsOf(world, user.id).map(({ id, teamName, seat }) => ({
        id,
        teamName,
        teamId: seat.teamId,
        roleDesc: seat.role.includes('Admin') ? '领衔' : '成员',
        receptionAmount: seat.receptionAmountYuan && seat.receptionAmountYuan * 100,
      })),
    }),

    '/team/userSetting/updateByUserId': ({ teamUserSetting }, { world, user }) => {
      for (const { id, receptionAmount = 0 } of teamUserSetting) {
        requireRow(mdtSeatsOf(world, user.id), id).seat.receptionAmountYuan = receptionAmount / 100
        user.userReception = { ...user.userReception, receptionAmountYuan: receptionAmount / 100 }
      }
      return {}
    },

    '/physicianReception/followupSetting/get': (_, { world, user }) => {
      const setting = followupSettingsIn(world)[user.id]
      const remindTypeDesc = setting?.remindType?.includes('Message') ? '短信通知' : undefined
      return { data: setting && { ...setting, remindTypeDesc, showReplyTimeTips: true } }
    },

    '/physicianReception/followupSetting': (body, { world, user }) => {
      const goesOnSale = body.isEnable && !followupSettingsIn(world)[user.id]?.isEnable
      if (goesOnSale && !user.physician?.isRecorded) refuse(-2, '您还未备案，暂不能开启随访服务包')
      const hours = storedHours(body)
      // This field becomes a text, since the real server gives it back as one.
      followupSettingsIn(world)[user.id] = {
        ...body,
        ...hours,
        receptionPeriodType: hours.receptionPeriodType?.toString(),
      }
      return {}
    },
  },
  {
    title: '接诊设置',
    metaData: (world) => ({
      inquiryAmountSetting: { serviceAmount: 10, limitAmount: 1000, followPlatformServiceFee: 10 },
      PriceAnnouncement: {
        doctor: { subTitle: '各项服务由医生在公示范围内定价', content: priceTableIn(world) },
      },
      FollowUpReplyTimeSetting: Object.entries(REPLY_TIME_EXAMPLE)
        .map(([heading, text]) => `<h3>${heading}</h3><p>${text}</p>`)
        .join(''),
    }),
    controls: {
      finishAgreementFile: control('立即生成已签署的协议文件', { user: 'doctor' }, ({ user }, world) => {
        fileDueIn(world).delete(userOf(world, user).id)
      }),
      clearMdtAmount: control(
        '清空医生在多学科门诊的接诊金额',
        { user: 'doctor', team: TEAM.mdtJoined as string },
        ({ user, team }, world) => {
          delete memberOf(world, team, userOf(world, user).id)?.receptionAmountYuan
        },
      ),
    },
  },
)
