import type { TagType } from '@/features/patients/api'
import { table } from '../world'
import { daysAgo } from './dates'
import { TEAM } from './teams'

export interface StoredGroup {
  id: string
  teamId: string
  name: string
  type: 'Cate' | 'Tag'
  tagType?: TagType
  projectStatus?: 'Doing' | 'Ended'
  /** The users who have pinned the group. */
  pinnedBy: string[]
  createdAt: number
}

const GROUP = { type: 'Cate' } as const
const TAG = { type: 'Tag', tagType: 'Cust' } as const
const PROJECT = { type: 'Tag', tagType: 'SysProj' } as const

const CATALOGUE = {
  chemo: { ...GROUP, name: '化疗中' },
  targeted: { ...GROUP, name: '靶向治疗' },
  immuno: { ...GROUP, name: '免疫治疗' },
  operated: { ...GROUP, name: '术后随访' },
  palliative: { ...GROUP, name: '安宁疗护' },
  watched: { ...TAG, name: '重点关注' },
  adherent: { ...TAG, name: '依从性好' },
  remote: { ...TAG, name: '外地患者' },
  hypertension: { ...TAG, name: '高血压' },
  diabetes: { ...TAG, name: '糖尿病' },
  study: { ...PROJECT, name: '肺癌真实世界研究', projectStatus: 'Doing' },
  endedStudy: { ...PROJECT, name: '止吐方案观察', projectStatus: 'Ended' },
} as const

/** The id of a seeded group or tag. */
export const groupId = (key: keyof typeof CATALOGUE, teamId: string) => `${key}-of-${teamId}`

/** The groups and tags of all teams. */
export const groupsIn = table(() =>
  [TEAM.main, TEAM.paid, TEAM.digestive, TEAM.joined, TEAM.dataManage].flatMap((teamId) =>
    Object.entries(CATALOGUE).map(([key, entry], index): StoredGroup => ({
      ...entry,
      id: groupId(key as keyof typeof CATALOGUE, teamId),
      teamId,
      pinnedBy: [],
      createdAt: daysAgo(430 + index),
    })),
  ),
)
