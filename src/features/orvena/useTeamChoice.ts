import { until } from '@vueuse/core'
import { computed, reactive, ref, watch } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import type { OrvenaReplyTemplateTeam as Row, TickedTeams } from './api'

/** The teams on offer for a template, and which of them are ticked. */
export function useTeamChoice(templateId: string) {
  const teams = usePagedList('/orvenaReplyTemplateTeam/select-list', () => templateId && { templateId }, {
    size: 100,
    key: (row) => row.teamId,
  })
  /**
   * The last choice of "全选", which also applies to pages that are not loaded yet. Undefined until "全选" is tapped: the
   * ticks then come from the server.
   */
  const all = ref<boolean>()
  const toggled = reactive(new Map<string, boolean>())

  const isChosen = (row: Row) => toggled.get(row.teamId) ?? all.value ?? !!row.selected
  const idsWhere = (chosen: boolean) =>
    teams.rows.filter((row) => isChosen(row) === chosen).map((row) => row.teamId)

  const count = computed(() =>
    all.value ? (teams.total ?? 0) - idsWhere(false).length : idsWhere(true).length,
  )
  const checkedAll = computed(() => count.value > 0 && count.value === teams.total)

  function chooseAll(chosen: boolean) {
    all.value = chosen
    toggled.clear()
  }
  watch(
    () => teams.reply,
    () => checkedAll.value && chooseAll(true),
  )

  /**
   * Reloads the teams. Unless "全选" was tapped, this includes pages that were never shown, since their teams may be
   * ticked too. False if a page failed.
   */
  async function loadRest() {
    await teams.refresh()
    if (teams.failed) return false
    while (all.value === undefined && !teams.finished) {
      await teams.loadMore()
      await until(() => teams.loading).toBe(false)
      if (teams.failed) return false
    }
    return true
  }

  return {
    teams,
    count,
    checkedAll,
    isChosen,
    chooseAll,
    loadRest,
    toggle: (row: Row) => toggled.set(row.teamId, !isChosen(row)),
    choice: (): TickedTeams => ({
      checkedAll: checkedAll.value,
      unCheckedAll: !!all.value,
      teamIds: idsWhere(!all.value),
    }),
  }
}
