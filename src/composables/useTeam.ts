import { computed, reactive, watch } from 'vue'
import { checkTeamUserPermissonByCode, NO_PERMISSION, roleIn, type Permission } from '@/common/permissions'
import { teamPageOf, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { getTeamId } from '@/store/chosenTeam'
import { loadDefaultTeam, loadRole } from '@/store/team'
import { useScreen } from './useScreen'
import { useSubmit } from './useSubmit'

export type PageTeam = ReturnType<typeof useTeam>

/**
 * The team in which this page reads and writes, and what the user may do there. It is the team of the page's
 * record (`useTeam(() => plan.data && plan.data.teamId)`) or of its address, else that of the page which opened
 * it, else the one chosen in the filters as it opened. Only a tab follows the filters.
 */
export function useTeam(ofRecord?: () => string | undefined | false) {
  const page = usePage()
  const screen = useScreen()
  if (ofRecord) {
    page.team = page.query.teamId ?? ''
    watch(ofRecord, (team) => team && (page.team = team), { immediate: true, flush: 'sync' })
  } else if (!teamPageOf(page) && !page.settings.tab) page.team = getTeamId()

  /** The id of this page's team: empty for "all teams", and until the page's record has loaded. */
  const id = computed(() => teamPageOf(page)?.team ?? getTeamId())

  /**
   * Whether the user has a permission in this team. Undefined until the role is known, which is loaded when the page
   * shows.
   */
  function may(code: Permission) {
    const role = roleIn(id.value)
    if (role) return checkTeamUserPermissonByCode(code, role)
    if (page.visible && id.value) void loadRole(id.value)
    return undefined
  }

  /**
   * Checks a permission before an action, and says why it refuses: `if (!(await team.require('updateTeam'))) return`.
   * If another page is on top when the answer comes, the action waits; if this page has closed, the action is dropped.
   */
  async function require(code: Permission) {
    if (may(code)) return true
    // Loads the role again, since the lead doctor may have given the right a moment ago.
    const isFresh = await loadRole(id.value)
    return !!(await screen.onTop(() => {
      if (isFresh && may(code)) return true
      msg(isFresh ? NO_PERMISSION : '未能确认您的操作权限，请重试')
      return false
    }))
  }

  /** Opens a page if the doctor has the permission, and has opened no other page before that was known. */
  const open = useSubmit(
    async (code: Permission, address: string) => (await require(code)) && screen.open(address),
  )

  /**
   * For a page that needs one team: if "all teams" is chosen, the page takes the doctor's default team. Resolves with
   * its id; empty for a doctor without a team, undefined if the teams can't be read.
   */
  async function one() {
    if (id.value) return id.value
    const found = await loadDefaultTeam()
    if (found) page.team = found
    return found
  }

  return reactive({ id, may, require, open, one })
}
