import { computed } from 'vue'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import type { TeamType, TeamUser } from '@/common/team'
import type { Screen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import type { TeamMember } from './api'

export const PEOPLE_TIPS = {
  members: '开启团队管理权限的成员，可编辑团队基本信息，邀请其他医生加入。',
  assistant: '医助负责辅助各主管医生，进行全部患者管理，一个团队内最多只能有一个医助。',
  supervisors: '患者发来的消息会第一时间通知其主管医生，不同患者可以设置不同的主管医生。',
}

/** Whether the user may change the page's team. False until that is known. */
export function useMayManage() {
  const team = useTeam()
  return computed(() => team.may('UpdateTeamUser') === true)
}

/** Turns a row of the server's member list into a `TeamMember`: membership and doctor's data in one. */
export function flatMember({ physicianModel, user, ...membership }: TeamUser): TeamMember {
  const { role: _profession, receptionAmountYuan, ...doctor } = physicianModel ?? {}
  const receptionAmount = receptionAmountYuan && Math.round(receptionAmountYuan * 100)
  return { ...doctor, headPic: user?.headPic, receptionAmount, ...membership }
}

/** A member who is a doctor: not merely the assistant. */
export const isDoctorMember = ({ userId, role }: TeamUser) =>
  !!userId && !!role?.some((each) => each === 'Doctor' || each === 'Admin')

/** The team's members who are doctors; undefined if they could not be loaded. */
export async function loadDoctors(teamId: string) {
  const body = { page: 1, size: 100, query: { teamId } }
  const reply = await request('/team/user/list', body).catch(ignoreNetworkError)
  if (!reply?.success) return undefined
  return (reply.list ?? []).filter(isDoctorMember).map(flatMember)
}

/** Whether a member of an MDT clinic is saved and ready to receive patients. Such a member cannot be removed. */
export const isSettledInClinic = ({ id, esignStatus, receptionAmount }: TeamMember) =>
  !!id && esignStatus !== false && !!receptionAmount

/** The text that warns that an MDT clinic can't receive patients yet. `members` are all but the lead doctor. */
export const clinicWarning = (members: readonly unknown[]) =>
  members.length
    ? '团队成员接诊信息未设置完成，请尽快完善'
    : '团队至少2名成员，当前未达到接诊状态，请尽快完善相关设置'

/**
 * Asks before a member is removed from a team. The assistant cannot be removed: the doctor is offered to choose another
 * one.
 */
export async function askRemoval(
  { ask }: Screen,
  member: TeamMember,
  { isAssistant, teamType }: { isAssistant: boolean; teamType: TeamType | undefined },
) {
  if (isAssistant) {
    const content = '该成员为团队医助，不可直接删除，请先变更团队医助人选。'
    const changes = await ask({ content, cancelText: '我再想想', confirmText: '变更医助' })
    return changes ? 'changeAssistant' : 'keep'
  }
  // In a care group the question warns that patients may lose their only supervisor, since any member may be one.
  const content =
    member.id && teamType === 'PatientManager'
      ? '若删除该成员，由他单独主管的患者将暂无医生负责，请及时设置新的主管医生。'
      : '确定删除此成员？'
  return (await ask({ content })) ? 'remove' : 'keep'
}
