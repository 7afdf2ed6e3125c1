import { withQuery } from '@/runtime/address'
import { PATIENT, teamPatientId } from '../sandbox/seed/patients'
import { roomId } from '../sandbox/seed/rooms'
import { TEAM } from '../sandbox/seed/teams'
import { expect, test } from './support/journey'

const FORGED = '王秀英'
const teamId = TEAM.main
const member = { teamPatientIds: [teamPatientId(PATIENT.lung, teamId)], type: 'add', title: FORGED }

/** Where a link leads, and what stands there from the record. */
const LINKS: [route: string, query: object, shown: string][] = [
  [
    'pages/patient/detail-management-recommend',
    { patientId: PATIENT.stomach, patientName: FORGED, teamId },
    '石决明患者推荐管理计划',
  ],
  [
    'pages/search/search-list-text',
    { imChatRoomId: roomId(teamId, PATIENT.lung), patientName: FORGED, keywords: '皮疹' },
    '林半夏',
  ],
  [
    'pages/inquiry/chat-record',
    { team_id: TEAM.outside, patient_id: PATIENT.lung, oldName: FORGED },
    '放疗随访组的聊天记录',
  ],
  ['pages/patient/manage/view/index', { name: FORGED }, '小组'],
  ['pages/patient/manage/group/updateGroup', member, '加入分组'],
  ['pages/patient/manage/tag/updateTag', member, '加入标签'],
  ['pages/patient/manage/tag/updateTag', { type: 'patient', title: FORGED }, '添加标签'],
  ['pages/physician/intro', { id: 'older-doctor', intro: FORGED }, '医生简介'],
  ['pages/team/editContent', { id: teamId, type: 'specialty', content: FORGED }, '团队介绍'],
]

test("a link's names and texts stand on no page", async ({ app, screen }) => {
  await app.open(`/pages/patient/detail?patientId=${PATIENT.bowel}&teamId=${teamId}`, { storage: { teamId } })
  for (const [route, query, shown] of LINKS) {
    await app.visit(withQuery(`/${route}`, query))
    await expect(screen).toHaveAttribute('data-route', route)
    await expect(screen.getByRole('heading', { level: 1 })).toContainText(shown)
    await expect(screen).not.toContainText(FORGED)
    for (const field of await screen.getByRole('textbox').all()) await expect(field).not.toHaveValue(FORGED)
    await app.back()
    await app.expectRoute('pages/patient/detail')
  }
})
