import type { GroupType, PatientGroup } from './api'

/** The entry that the server lists for the patients in no group. */
const NO_GROUP = { id: '0', name: '未分组' }

export const PINNED_FIRST = { isSticky: 'DESC', createTime: 'DESC' } as const

/**
 * What the pages for groups and for tags show differently: the noun, the picture of an empty list, the longest name.
 */
export const GROUP_TYPES = {
  Cate: { noun: '分组', picture: 'empty_group', limit: 15 },
  Tag: { noun: '标签', picture: 'empty_tag', limit: 10 },
} satisfies Record<GroupType, object>

export const isUngrouped = ({ name }: PatientGroup) => name === NO_GROUP.name
export const isProjectTag = ({ tagType }: PatientGroup) => tagType === 'SysProj'

export const withoutUngrouped = (rows: PatientGroup[]) => rows.filter((row) => !isUngrouped(row))

/** The groups with the entry "未分组" first. It gets the id "0", by which filters know it. */
export const ungroupedFirst = (rows: PatientGroup[]): PatientGroup[] => [
  ...rows.filter(isUngrouped).map((row) => ({ ...row, ...NO_GROUP })),
  ...withoutUngrouped(rows),
]

/** Splits tags into those of research projects and the team's own, in the order in which they are shown. */
export const byTagType = (tags: PatientGroup[]) => ({
  SysProj: tags.filter(isProjectTag),
  Cust: tags.filter((tag) => !isProjectTag(tag)),
})

export const knownTags = (rows: PatientGroup[]) =>
  withoutUngrouped(rows).filter((row) => isProjectTag(row) || row.tagType === 'Cust')
