import { afterAll, expect, test } from 'vitest'
import type { BodyOf, Path, WireReplyOf } from '@/common/server/endpoints'
import type { TeamQuery } from '@/common/team'
import type { TeamPatient, TeamPatientQuery } from '@/features/patients/api'
import { addressOf } from './engine/addresses'
import { daysAgo, timeText } from './seed/dates'
import { groupId } from './seed/patientGroups'
import { PATIENT, patientsIn } from './seed/patients'
import { roomId } from './seed/rooms'
import { TEAM } from './seed/teams'
import { startSandbox } from './server'

const sandbox = await startSandbox()
afterAll(() => sandbox.close())

async function call<P extends Path>(path: P, body: BodyOf<P>, user = 'doctor'): Promise<WireReplyOf<P>> {
  const headers = { 'X-Access-Token': sandbox.signIn(user).token }
  const reply = await fetch(sandbox.url + addressOf(path), {
    method: 'POST',
    headers,
    body: JSON.stringify(body),
  })
  return reply.json()
}

async function list(query: TeamPatientQuery, user?: string, page = 1): Promise<TeamPatient[]> {
  const { list: rows = [], next_page } = await call('/team/patient/list', { page, size: 50, query }, user)
  return next_page ? [...rows, ...(await list(query, user, page + 1))] : rows
}

test('no two patients share a name', () => {
  const names = patientsIn(sandbox.world).map((patient) => patient.name)
  expect(new Set(names).size).toBe(names.length)
})

const lastWeek = timeText(daysAgo(7))

test.each<[TeamPatientQuery, (row: TeamPatient) => unknown]>([
  [{ teamId: TEAM.paid }, (row) => row.teamId === TEAM.paid],
  [{ statusList: ['Transfer', 'UnBind'] }, (row) => row.status === 'Transfer' || row.status === 'UnBind'],
  [{ keyWords: '半夏' }, (row) => row.patientId === PATIENT.lung],
  [{ isDeath: true }, (row) => row.patient?.isDeath],
  [{ diseases: ['胃癌'] }, (row) => row.patient?.disease === '胃癌'],
  [{ patientGroupIds: ['0'] }, (row) => !row.patientGroupNames?.length],
  [
    { patientTagIds: [groupId('watched', TEAM.main)] },
    (row) => row.teamId === TEAM.main && row.patientTagNames?.includes('重点关注'),
  ],
  [{ tagGroups: [{ tagGroupId: 'gene', tagIds: ['EGFR'] }] }, (row) => row.patient?.tnm === 'T2aN2M1a'],
  [
    { tagGroups: [{ tagGroupId: 'patientBindTime', startTime: lastWeek }] },
    (row) => (row.auditTime ?? '') >= lastWeek,
  ],
  [
    {
      tagGroups: [
        { tagGroupId: 'sexList', tagIds: ['Man'] },
        { tagGroupId: 'ageRange', ageBegin: 65, ageEnd: null },
      ],
    },
    ({ patient }) => patient?.sex === 'Man' && (patient.age ?? 0) >= 65,
  ],
])('the patient list narrows by %j', async (query, fits) => {
  const expected = (await list({})).filter(fits)
  expect(expected).not.toEqual([])
  expect(await list(query)).toEqual(expected)
})

test("another team's patients are not listed, but one can be looked up", async () => {
  expect(await list({ teamId: TEAM.outside })).toEqual([])
  expect(await list({ teamId: TEAM.outside, patientId: PATIENT.unbound, supportDeleted: true })).toHaveLength(
    1,
  )
})

test.each<[string, TeamQuery, string[] | null, string[]]>([
  ['doctor', { teamFromType: 'join' }, null, [TEAM.joined, TEAM.noRole, TEAM.leaderless, TEAM.mdtJoined]],
  [
    'doctor',
    { teamType: 'PatientManager' },
    ['updateTeam'],
    [TEAM.main, TEAM.paid, TEAM.digestive, TEAM.empty],
  ],
  ['dataManager', { teamTypes: ['DataManage'] }, null, [TEAM.dataManage]],
  ['teamless', {}, null, []],
])('the teams of %s for %j and %j', async (user, query, teamPermissionList, ids) => {
  const reply = await call('/team/list', { page: 1, size: 50, query, teamPermissionList }, user)
  expect((reply.list ?? []).map((team) => team.id)).toEqual(ids)
})

test('counts follow the data', async () => {
  const waiting = await list({ statusList: ['Init'] })
  expect(await call('/team/stats', { teamId: '' })).toMatchObject({ patientApplyCount: waiting.length })

  const unread = async (body: BodyOf<'/im/get-unread'>) =>
    (await call('/im/get-unread', body)).unReadTotal ?? 0
  const supervised = await unread({ allTeam: false })
  expect(await unread({ allTeam: true })).toBeGreaterThan(supervised)
  expect(await unread({ allTeam: false, patientMsgUnRead: true })).toBeLessThan(supervised)
})

test('a patient who comes back finds the remark, groups and tags of the team', async () => {
  const ofTeam = async (teamId: string) =>
    (await list({ teamId, patientId: PATIENT.bowel, statusList: ['Bind', 'Transfer'] }))[0]
  const { remark, patientGroupNames, patientTagNames } = (await ofTeam(TEAM.main)) ?? {}
  expect(remark && patientGroupNames?.length && patientTagNames?.length).toBeTruthy()

  for (const [fromTeamId, toTeamId] of [
    [TEAM.main, TEAM.digestive],
    [TEAM.digestive, TEAM.main],
  ] as const) {
    const teamPatientIds = [(await ofTeam(fromTeamId))?.id ?? '']
    await call('/team/patient/transfer/add', {
      model: {
        fromTeamId,
        toTeamId,
        teamPatientIds,
        patientIds: [PATIENT.bowel],
        transferType: 'TEAM',
        synchroConfigs: [],
        imPatientStatus: false,
        imPatientContent: '',
        reason: null,
        applicantUserId: null,
      },
    })
    const query = { transferListType: 'NEED', status: 'Submit' } as const
    const [transfer] =
      (await call('/team/patient/transfer/request/list', { page: 1, size: 1, query })).list ?? []
    await call('/team/patient/transfer/request/audit', {
      transferId: transfer?.id ?? '',
      transferPatientIds: transfer?.patientRelModels?.map(({ id }) => id) ?? [],
      status: 'Audited',
      auditResult: '',
      teamId: toTeamId,
    })
  }
  expect(await ofTeam(TEAM.main)).toMatchObject({
    status: 'Bind',
    remark,
    patientGroupNames,
    patientTagNames,
  })
})

test('the chat names those who supervise the patient, also after the team has changed that for all', async () => {
  const teamId = TEAM.digestive
  const setForAll = (isAllMemberSupervisor: boolean, supervisorUserIds: string[] = []) =>
    call('/team/supervisorSetting/update', {
      teamId,
      isAllMemberSupervisor,
      supervisorUserIds,
      isUpdatePrevious: true,
    })
  const [row] = await list({ teamId })
  const imChatroomId = roomId(teamId, row?.patientId)
  const isForAll = async () =>
    (await call('/im/supervisorSetting/get', { imChatroomId })).data?.isAllMemberSupervisor
  const heardBy = (userId: string) =>
    list({ teamId, patientId: row?.patientId, isMeSupervisor: true }, userId)

  await setForAll(true)
  await call('/team/user/add', {
    model: { teamId, teamUserModelList: [{ userId: 'nurse', role: ['Doctor'] }] },
  })
  expect(await isForAll()).toBe(true)
  expect(await heardBy('nurse')).toHaveLength(1)

  await call('/im/supervisorSetting/update', {
    imChatroomId,
    isAllMemberSupervisor: true,
    supervisorUserIds: [],
  })
  await setForAll(false, ['doctor'])
  expect(await isForAll()).toBe(false)
  expect(await heardBy('nurse')).toEqual([])
})
