import type { FullTeamBody, TeamModel } from '@/features/teams/api'
import { saveClinicReception } from '../reception'
import { followupSettingsIn } from '../seed/followupSettings'
import { teamPatientsIn } from '../seed/patients'
import { PERMISSION_CATALOGUE } from '../seed/permissions'
import { leadOf, memberOf, membersIn, membersOf, newTeam, teamsIn, type StoredTeam } from '../seed/teams'
import { transfersIn } from '../seed/transfers'
import { userOf } from '../seed/users'
import { refuse, serve, type Context } from '../serve'
import { newId, type World } from '../world'
import { daysOf, judgeClinic, receptionsOverlap, withSlots } from './mdtService'
import {
  addMember,
  fullTeam,
  managedMember,
  managedTeam,
  memberRow,
  ownTeam,
  setAssistant,
  setMembers,
  setSupervisors,
} from './members'
import { teamView } from './teams'

/** Changes the fields of a team that were sent, and leaves the others. */
function write(team: StoredTeam, fields: Partial<StoredTeam>) {
  if (fields.teamName === '') refuse(-400, '团队名称不能为空')
  Object.assign(team, Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)))
}

function writeSettings(world: World, team: StoredTeam, body: FullTeamBody) {
  const { teamName, specialty, intro, welcomeConfigObj } = body
  const { chargeType, isLimitFree, limitFreeSettingObj } = body
  const receptionTimeSetting = body.serviceProduct?.receptionTimeSetting
  write(team, {
    teamName,
    specialty,
    intro,
    welcomeConfigObj,
    chargeType,
    isLimitFree,
    limitFreeSettingObj,
    serviceProduct: receptionTimeSetting && { ...team.serviceProduct, receptionTimeSetting },
  })
  if (chargeType !== 'Charge') return
  const lead = userOf(world, leadOf(world, team.id)?.userId)
  followupSettingsIn(world)[lead.id] = {
    isEnable: lead.physician?.isRecorded,
    ...followupSettingsIn(world)[lead.id],
    amount: Number(body.followupServicePrice),
    replyTime: Number(body.replyTime),
    remindType: JSON.stringify(body.remindTypeObj ?? []),
  }
}

/** Whether a check-in or a transfer waits for this team's answer, also one that the caller may not see. */
const isAwaited = (world: World, teamId: string) =>
  teamPatientsIn(world).some((row) => row.teamId === teamId && row.status === 'Init') ||
  transfersIn(world).some(
    ({ transferType, toTeamId, entries }) =>
      transferType === 'TEAM' && toTeamId === teamId && entries.some(({ status }) => status === 'Submit'),
  )

/** A new team, led by the caller. */
export function createTeam({ world, user }: Context, model: TeamModel) {
  const { teamName = '', teamType, specialty, receiptInquiry } = model
  if (!teamName.trim()) refuse(-400, '团队名称不能为空')
  const team = { ...newTeam(newId(world, 'team'), teamName, teamType), specialty, receiptInquiry }
  teamsIn(world).push(team)
  if (teamType === 'Personal') user.userReception = { ...user.userReception, inquiryTeamId: team.id }
  saveClinicReception(team, model)
  addMember(world, team.id, {
    userId: user.id,
    role: ['Admin', 'Doctor'],
    permissions: [],
    isSupervisor: true,
  })
  return team
}

export const teamEditing = serve(
  {
    '/team/add': ({ model }, context) => ({
      data: teamView(context.world, createTeam(context, model), context.user.id),
    }),

    '/team/update': ({ model }, context) => {
      const { world, user } = context
      const team = (model.isDefault ? ownTeam : managedTeam)(context, model.id)
      if (model.isDefault) {
        for (const member of membersIn(world))
          if (member.userId === user.id) member.isDefault = member.teamId === team.id
      } else {
        const { teamName, specialty, intro, receiptInquiry } = model
        const price = model.receiptInquiryAmountYuan
        write(team, {
          teamName,
          specialty,
          intro,
          receiptInquiry,
          receiptInquiryAmountYuan: price === undefined ? undefined : Number(price),
          serviceProduct: model.serviceProduct && withSlots(team, model.serviceProduct),
        })
        saveClinicReception(team, model)
      }
      return { data: teamView(world, team, user.id) }
    },

    '/team/delete': ({ id }, context) => {
      const team = managedTeam(context, id)
      if (!teamView(context.world, team, context.user.id).canDelete) refuse(-400, '当前团队存在管理中患者')
      if (isAwaited(context.world, team.id)) refuse(-400, '有患者正在等待加入该团队')
      team.deleted = true
      return {}
    },

    '/team/checkIsRecord': ({ model }, { user }) =>
      model.receiptInquiry && !user.physician?.isRecorded ? refuse(-2, '您还未备案，暂不能开启线上问诊') : {},

    '/team/getTeamFull': ({ teamId }, context) => ({ data: fullTeam(context, ownTeam(context, teamId)) }),

    '/team/updateTeamFull': (body, context) => {
      const { world, user } = context
      const team = managedTeam(context, body.teamId)
      const { assistantDoctorUserId: userId, ...assistant } = body.assistantDoctor
      if (assistant.assistantDoctorType === 'Team' && !body.teamUserList.some((one) => one.userId === userId))
        refuse(-400, '医助必须是团队成员')

      writeSettings(world, team, body)
      setMembers(world, team.id, body.teamUserList)
      setSupervisors(world, team, body)
      if (assistant.assistantDoctorType) setAssistant(world, team.id, { ...assistant, userId })
      const mine = memberOf(world, team.id, user.id)
      if (mine && body.receptionAmount !== undefined) mine.receptionAmountYuan = body.receptionAmount / 100
      return {}
    },

    '/team/preCheckMdtService': ({ teamId, userIds, selfReceptionAmount = 0 }, context) => {
      const { world, user } = context
      const seats = userIds.map((userId) =>
        userId === user.id
          ? { userId, receptionAmountYuan: selfReceptionAmount / 100 }
          : (memberOf(world, teamId, userId) ?? { userId }),
      )
      return { data: judgeClinic(world, ownTeam(context, teamId), seats) }
    },

    '/team/checkReceptionTimeEffective': (body) => {
      const { operationType, operationReceptionTimeSetting: rule, savedReceptionTimeSetting } = body
      if (operationType === 'Delete') return {}
      if (!daysOf(rule).length) refuse(-400, '所选周期内没有可接诊的日期')
      const clash = savedReceptionTimeSetting.find((saved) => receptionsOverlap(saved, rule))
      return clash ? refuse(-400, `与${clash.code}冲突，请重新选择`) : {}
    },

    '/team/user/add': ({ model }, context) => {
      const { id } = managedTeam(context, model.teamId)
      if (model.assistantDoctorType) setAssistant(context.world, id, model)
      for (const { userId } of model.teamUserModelList ?? []) addMember(context.world, id, { userId })
      return {}
    },

    '/team/user/update': ({ model }, context) => {
      setAssistant(context.world, managedMember(context, model.id).teamId, model)
      return {}
    },

    '/team/user/permissions/update': ({ id, permissions }, context) => {
      managedMember(context, id).permissions = permissions
      return {}
    },

    '/team/supervisorSetting/get': ({ teamId }, context) => {
      const team = ownTeam(context, teamId)
      const doctors = membersOf(context.world, team.id).filter((member) => member.userId)
      return {
        data: {
          isAllMemberSupervisor: team.isAllMemberSupervisor,
          patientTotalCount: teamView(context.world, team, context.user.id).teamPatientCount,
          supervisorUserList: doctors.map((member) => memberRow(context, member)),
        },
      }
    },

    '/team/supervisorSetting/update': (body, context) => {
      setSupervisors(context.world, managedTeam(context, body.teamId), body)
      return {}
    },
  },
  {
    metaData: () => ({
      PlatformCommonData: { teamUserPermission: PERMISSION_CATALOGUE },
      inquiryAmountSetting: { followServiceAmount: 20, followLimitAmount: 3000, mdtLimitAmount: 2000 },
    }),
  },
)
