import { shallowReactive } from 'vue'
import type { TeamUser } from './team'
import type { UserPlatform } from './user'

export type Permission =
  | 'UpdateTeamUser'
  | 'InvitePatient'
  | 'DealPatientQuestion'
  | 'CustomReply'
  | 'IntoTask'
  | 'UpdateManagementPlan'
  | 'MaintainManagementPlan'
  | 'shareManagementPlan'
  | 'updateTeam'
  | 'UpdateCategory'
  | 'UpdateEvaluation'
  | 'AddEvaluation'
  | 'AddLivingState'
  | 'DataMissingRemind'
  | 'PatientOverviewSettings'
  | 'EarlyWarningSetting'
  | 'UpdateTemplateReply'
  | 'PhysicTransfer'
  | 'AddPatient'

export type Membership = Pick<TeamUser, 'role' | 'permissions'>

export const NO_PERMISSION = '您还没有操作权限，请联系领衔医生'

const roles = shallowReactive(new Map<string, Membership>())

/** The user's membership of a team: empty in a team of others, undefined until the server has named it. */
export const roleIn = (teamId: string) => roles.get(teamId)
export const noteRole = (teamId: string, member: Membership = {}) => roles.set(teamId, member)
export const forgetRoles = () => roles.clear()

/** Whether the member may do this in the team. */
export function checkTeamUserPermissonByCode(code: Permission, member: Membership | undefined) {
  if (!member?.role?.length) return false
  return member.role.includes('Admin') || !!member.permissions?.includes(code)
}

/** Whether the cards of the data manager's list offer to upload records. Leading the team is not enough there. */
export const mayUpload = ({ teamPermissionEnumList }: UserPlatform = {}) =>
  !!teamPermissionEnumList?.includes('AddPatient')

/** Whether the user may do everything else in the data manager's workspace: `hasAddAuth(useStore().userPlatform)`. */
export const hasAddAuth = ({ teamPermissionEnumList, teamRole }: UserPlatform = {}) =>
  mayUpload({ teamPermissionEnumList }) || !!teamRole?.includes('Admin')
