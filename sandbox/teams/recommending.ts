import type { MdtClinic, PhysicianIntro } from '@/features/teams/recommend/api'
import { clinicCard, clinicLedBy } from '../chat/recommendations'
import { consultationsIn } from '../seed/consultations'
import { membersOf, teamsIn, teamsOf, type StoredTeam } from '../seed/teams'
import { physicianOf, userOf } from '../seed/users'
import { requireRow, matches, paged, serve } from '../serve'
import type { World } from '../world'
import { serviceOf } from './mdtService'

function introOf(world: World, userId: string): PhysicianIntro {
  const { specialty, physicianIntroVOFor1v1 } = clinicCard(world, userId).inquiry1v1CardInfo ?? {}
  return { ...userOf(world, userId).physician, userId, specialty, physicianIntroVOFor1v1 }
}

function clinicOf(world: World, team: StoredTeam): MdtClinic {
  const service = serviceOf(world, team)
  return {
    id: team.id,
    teamName: team.teamName,
    specialty: team.specialty,
    intro: team.intro,
    serviceProduct: {
      ...service,
      servicePriceYuan: (service.servicePrice ?? 0) / 100,
      receptionTypeDesc: '线上视频会诊',
    },
    teamUserList: membersOf(world, team.id).map(({ userId }) => ({ physician: physicianOf(world, userId) })),
  }
}

export const recommending = serve({
  '/team/mdtList': (body, { world, user }) => {
    const clinics = teamsOf(world, user.id)
      .filter(({ teamType }) => teamType === 'Consultation')
      .map((team) => clinicOf(world, team))
    const hits = clinics.filter(({ teamName, specialty, teamUserList = [] }) =>
      matches(body.keyWord, teamName, specialty, ...teamUserList.map(({ physician }) => physician?.name)),
    )
    return { ...paged(body, hits), totalCount: clinics.length }
  },

  '/team/mdt/detailByTeamId': ({ teamId }, { world }) => ({
    data: clinicOf(world, requireRow(teamsIn(world), teamId)),
  }),

  '/team/mdt/detailByTradeId': ({ tradeId }, { world }) => {
    const { teamId } = requireRow(consultationsIn(world), tradeId)
    return { data: clinicOf(world, requireRow(teamsIn(world), teamId)) }
  },

  // A doctor who is filed takes personal inquiries, unless the clinic is switched off.
  '/physician/get1v1InquiryListByTeamId': (body, { world }) => {
    const doctors = membersOf(world, body.teamId).flatMap(({ id, userId, teamId }) =>
      userId && physicianOf(world, userId)?.isRecorded && clinicLedBy(world, userId)?.receiptInquiry !== false
        ? { ...introOf(world, userId), id, userId, teamName: requireRow(teamsIn(world), teamId).teamName }
        : [],
    )
    return paged(body, doctors)
  },

  '/physician/getPhysicianIntroByUserId': ({ userId }, { world }) => ({ data: introOf(world, userId) }),
})
