import { computed, reactive, ref } from 'vue'
import type { PageQuery } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import { usePaging } from '@/composables/usePagedList'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { addGroup } from './addGroup'
import type { GroupQuery, GroupType, PatientGroup } from './api'
import { isProjectTag, knownTags, PINNED_FIRST, withoutUngrouped } from './groups'
import { requestPinToggle } from './pin'

interface Options {
  size: number
  /** Further fields for the query of the groups or tags. They replace the usual fields of the same name. */
  query?: () => GroupQuery
  sort?: PageQuery<GroupQuery>['sort']
  /** Turns a page of the reply into the rows to show. Unless given, "未分组" is left out. */
  shape?: (rows: PatientGroup[]) => PatientGroup[]
}

/** The groups or tags of the page's team. Nothing loads before `list.reload()`; every change reloads. */
export function useGroups(type: GroupType, options: Options) {
  const { size, sort = PINNED_FIRST, shape = type === 'Tag' ? knownTags : withoutUngrouped } = options
  const screen = useScreen()
  const team = useTeam()
  /** The text in the search field. `search` applies it. */
  const keyword = ref('')
  const name = ref('')
  /** Whether the team has no groups or tags at all, as opposed to a search without results. */
  const isEmpty = ref(false)

  const list = usePaging(
    (): GroupQuery => ({ type, teamId: team.id, name: name.value, ...options.query?.() }),
    async (query, page) => {
      const reply = await request('/team/patient/group/list', { page, size, query, sort })
      if (!reply.success) return reply
      const rows = shape(reply.list ?? [])
      if (page === 1) isEmpty.value = !rows.length && !query.name && !keyword.value
      return { ...reply, list: rows }
    },
    { size, immediate: false },
  )

  function search(text: string) {
    keyword.value = name.value = text
    return list.reload()
  }

  /** Waits until a group or tag has been changed, and reloads the list. Resolves with whether the change succeeded. */
  async function change(sent: Promise<{ success: boolean }>, done?: string) {
    if (!(await sent).success) return false
    screen.tellDone(done)
    void list.reload()
    return true
  }

  /**
   * Like `change`, for a change that many patients' rows show, such as a new name of a group. It removes
   * `currentPatientId`, so that the patients tab reloads all rows and not only one.
   */
  async function changeForAll(sent: Promise<{ success: boolean }>, done: string) {
    const changed = await change(sent, done)
    if (changed) storage.remove('currentPatientId')
    return changed
  }

  const modelOf = (text: string) => ({ teamId: team.id, name: text, type })

  return reactive({
    type,
    team,
    list,
    keyword,
    isEmpty,
    isSearched: computed(() => !!name.value),
    search,
    change,
    add: (text: string, done?: string) => change(addGroup(modelOf(text)), done),
    rename: ({ id }: PatientGroup, text: string) =>
      changeForAll(write('/team/patient/group/update', { model: { ...modelOf(text), id } }), '修改成功'),
    remove: ({ id }: PatientGroup) =>
      changeForAll(write('/team/patient/group/delete', type === 'Tag' ? { id, type } : { id }), '删除成功'),
    togglePin: (row: PatientGroup) =>
      change(
        requestPinToggle(row, type === 'Cate' ? type : isProjectTag(row) ? 'TeamTag' : 'PersonTag', team.id),
        '操作成功',
      ),
  })
}

export type Groups = ReturnType<typeof useGroups>
