import { computed, reactive, watch } from 'vue'
import { checkTeamUserPermissonByCode, NO_PERMISSION, roleIn, type Permission } from '@/common/permissions'
import { usePage, type Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { getTeamId } from '@/store/chosenTeam'
import { loadDefaultTeam, loadRole } from '@/store/team'
import { useScreen } from './useScreen'
import { useSubmit } from './useSubmit'

export type PageTeam = ReturnType<typeof useTeam>

/** The nearest page that names a team, from this one down through those that opened it. */
const namerOf = (page?: Page): Page | undefined =>
  !page || page.team !== undefined ? page : namerOf(page.opener)

/** Empty for "all teams", and until the record has come. */
export const teamIdOf = (page: Page) => namerOf(page)?.team ?? getTeamId()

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
  } else if (!namerOf(page) && !page.settings.tab) page.team = getTeamId()

  const id = computed(() => teamIdOf(page))

  /** Undefined until the role is known; it is asked for again each time the page shows. */
  function may(code: Permission) {
    const role = roleIn(id.value)
    if (role) return checkTeamUserPermissonByCode(code, role)
    if (page.visible && id.value) void loadRole(id.value)
    return undefined
  }

  /**
   * The gate before an action: `if (!(await team.require('updateTeam'))) return`. Says why it refuses. After a
   * slow answer the action waits for its page, and goes with it.
   */
  async function require(code: Permission) {
    if (may(code)) return true
    // The lead doctor may have given the right a moment ago.
    const isFresh = await loadRole(id.value)
    return !!(await screen.onTop(() => {
      if (isFresh && may(code)) return true
      msg(isFresh ? NO_PERMISSION : '未能确认您的操作权限，请重试')
      return false
    }))
  }

  /** Opens a page for a doctor who has the right to it, unless he has gone to another one before that was known. */
  const open = useSubmit(
    async (code: Permission, address: string) => (await require(code)) && screen.open(address),
  )

  /**
   * For a screen about the things of one team: while all are chosen, the page takes the doctor's default one.
   * Resolves with its id; empty for a doctor without a team, undefined if it could not be asked.
   */
  async function one() {
    if (id.value) return id.value
    const found = await loadDefaultTeam()
    if (found) page.team = found
    return found
  }

  return reactive({ id, may, require, open, one })
}
