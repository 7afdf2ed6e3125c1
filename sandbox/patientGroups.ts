import type { GroupQuery, PatientGroup, Pin } from '@/features/patients/groups-and-tags/api'
import { pinArticle } from './articles'
import { groupsOf, groupView } from './patients'
import { NO_TEAM, requireMember, requirePatient } from './rights'
import { sorted } from './rows'
import { groupsIn, type StoredGroup } from './seed/patientGroups'
import { teamPatientsIn, type StoredTeamPatient } from './seed/patients'
import { requireRow, matches, paged, refuse, serve, type Context } from './serve'
import { newId, removeRows, type World } from './world'

const NO_GROUP = '未分组'

function checkName(world: World, { id, teamId, type, name }: StoredGroup) {
  if (!name.trim()) refuse(-400, '名称不能为空')
  const isTwin = (other: StoredGroup) =>
    other.id !== id && other.teamId === teamId && other.type === type && other.name === name
  if (name === NO_GROUP || groupsIn(world).some(isTwin)) refuse(-400, '名称已存在')
}

function editable(context: Context, id: string) {
  const group = requireRow(groupsIn(context.world), id)
  requireMember(context, group.teamId, NO_TEAM)
  return group.tagType === 'SysProj' ? refuse(-403, '项目标签不能修改') : group
}

function isOffered(query: GroupQuery, group: StoredGroup) {
  const isHeld = query.teamPatientList?.some((row) => row.patientGroupIds?.includes(group.id))
  return (
    group.teamId === query.teamId &&
    (!query.type || group.type === query.type) &&
    matches(query.name, group.name) &&
    (!query.filterType || group.projectStatus !== 'Ended') &&
    (query.groupOperateType !== 'Remove' || isHeld)
  )
}

function change(context: Context, teamId: string, rows: StoredTeamPatient[], add: string[], drop: string[]) {
  requireMember(context, teamId, NO_TEAM)
  const groups = add.map((id) => requireRow(groupsIn(context.world), id))
  if ([...rows, ...groups].some((each) => each.teamId !== teamId)) refuse(-400, '患者或分组不属于该团队')
  for (const row of rows)
    row.groupIds = [...new Set([...row.groupIds.filter((id) => !drop.includes(id)), ...add])]
  return {}
}

const rowsOf = (world: World, ids: string[]) => ids.map((id) => requireRow(teamPatientsIn(world), id))
const idsOf = (records: { id: string }[]) => records.map(({ id }) => id)

/** The tables whose rows a doctor can pin. Modules push their own. */
export const pinnable: ((world: World) => { id: string; pinnedBy: string[] }[])[] = [groupsIn]

function pin({ world, user }: Context, mark: Pin, pinned: boolean) {
  if (mark.type.endsWith('PatientEducation')) return pinArticle(world, mark, pinned)
  const rows = pinnable.flatMap((rowsIn) => rowsIn(world))
  const row = requireRow(rows, mark.dataId)
  row.pinnedBy = [...row.pinnedBy.filter((userId) => userId !== user.id), ...(pinned ? [user.id] : [])]
  return {}
}

export const patientGroups = serve({
  '/team/patient/group/list': (body, { world, user }) => {
    const { query = {} } = body
    const countOf = (isIn: (row: StoredTeamPatient) => boolean) =>
      query.patientCount
        ? teamPatientsIn(world).filter((row) => row.teamId === query.teamId && row.auditedAt && isIn(row))
            .length
        : undefined
    const groups = sorted(
      groupsIn(world).filter((group) => isOffered(query, group)),
      body.sort,
      { isSticky: (group) => group.pinnedBy.includes(user.id), createTime: (group) => group.createdAt },
    ).map((group) => ({
      ...groupView(group, user.id),
      patientCount: countOf((row) => row.groupIds.includes(group.id)),
    }))
    // The list's entry for the patients who are in no group. It has no id.
    const ungrouped = { name: NO_GROUP, patientCount: countOf((row) => !groupsOf(world, row, 'Cate').length) }
    const listsUngrouped = !query.filterType && matches(query.name, NO_GROUP)
    const page = paged(body, listsUngrouped ? [ungrouped as PatientGroup, ...groups] : groups)
    // The real server leaves `list` out of the reply when there are no groups.
    return page.total ? page : { ...page, list: undefined as never }
  },

  '/team/patient/group/add': ({ model: { teamId = '', name, type = 'Cate' } }, context) => {
    requireMember(context, teamId, NO_TEAM)
    const group: StoredGroup = {
      id: newId(context.world, 'group'),
      teamId,
      name,
      type,
      tagType: type === 'Tag' ? 'Cust' : undefined,
      pinnedBy: [],
      createdAt: Date.now(),
    }
    checkName(context.world, group)
    groupsIn(context.world).push(group)
    return {}
  },

  '/team/patient/group/update': ({ model: { id, name } }, context) => {
    const group = editable(context, id)
    checkName(context.world, { ...group, name })
    group.name = name
    return {}
  },

  '/team/patient/group/delete': ({ id }, context) => {
    const { teamId } = editable(context, id)
    removeRows(groupsIn(context.world), (group) => group.id === id)
    const rows = teamPatientsIn(context.world).filter((row) => row.teamId === teamId)
    return change(context, teamId, rows, [], [id])
  },

  '/physician/mark/add/sticky': (mark, context) => pin(context, mark, true),
  '/physician/mark/cancel/sticky': (mark, context) => pin(context, mark, false),

  '/team/patient/group-update': ({ teamId, teamPatientIds, patientGroupIds, groupOperateType }, context) => {
    const rows = rowsOf(context.world, teamPatientIds)
    if (groupOperateType === 'Remove') return change(context, teamId, rows, [], patientGroupIds)
    const replaced = groupOperateType ? [] : rows.flatMap((row) => groupsOf(context.world, row, 'Cate'))
    return change(context, teamId, rows, patientGroupIds, idsOf(replaced))
  },

  '/patient/group-update': ({ id, teamId, patientGroupIds }, context) => {
    const row = requirePatient(context.world, teamId, id)
    return change(context, teamId, [row], patientGroupIds ?? [], row.groupIds)
  },

  '/team/patient/tag-update': (update, context) =>
    change(
      context,
      update.teamId,
      rowsOf(context.world, update.teamPatientIds),
      idsOf(update.addPatientGroupIds),
      idsOf(update.removePatientGroupIds),
    ),

  // Whether the new tags bring a management plan. Only the tag of a research project does.
  '/team/patient/isPresent': ({ addPatientGroupIds }) => {
    const data = addPatientGroupIds.some((tag) => tag.type === 'SysProj')
    return { data, code: data ? 0 : 1 }
  },
})
