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

/** A member's role and permissions in a team. */
export type Membership = Pick<TeamUser, 'role' | 'permissions'>

/** The toast for a member who lacks a permission. */
export const NO_PERMISSION = '您还没有操作权限，请联系领衔医生'

const roles = shallowReactive(new Map<string, Membership>())

/** The user's role and permissions in a team: empty without a membership, undefined until they have been loaded. */
export const roleIn = (teamId: string) => roles.get(teamId)
export const noteRole = (teamId: string, member: Membership = {}) => roles.set(teamId, member)
export const forgetRoles = () => roles.clear()

/** Whether a member has a permission in the team. The lead doctor has them all. */
export function checkTeamUserPermissonByCode(code: Permission, member: Membership | undefined) {
  if (!member?.role?.length) return false
  return member.role.includes('Admin') || !!member.permissions?.includes(code)
}

/**
 * Whether the patient cards in the data manager's workspace offer to upload records. Leading the team is not enough for
 * that.
 */
export const mayUpload = ({ teamPermissionEnumList }: UserPlatform = {}) =>
  !!teamPermissionEnumList?.includes('AddPatient')

/**
 * Whether the user may do everything else in the data manager's workspace, such as adding patients:
 * `hasAddAuth(useStore().userPlatform)`.
 */
export const hasAddAuth = ({ teamPermissionEnumList, teamRole }: UserPlatform = {}) =>
  mayUpload({ teamPermissionEnumList }) || !!teamRole?.includes('Admin')
