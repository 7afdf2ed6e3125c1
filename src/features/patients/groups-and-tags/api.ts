import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'
import type { PatientTag, TagType, TeamPatient } from '../api'

/** To the server, a tag is a group of another type. So a name like `useGroups` means both. */
export type GroupType = 'Cate' | 'Tag'

/** One of a team's groups ("Cate") or tags. */
export interface PatientGroup {
  id: string
  name: string
  type?: GroupType
  teamId?: string
  /** Whether the signed-in doctor has pinned the group or tag. */
  isSticky?: boolean
  createTime?: string
  patientCount?: number
  tagType?: TagType
  projectStatus?: string
  forbidden?: boolean
}

/** A tag of articles and reply templates. */
export interface TeachingTag {
  id: string
  name?: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The tags of the article or template being edited, while the tag page is open. */
    teachingTags: TeachingTag[]
  }
}

export interface GroupQuery {
  teamId?: string
  type?: GroupType
  name?: string
  patientCount?: boolean
  /** Set to leave out the tags of ended research projects. */
  filterType?: 'ProjectTag'
  /**
   * The patients for whom groups or tags are being chosen. The next two fields say which of the two, and whether the
   * chosen ones will be added or removed.
   */
  teamPatientList?: Pick<TeamPatient, 'id' | 'patientGroupIds'>[]
  groupType?: GroupType
  groupOperateType?: 'Add' | 'Remove'
}

/** A request to put patients into groups, or to take them out. */
export interface PatientGroupsChange {
  groupType: 'Cate'
  teamId: string
  teamPatientIds: string[]
  patientGroupIds: string[]
  groupOperateType: 'Add' | 'Remove'
}

/** A request to put tags on patients, and to take other tags off. */
export interface PatientTagsChange {
  teamId: string
  teamPatientIds: string[]
  addPatientGroupIds: PatientTag[]
  removePatientGroupIds: PatientTag[]
}

export interface Pin {
  teamId: string
  type:
    | 'Cate'
    | 'PersonTag'
    | 'TeamTag'
    | 'PersonPatientEducation'
    | 'PublicPatientEducation'
    | `${'Team' | 'Person' | 'Platform'}ReplyTemplate`
  dataId: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/patient/group/list': PagedCall<GroupQuery, PatientGroup>
    '/team/patient/group/add': Create<{ model: Omit<PatientGroup, 'id'> }>
    '/team/patient/group/update': Write<{ model: PatientGroup }>
    '/team/patient/group/delete': Write<{ id: string; type?: 'Tag' }>
    '/physician/mark/add/sticky': Write<Pin>
    '/physician/mark/cancel/sticky': Write<Pin>
    '/team/patient/group-update': Write<PatientGroupsChange>
    '/patient/group-update': Write<{ id: string; teamId: string; patientGroupIds: string[] | null }>
    '/team/patient/tag-update': Write<PatientTagsChange>
    /** Asks whether tags that were put on patients bring a management plan with them. Code 0 in the reply says yes. */
    '/team/patient/isPresent': Call<PatientTagsChange, { data?: unknown }>
  }
}
