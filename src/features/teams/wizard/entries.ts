import { requirePermission } from '@/common/permissions'
import { storage } from '@/common/storage'
import type { TeamType } from '@/common/team'
import { openPicker } from '@/runtime/navigation'
import { urls } from '@/urls/builders'
import { linkTo } from '@/urls/links'
import type { FullTeam, TeamMember } from '../api'

// The pages that a wizard opens above itself. They work on the draft and save nothing.

const open = (address: string) => requirePermission('UpdateTeamUser') && openPicker(address)

export function openDoctorPicker(team: FullTeam, teamType: TeamType) {
  storage.set('currentDoctorList', team.teamUserList ?? [])
  return open(urls.teamid(team.teamId, teamType, 'createTeam'))
}

export function openPermissions({ id = '', userId, permissions }: TeamMember) {
  storage.set('teamPermission', permissions ?? [])
  return open(linkTo('pages/team/team-user-permission', { teamUserId: id, source: 'create', userId }))
}

export const openAssistant = ({ teamId, assistantDoctor, adminUser }: FullTeam) =>
  open(
    linkTo('pages/team/assistant', {
      id: assistantDoctor?.id ?? '',
      teamAdminUserId: adminUser?.id ?? '',
      teamAdminUserName: adminUser?.name ?? '',
      // Also for an MDT clinic, so that a platform assistant is offered there too.
      teamType: 'PatientManager',
      source: 'createTeam',
      teamId,
    }),
  )

export const openSupervisors = ({ teamId }: FullTeam) =>
  open(linkTo('pages/team/doctor', { teamId, source: 'createTeam' }))
