import type {
  PatientPlace,
  Patient,
  PatientTag,
  TeamPatient,
  TeamPatientQuery,
} from '@/features/patients/api'
import type { PatientGroup } from '@/features/patients/groups-and-tags/api'
import { among, sorted } from './rows'
import { meetsCriterion } from './screening'
import { timeOf, timeText } from './seed/dates'
import { groupsIn, type StoredGroup } from './seed/patientGroups'
import {
  isSupervisedBy,
  patientsIn,
  teamPatientOf,
  teamPatientsIn,
  type StoredPatient,
  type StoredTeamPatient,
} from './seed/patients'
import { teamsIn } from './seed/teams'
import { physicianOf } from './seed/users'
import { requireRow, matches, paged, serve, type Context } from './serve'
import { careTeamIds } from './teams/teams'
import type { World } from './world'

/** Conditions of the patient list's query that other modules check, such as `planId`. Each module pushes its own. */
export const patientFilters: ((query: TeamPatientQuery, row: StoredTeamPatient, world: World) => boolean)[] =
  []

/**
 * Functions that add other modules' fields to a patient's row, such as the warning settings. Each module pushes its
 * own.
 */
export const patientRowExtras: ((row: StoredTeamPatient, world: World) => Partial<TeamPatient>)[] = []

const NO_GROUP_ID = '0'

/** A patient as the server sends them. */
export function patientView(world: World, patientId: string): Patient {
  const {
    course: _course,
    diagnosedAt: _diagnosed,
    filedAt: _filed,
    ...patient
  } = requireRow(patientsIn(world), patientId)
  return { ...patient, sexDesc: patient.sex && { Man: '男', Woman: '女' }[patient.sex] }
}

/** A group or tag as the server sends it to this user. */
export const groupView = ({ pinnedBy, createdAt, ...group }: StoredGroup, userId: string): PatientGroup => ({
  ...group,
  isSticky: pinnedBy.includes(userId),
  createTime: timeText(createdAt),
})

export const groupsOf = (world: World, row: StoredTeamPatient | undefined, type?: StoredGroup['type']) =>
  groupsIn(world).filter((group) => row?.groupIds.includes(group.id) && (!type || group.type === type))

const tagsOf = (world: World, row?: StoredTeamPatient): PatientTag[] =>
  groupsOf(world, row, 'Tag').map((tag) => ({
    id: tag.id,
    name: tag.name,
    type: tag.tagType,
    projStatus: tag.projectStatus,
  }))

/**
 * The fields of a patient's row that `teamPatientView` has to set, so that none is forgotten. `patientRowExtras` adds
 * the others.
 */
type RowField = Exclude<keyof TeamPatient, 'hasEarlyWarningSetting' | 'earlyWarningSetting'>

/** A patient's membership in a team, as the server sends it. */
export function teamPatientView(world: World, row: StoredTeamPatient): TeamPatient {
  const { id, teamId, patientId, status, remark } = row
  const sharer = physicianOf(world, row.shareUserId)
  const view: { [Field in RowField]: TeamPatient[Field] } = {
    id,
    teamId,
    patientId,
    status,
    remark,
    teamName: teamsIn(world).find((team) => team.id === teamId)?.teamName,
    patient: patientView(world, patientId),
    createTime: timeText(row.createdAt),
    auditTime: timeOf(row.auditedAt),
    patientGroupIds: row.groupIds,
    patientGroupNames: groupsOf(world, row, 'Cate').map((group) => group.name),
    patientTagNames: groupsOf(world, row, 'Tag').map((tag) => tag.name),
    patientTag: tagsOf(world, row),
    bindPhysicia: { userId: row.bindUserId, name: physicianOf(world, row.bindUserId)?.name },
    fromSource: sharer ? 'Share' : 'Normal',
    sharePhysician: sharer && { name: sharer.name, careSiteName: sharer.careSiteName },
    auditUserName: physicianOf(world, row.auditUserId)?.name,
    canCheck: status !== 'Rejected',
  }
  return patientRowExtras.reduce((all, extra) => ({ ...all, ...extra(row, world) }), view)
}

function fitsPatient(query: TeamPatientQuery, patient: StoredPatient) {
  return (
    (!query.patientId || patient.id === query.patientId) &&
    !query.excludePatientIds?.includes(patient.id) &&
    (query.isDeath == null || query.isDeath === !!patient.isDeath) &&
    among(query.diseases, patient.disease) &&
    matches(query.patientName, patient.name)
  )
}

/** The patients that a list query finds, as memberships in teams; also what a batch action on "all" applies to. */
export function findTeamPatients(query: TeamPatientQuery, context: Context): StoredTeamPatient[] {
  const { world, user } = context
  // Whether one patient is looked up. That also works from outside the team: for a transfer, an order or a case
  // discussion.
  const lookUp = query.patientId && query.teamId && query.supportDeleted
  const teamIds = lookUp ? [query.teamId] : careTeamIds(context, query.teamId)
  return teamPatientsIn(world).filter((row) => {
    if (!teamIds.includes(row.teamId)) return false
    const patient = requireRow(patientsIn(world), row.patientId)
    const ungrouped = groupsOf(world, row, 'Cate').length === 0
    return (
      fitsPatient(query, patient) &&
      among(query.statusList, row.status) &&
      (!query.status || row.status === query.status) &&
      among(query.teamPatientIds, row.id) &&
      among(query.patientGroupIds, ...(ungrouped ? [NO_GROUP_ID] : row.groupIds)) &&
      among(query.patientTagIds, ...row.groupIds) &&
      (!query.isMeSupervisor || isSupervisedBy(row, user.id)) &&
      matches(query.keyWords, patient.name, patient.phoneNo, patient.disease, row.remark) &&
      (query.tagGroups ?? []).every((criterion) => meetsCriterion(criterion, patient, row)) &&
      patientFilters.every((fits) => fits(query, row, world))
    )
  })
}

/** Makes a tree of places from addresses. Each address is a list from the province down. */
function areasOf(addresses: (string | undefined)[][]): PatientPlace[] {
  return [...new Set(addresses.filter((address) => address.length).map(([name]) => name))].map((name) => ({
    localName: name ?? '未知',
    localId: name ?? 'unKnow',
    children: areasOf(
      addresses.filter(([first]) => name && first === name).map((address) => address.slice(1)),
    ),
  }))
}

export const patients = serve({
  '/team/patient/list': (body, context) => {
    const rows = sorted(findTeamPatients(body.query ?? {}, context), body.sort, {
      status: (row) => row.status,
      auditTime: (row) => row.auditedAt,
      createTime: (row) => row.createdAt,
    })
    const page = paged(body, rows, { most: 50 })
    return { ...page, list: page.list.map((row) => teamPatientView(context.world, row)) }
  },

  '/team/patient/get': ({ id }, { world }) => ({
    data: teamPatientView(world, requireRow(teamPatientsIn(world), id)),
  }),

  '/team/patient/teamPatientLocal': ({ teamId }, context) => ({
    list: areasOf(
      findTeamPatients({ teamId }, context)
        .map((row) => requireRow(patientsIn(context.world), row.patientId))
        .map(({ provinceName, cityName, countyName }) => [provinceName, cityName, countyName]),
    ),
  }),

  '/patient/get': ({ id, teamId }, { world, user }) => {
    const row = teamPatientOf(world, teamId, id)
    return {
      data: {
        ...patientView(world, id),
        status: row?.status,
        patientGroupList: groupsOf(world, row).map((group) => groupView(group, user.id)),
        patientTag: tagsOf(world, row),
        lastSendMessageTime: timeOf(row?.lastMessageAt),
      },
    }
  },
})
