import type { GroupType, PatientGroup } from './api'

/** The entry that the server lists for the patients in no group. */
const NO_GROUP = { id: '0', name: '未分组' }

export const PINNED_FIRST = { isSticky: 'DESC', createTime: 'DESC' } as const

/** How the two catalogues differ in what they show. */
export const KINDS = {
  Cate: { noun: '分组', picture: 'empty_group', limit: 15 },
  Tag: { noun: '标签', picture: 'empty_tag', limit: 10 },
} satisfies Record<GroupType, object>

export const isNoGroup = ({ name }: PatientGroup) => name === NO_GROUP.name
export const isProject = ({ tagType }: PatientGroup) => tagType === 'SysProj'

export const withoutNoGroup = (rows: PatientGroup[]) => rows.filter((row) => !isNoGroup(row))

/** The rows with "未分组" first, under the id by which filters know it. */
export const withNoGroup = (rows: PatientGroup[]): PatientGroup[] => [
  ...rows.filter(isNoGroup).map((row) => ({ ...row, ...NO_GROUP })),
  ...withoutNoGroup(rows),
]

/** Tags in the order of their sections. */
export const byTagType = (tags: PatientGroup[]) => ({
  SysProj: tags.filter(isProject),
  Cust: tags.filter((tag) => !isProject(tag)),
})

export const knownTags = (rows: PatientGroup[]) =>
  withoutNoGroup(rows).filter((row) => isProject(row) || row.tagType === 'Cust')
