import type { SynchroConfig, TransferAudit, TransferQuery, TransferRequest } from '@/features/transfers/api'
import type { NewMessage } from './chat/compose'
import { postMessage } from './chat/post'
import { admit } from './checkIns'
import { groupsOf, teamPatientView } from './patients'
import { statusOf } from './plans/progress'
import { NO_RIGHT } from './rights'
import { timeText } from './seed/dates'
import { issuedPlansIn } from './seed/issuedPlans'
import { packagesIn } from './seed/packages'
import { groupsIn } from './seed/patientGroups'
import { patientsIn, teamPatientsIn, type StoredTeamPatient } from './seed/patients'
import { plansIn } from './seed/plans'
import { leadOf, mayDo, memberOf, teamNameOf, teamsIn } from './seed/teams'
import { transfersIn, type TransferredPatient, type StoredTransfer } from './seed/transfers'
import { physicianOf } from './seed/users'
import { warningSettingsIn } from './seed/warnings'
import { control, requireRow, paged, refuse, serve, type Context } from './serve'
import { teamCounters } from './teams/teams'
import { settingsOf } from './warnings'
import { newId, table, type World } from './world'

const DATA_NAMES: Record<SynchroConfig, string> = {
  ManagementPlan: '管理计划',
  PatientTag: '患者标签',
  Remark: '患者备注',
  EarlyWarningSetting: '自定义预警',
  ImRecord: '聊天记录',
}

const serverIn = table(() => ({ needsNewerApp: false }))

export const isReceiver = ({ world, user }: Context, transfer: StoredTransfer) =>
  transfer.transferType === 'PHYSICIAN'
    ? transfer.toTeamUserId === user.id
    : mayDo(memberOf(world, transfer.toTeamId, user.id), 'InvitePatient')

const isWaiting = ({ status }: TransferredPatient) => status === 'Submit'

const waitingFor = (context: Context) =>
  transfersIn(context.world).filter(
    (transfer) => isReceiver(context, transfer) && transfer.entries.some(isWaiting),
  )

// A transfer to a doctor names no team yet, so it counts for each of that doctor's teams.
teamCounters.transferApply = (teamIds, context) =>
  waitingFor(context).filter(
    ({ transferType, toTeamId = '' }) => transferType === 'PHYSICIAN' || teamIds.includes(toTeamId),
  ).length

function transferView(world: World, stored: StoredTransfer): TransferRequest {
  const { entries, createdAt, applicantUserId, notice: _notice, ...transfer } = stored
  const { synchroConfigs, fromTeamId, toTeamId, toTeamUserId } = transfer
  const teamOf = (id: string) => ({
    id,
    teamName: teamNameOf(world, id),
    deleted: requireRow(teamsIn(world), id).deleted,
  })
  const doctorOf = (userId?: string) => {
    const { name, positionName } = physicianOf(world, userId) ?? {}
    return { name, positionName }
  }
  return {
    ...transfer,
    createTime: timeText(createdAt),
    fromTeam: teamOf(fromTeamId),
    toTeam: toTeamId ? teamOf(toTeamId) : undefined,
    applicantPhysician: doctorOf(applicantUserId),
    toPhysician: doctorOf(toTeamUserId ?? leadOf(world, toTeamId ?? '')?.userId),
    synchroConfigValues: synchroConfigs.map((code) => DATA_NAMES[code]),
    patientRelModels: entries.map(({ teamPatientId, ...entry }) => ({
      ...entry,
      synchroConfigs,
      teamPatient: teamPatientView(world, requireRow(teamPatientsIn(world), teamPatientId)),
    })),
  }
}

function listTransfers(
  context: Context,
  { transferListType, transferType, status }: Partial<TransferQuery> = {},
) {
  return transfersIn(context.world)
    .filter((one) =>
      transferListType === 'MY' ? one.applicantUserId === context.user.id : isReceiver(context, one),
    )
    .filter((one) => !transferType || one.transferType === transferType)
    .map((one) => ({ ...one, entries: one.entries.filter((entry) => !status || entry.status === status) }))
    .filter(({ entries }) => entries.length)
    .sort((a, b) => b.createdAt - a.createdAt)
}

/** Copies the patient's tags to the receiving team, unless it has them already, and returns their ids there. */
function carryTags(world: World, row: StoredTeamPatient, teamId: string) {
  return groupsOf(world, row, 'Tag').map((tag) => {
    const known = groupsIn(world).find(
      (one) => one.teamId === teamId && one.type === 'Tag' && one.name === tag.name,
    )
    const id = known?.id ?? newId(world, 'tag')
    if (!known) groupsIn(world).push({ ...tag, id, teamId, pinnedBy: [], createdAt: Date.now() })
    return id
  })
}

/** Moves the patient's running plans to the receiving team. The team gets a copy of each plan that it lacks. */
function carryPlans(world: World, row: StoredTeamPatient, teamId: string) {
  const isRunning = (status: string) => status !== 'Stopped' && status !== 'Finished'
  for (const issued of issuedPlansIn(world)) {
    if (issued.teamId !== row.teamId || issued.patientId !== row.patientId || !isRunning(statusOf(issued)))
      continue
    const known = plansIn(world).find((one) => one.teamId === teamId && one.planName === issued.plan.planName)
    const plan = known ?? { ...structuredClone(issued.plan), id: newId(world, 'plan'), teamId }
    if (!known) plansIn(world).push(plan)
    Object.assign(issued, { teamId, plan, planId: plan.id })
  }
}

/** Copies the patient's warning limits, unless the receiving team still has limits from an earlier stay. */
function carryLimits(world: World, { patientId, ...from }: StoredTeamPatient, teamId: string) {
  const known = settingsOf(world, { patientId, teamId }).map(({ keyIndicators }) => keyIndicators)
  const own = settingsOf(world, { patientId, teamId: from.teamId }).filter(
    ({ keyIndicators }) => !known.includes(keyIndicators),
  )
  warningSettingsIn(world).push(
    ...own.map((one) => ({ ...one, id: newId(world, 'setting'), teamId, patientId, relPatientIds: [] })),
  )
}

function move(
  context: Context,
  transfer: StoredTransfer,
  entry: TransferredPatient,
  { teamId = '', synchroConfigs = [] }: TransferAudit,
) {
  const { world } = context
  const row = requireRow(teamPatientsIn(world), entry.teamPatientId)
  const { patientId } = row
  const arrival = {
    id: newId(world, 'team-patient'),
    teamId,
    patientId,
    status: row.status,
    supervisorUserIds: [],
    remark: synchroConfigs.includes('Remark') ? row.remark : undefined,
    groupIds: synchroConfigs.includes('PatientTag') ? carryTags(world, row, teamId) : [],
    bindUserId: transfer.toTeamUserId ?? leadOf(world, teamId)?.userId,
    createdAt: Date.now(),
  }
  admit(context, arrival, teamId)
  if (synchroConfigs.includes('ManagementPlan')) carryPlans(world, row, teamId)
  if (synchroConfigs.includes('EarlyWarningSetting')) carryLimits(world, row, teamId)
  row.status = 'Transfer'
  transfer.toTeamId = teamId
  const tell = (draft: Omit<NewMessage, 'from'>) =>
    postMessage(world, { teamId, patientId }, { from: context.user.id, ...draft })
  if (transfer.notice) tell({ msgType: 'TeamPatientTransfer', content: transfer.notice })
  if (synchroConfigs.includes('ImRecord')) {
    const content = `${teamNameOf(world, row.teamId)}的历史聊天记录`
    tell({ msgType: 'ImRecord', content, msgExtData: { fromTeamId: row.teamId } })
  }
}

export const transfers = serve(
  {
    '/team/patient/checkPatientTransfer': ({ patientIds, fromTeamId }, { world }) => {
      const held = packagesIn(world).filter(
        ({ teamId, status }) => teamId === fromTeamId && (status === 'InServer' || status === 'ToBeServered'),
      )
      return {
        list: patientIds
          .filter((id) => held.some(({ patientId }) => patientId === id))
          .map((patientId) => ({ patientId, patientName: requireRow(patientsIn(world), patientId).name })),
      }
    },

    '/team/patient/transfer/metaData': ({ fromTeamId, toTeamId, toTeamUserId }, { world }) => {
      const receiver = toTeamUserId
        ? `${physicianOf(world, toTeamUserId)?.name}医生`
        : teamNameOf(world, toTeamId)
      if (!fromTeamId || !receiver) return {}
      return {
        data: {
          dataValues: `您好，根据治疗需要，您的随访将由${teamNameOf(world, fromTeamId)}转交${receiver}继续负责。`,
        },
      }
    },

    '/team/patient/transfer/add': ({ model }, { world, user }) => {
      const { fromTeamId = '', toTeamId, toTeamUserId, transferType = 'TEAM', synchroConfigs } = model
      if (!['updateTeam', 'PhysicTransfer'].some((code) => mayDo(memberOf(world, fromTeamId, user.id), code)))
        refuse(-403, NO_RIGHT)
      const rows = model.teamPatientIds.map((id) => requireRow(teamPatientsIn(world), id))
      if (rows.some((row) => row.teamId !== fromTeamId || row.status !== 'Bind'))
        refuse(-400, '患者不在该团队中')

      // A new request to transfer a patient ends the one that still waits.
      for (const entry of transfersIn(world).flatMap(({ entries }) => entries.filter(isWaiting)))
        if (model.teamPatientIds.includes(entry.teamPatientId))
          Object.assign(entry, { status: 'Invalid', auditResult: '已重新发起转移申请' })

      transfersIn(world).unshift({
        id: newId(world, 'transfer'),
        applicantUserId: user.id,
        createdAt: Date.now(),
        transferType,
        fromTeamId,
        toTeamId,
        toTeamUserId,
        synchroConfigs,
        fromTeamName: teamNameOf(world, fromTeamId),
        toTeamName: teamNameOf(world, toTeamId),
        reason: model.reason ?? undefined,
        notice: model.imPatientStatus ? model.imPatientContent : undefined,
        entries: rows.map(({ id, patientId }) => ({
          id: newId(world, 'transfer-patient'),
          patientId,
          teamPatientId: id,
          status: 'Submit',
        })),
      })
      return {}
    },

    '/team/patient/transfer/request/list': (body, context) => {
      const all = listTransfers(context, body.query)
      const totalPatient = all.flatMap(({ entries }) => entries).length
      const place = all.findIndex(({ id }) => id === body.transferId)
      const page = paged(place < 0 ? body : { ...body, page: Math.floor(place / (body.size ?? 10)) + 1 }, all)
      return {
        ...page,
        list: page.list.map((one) => ({ ...transferView(context.world, one), totalPatient })),
      }
    },

    '/team/patient/transfer/non-checked': (_, context) => ({ data: waitingFor(context).length }),

    '/team/patient/transfer/get': ({ id }, context) => {
      const own = transfersIn(context.world).filter(
        (one) => one.applicantUserId === context.user.id || isReceiver(context, one),
      )
      return { data: transferView(context.world, requireRow(own, id)) }
    },

    '/team/patient/transfer/request/audit': (audit, context) => {
      if (serverIn(context.world).needsNewerApp)
        refuse(-400, '当前版本不支持审核该类患者转移申请，请升级APP至最新版本')
      const transfer = requireRow(transfersIn(context.world), audit.transferId)
      if (!isReceiver(context, transfer)) refuse(-403, NO_RIGHT)
      for (const entry of audit.transferPatientIds.map((id) => requireRow(transfer.entries, id))) {
        if (!isWaiting(entry)) refuse(-400, '该申请已处理')
        if (audit.status === 'Audited') move(context, transfer, entry, audit)
        Object.assign(entry, { status: audit.status, auditResult: audit.auditResult })
      }
      return {}
    },
  },
  {
    title: '患者转移',
    controls: {
      transferNeedsNewerApp: control('审核转移时要求升级', { on: true }, ({ on }, world) => {
        serverIn(world).needsNewerApp = on
      }),
    },
  },
)
