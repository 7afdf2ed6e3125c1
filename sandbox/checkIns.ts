import { teamPatientView } from './patients'
import { requireRight } from './rights'
import { NODULE } from './seed/cancers'
import { patientOf, patientsIn, teamPatientOf, teamPatientsIn, type StoredTeamPatient } from './seed/patients'
import { defaultSeatOf, supervisorIdsOf, teamNameOf, teamsIn } from './seed/teams'
import { userOf } from './seed/users'
import { control, requireRow, matches, paged, refuse, serve, type Context } from './serve'
import { careTeamIds } from './teams/teams'
import { newId, removeRows, type World } from './world'

/** The title of a check-in request, in the message about it and in the search of the list of requests. */
export const checkInTitle = (world: World, { patientId, teamId }: { patientId: string; teamId: string }) =>
  `${patientOf(world, patientId)?.name}申请加入${teamNameOf(world, teamId)}`

/**
 * Puts a membership into a team's care, in place of an earlier one of the same patient. A patient who comes back still
 * has the earlier remark, groups and tags.
 */
export function admit(context: Context, row: StoredTeamPatient, teamId = '') {
  const { world, user } = context
  requireRight(context, teamId, 'InvitePatient')
  const earlier = teamPatientOf(world, teamId, row.patientId)
  if (earlier?.status === 'Bind') refuse(-400, '该患者已在所选团队中')

  const { isAllMemberSupervisor } = requireRow(teamsIn(world), teamId)
  removeRows(teamPatientsIn(world), (other) => other === earlier || other === row)
  teamPatientsIn(world).push({
    ...row,
    // A patient who comes back gets the earlier membership's id, because older transfers still point to it.
    id: earlier?.id ?? row.id,
    teamId,
    remark: row.remark || earlier?.remark,
    groupIds: [...new Set([...(earlier?.groupIds ?? []), ...row.groupIds])],
    isAllMemberSupervisor,
    supervisorUserIds: supervisorIdsOf(world, teamId),
    status: 'Bind',
    auditUserId: user.id,
    auditedAt: Date.now(),
  })
}

function addPatient(world: World, profile: { name: string; phoneNo: string; idCard?: string }) {
  const id = newId(world, 'patient')
  const [course = refuse(-500, '缺少病程')] = NODULE
  patientsIn(world).push({
    ...profile,
    id,
    course,
    disease: course.disease,
    diagnosedAt: Date.now(),
    filingStatusDesc: '未上传',
  })
  return id
}

/** Makes the patient ask to join the doctor's default team. */
function checkIn(world: World, patientId: string, bindUserId?: string) {
  const { teamId } = defaultSeatOf(world, bindUserId) ?? refuse(-400, '该医生暂无可加入的团队')
  const known = teamPatientOf(world, teamId, patientId)
  if (known?.status === 'Init' || known?.status === 'Bind') return
  const waiting = { status: 'Init' as const, bindUserId, createdAt: Date.now(), auditUserId: undefined }
  if (known) Object.assign(known, waiting)
  else
    teamPatientsIn(world).push({
      id: newId(world, 'check-in'),
      teamId,
      patientId,
      groupIds: [],
      supervisorUserIds: [],
      ...waiting,
    })
}

function rowsOf(context: Context) {
  const teamIds = careTeamIds(context)
  return teamPatientsIn(context.world).filter(({ teamId }) => teamIds.includes(teamId))
}

export const checkIns = serve(
  {
    '/team/patient/request/list': (body, context) => {
      const { status, keywords } = body.query ?? {}
      const rows = rowsOf(context)
        .filter((row) => row.status === status && matches(keywords, checkInTitle(context.world, row)))
        .sort((a, b) => (b.auditedAt ?? b.createdAt) - (a.auditedAt ?? a.createdAt))
        .map((row) => teamPatientView(context.world, row))
      return paged(body, rows)
    },

    '/team/patient/request/audit': (
      { teamPatientAudit: { teamPatientIds, auditStatus, teamId } },
      context,
    ) => {
      const rows = teamPatientIds.map((id) => requireRow(rowsOf(context), id))
      if (rows.some(({ status }) => status !== 'Init')) refuse(-400, '该申请已处理')
      for (const row of rows) {
        if (auditStatus === 'Bind') admit(context, row, teamId)
        else Object.assign(row, { status: auditStatus, auditUserId: context.user.id, auditedAt: Date.now() })
      }
      return {}
    },

    '/user/get': ({ id }, { world }) => {
      const { headPic, physician } = userOf(world, id)
      const { name, positionName, careSiteName, departmentName, headImg } = physician ?? {}
      return {
        data: { id, headPic, physician: { name, positionName, careSiteName, departmentName, headImg } },
      }
    },

    '/patient/list': (body, context) => {
      const bound = teamPatientsIn(context.world).filter(({ status }) => status === 'Bind')
      const rows = [...new Set(rowsOf(context).map(({ patientId }) => patientId))].map((id) => ({
        id,
        name: requireRow(patientsIn(context.world), id).name,
        bindPhysicianUserId: bound.find(({ patientId }) => patientId === id)?.bindUserId,
      }))
      return paged(body, rows)
    },

    '/patient/add': ({ model: { name, phoneNo, idCard } }, { world }) => ({
      data: { id: addPatient(world, { name, phoneNo, idCard }) },
    }),

    '/team/patient/bind': ({ model }, { world }) => {
      checkIn(world, requireRow(patientsIn(world), model.patientId).id, model.teamUserId)
      return {}
    },
  },
  {
    title: '患者报到',
    controls: {
      patientChecksIn: control(
        '新患者扫码报到',
        { name: '钟紫草', doctor: 'doctor' },
        ({ name, doctor }, world) =>
          checkIn(world, addPatient(world, { name, phoneNo: '13600009999' }), doctor),
      ),
    },
  },
)
