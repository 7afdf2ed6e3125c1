import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { linkTo } from '@/urls/links'
import type { FullTeam } from '../api'

/**
 * Opens the pages that choose the assistant and the supervisors for a wizard. They work on the draft, answer in an
 * event and save nothing.
 */
export function useWizardPages() {
  const screen = useScreen()
  const rights = useTeam()
  const open = useSubmit(
    async (address: string) => (await rights.require('UpdateTeamUser')) && screen.openPicker(address),
  )

  return {
    openAssistant: ({ teamId, adminUser }: FullTeam) =>
      open(
        linkTo('pages/team/assistant', {
          teamAdminUserId: adminUser?.id ?? '',
          teamAdminUserName: adminUser?.name ?? '',
          // An MDT clinic is passed on as a care group, so that a platform assistant is offered there too.
          teamType: 'PatientManager',
          source: 'createTeam',
          teamId,
        }),
      ),
    openSupervisors: ({ teamId }: FullTeam) =>
      open(linkTo('pages/team/doctor', { teamId, source: 'createTeam' })),
  }
}
