import { write } from '@/common/server/write'
import { addGroup } from '../groups-and-tags/addGroup'
import type { PatientGroup } from '../groups-and-tags/api'
import { ungroupedFirst } from '../groups-and-tags/catalogue'
import { useCatalogue } from '../groups-and-tags/useCatalogue'

const COVERED = { showLoading: true }

/** A team's groups and tags in one list, as the older pages show them: they ask the server for no type. */
export function useOlderGroups(size: number, { searches = false } = {}) {
  const catalogue = useCatalogue('Cate', {
    size,
    shape: ungroupedFirst,
    query: () => ({ type: undefined, ...(!searches && { name: undefined }) }),
  })
  void catalogue.list.reload()

  return {
    ...catalogue,
    add: (name: string) =>
      catalogue.change(addGroup({ teamId: catalogue.team.id, name }, COVERED), '添加成功'),
    rename: (row: PatientGroup, name: string) =>
      catalogue.change(write('/team/patient/group/update', { model: { ...row, name } }, COVERED), '更新成功'),
  }
}
