import { write } from '@/common/server/httpClient'
import { addGroup } from '../catalogue/addGroup'
import type { PatientGroup } from '../catalogue/api'
import { withNoGroup } from '../catalogue/catalogue'
import { useCatalogue } from '../catalogue/useCatalogue'

const COVERED = { showLoading: true }

/** The catalogue as the older pages know it: without a type, and so groups and tags alike. */
export function useOlderGroups(size: number, { searches = false } = {}) {
  const catalogue = useCatalogue('Cate', {
    size,
    shape: withNoGroup,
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
