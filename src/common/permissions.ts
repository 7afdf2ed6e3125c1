import { computed, shallowReactive, shallowRef } from 'vue'
import { storage } from './storage'
import type { TeamUser, TeamUserRole } from './team'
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

declare module '@/common/storage' {
  interface StorageKeys {
    teamUserRole: TeamUserRole
  }
}

export const NO_PERMISSION = '您还没有操作权限，请联系领衔医生'

const roles = shallowReactive(new Map<string, Membership>())

/** The user's membership of a team: empty in a team of others, undefined until the server has named it. */
export const roleIn = (teamId: string) => roles.get(teamId)
export const noteRole = (teamId: string, member: Membership = {}) => roles.set(teamId, member)
export const forgetRoles = () => roles.clear()

const keptRole = shallowRef(storage.get('teamUserRole'))

/** The user's role in the team last loaded, whichever that was. Screens judge by `useTeam()` instead. */
export const teamUserRole = computed(() => keptRole.value)

/** Keeps the user's membership as the current role; one without a role counts as none. */
export function keepTeamRole(member?: Membership) {
  keptRole.value = member?.role?.length ? { role: member.role, permissions: member.permissions } : undefined
  storage.set('teamUserRole', keptRole.value)
}

/** Whether the user, or the given member, may do this in the team. */
export function checkTeamUserPermissonByCode(
  code: Permission,
  member: Membership | undefined = keptRole.value,
) {
  if (!member?.role?.length) return false
  return member.role.includes('Admin') || !!member.permissions?.includes(code)
}

/** The one right of the data manager's workspace: `hasAddAuth(useStore().userPlatform)`. */
export const hasAddAuth = ({ teamPermissionEnumList, teamRole }: UserPlatform = {}) =>
  !!(teamPermissionEnumList?.includes('AddPatient') || teamRole?.includes('Admin'))
