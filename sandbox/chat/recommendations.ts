import type { CardDoctor, MsgExtData } from '@/features/chat/cardRecords'
import { followupSettingsIn } from '../seed/followupSettings'
import { drawing } from '../seed/pictures'
import { leadOf, membersOf, teamsIn } from '../seed/teams'
import { userOf } from '../seed/users'
import { requireRow, refuse } from '../serve'
import type { World } from '../world'

function cardDoctor(world: World, userId?: string): CardDoctor {
  const { name, positionName, careSiteName, departmentName, headImg } = userOf(world, userId).physician ?? {}
  return { name, positionName, careSiteName, departmentName, headImg }
}

/** The chat card that recommends an MDT clinic. */
export function mdtCard(world: World, teamId?: string): MsgExtData {
  const { teamName, specialty } = requireRow(teamsIn(world), teamId)
  const members = membersOf(world, teamId).filter(({ userId }) => userId)
  const physicians = members.map(({ userId, role }) => ({
    ...cardDoctor(world, userId),
    isAdminUser: role.includes('Admin'),
  }))
  const receptionAmountYuan = members.reduce((sum, member) => sum + (member.receptionAmountYuan ?? 0), 0)
  return { teamId, mdtCardInfo: { teamId, teamName, specialty, physicians, receptionAmountYuan } }
}

const BUBBLE = `<circle cx="24" cy="24" r="24" fill="#ffe9c7"/><path d="M13 15h22v15H23l-6 5v-5h-4z" fill="#e59a2b"/>`

/** The chat card that recommends the follow-up package of the team's lead doctor. */
export function servicePackCard(world: World, teamId: string, senderId: string): MsgExtData {
  const leadId = leadOf(world, teamId)?.userId ?? senderId
  const { amount, replyTime, isEnable } = followupSettingsIn(world)[leadId] ?? {}
  if (!isEnable) refuse(-400, '该医生未开启随访服务包，无法推荐')
  const icon = drawing(world, 48, 48, BUBBLE)
  const list = [
    { icon, title: '不限次图文咨询', desc1: '医生团队', showMiddle: true, desc2: '小时内回复' },
    { icon, title: '专属随访计划', desc1: '按疗程提醒复查与用药' },
  ]
  return {
    followUpServicePackCardInfo: {
      ...cardDoctor(world, leadId),
      physicianIntroVOForPack: {
        amountYuan: amount,
        replyTime,
        followupPatientRightsDesc: JSON.stringify({ title: '专属权益', list }),
      },
    },
  }
}

export const clinicLedBy = (world: World, userId?: string) =>
  teamsIn(world).find(({ id, teamType }) => teamType === 'Personal' && leadOf(world, id)?.userId === userId)

export function clinicCard(world: World, userId?: string): MsgExtData {
  const clinic = clinicLedBy(world, userId)
  return {
    userIdFor1v1: userId,
    inquiry1v1CardInfo: {
      ...cardDoctor(world, userId),
      userId,
      // The app stores a personal clinic's field of expertise in `intro`.
      specialty: clinic?.intro || userOf(world, userId).physician?.specialty,
      physicianIntroVOFor1v1: {
        amountYuan: clinic?.receiptInquiryAmountYuan ?? 80,
        receptionPeriodType: clinic?.receptionPeriodType ?? 2,
        receptionPeriodDate: clinic?.receptionPeriodDate,
        receptionPeriodTime:
          clinic?.receptionPeriodTime ?? JSON.stringify({ startTime: '09:00', endTime: '18:00' }),
      },
    },
  }
}
