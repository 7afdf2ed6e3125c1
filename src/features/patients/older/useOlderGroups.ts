import { write } from '@/common/server/write'
import { addGroup } from '../groups-and-tags/addGroup'
import type { PatientGroup } from '../groups-and-tags/api'
import { ungroupedFirst } from '../groups-and-tags/groups'
import { useGroups } from '../groups-and-tags/useGroups'

const COVERED = { showLoading: true }

/** A team's groups and tags in one list, as the older pages show them: they ask the server for no type. */
export function useOlderGroups(size: number, { searches = false } = {}) {
  const groups = useGroups('Cate', {
    size,
    shape: ungroupedFirst,
    query: () => ({ type: undefined, ...(!searches && { name: undefined }) }),
  })
  void groups.list.reload()

  return {
    ...groups,
    add: (name: string) => groups.change(addGroup({ teamId: groups.team.id, name }, COVERED), '添加成功'),
    rename: (row: PatientGroup, name: string) =>
      groups.change(write('/team/patient/group/update', { model: { ...row, name } }, COVERED), '更新成功'),
  }
}
