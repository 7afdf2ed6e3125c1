import { isNurse } from '@/common/user'
import type { Screen } from '@/composables/useScreen'
import type { PageTeam } from '@/composables/useTeam'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'
import { noTeamText } from './teamChoice'

/** Call this before anything is created for a team. A doctor without a team is told so, and can create one. */
export async function requireTeam(team: PageTeam, screen: Screen) {
  const id = await team.one()
  if (id !== '') return !!id
  const { userInfo } = useStore()
  const content = noTeamText(userInfo)
  if (isNurse(userInfo)) await screen.ask({ content, showCancel: false, confirmText: '知道了' })
  else if (await screen.ask({ content, confirmText: '立即创建' })) void screen.open(linkTo('pages/team/add'))
  return false
}
