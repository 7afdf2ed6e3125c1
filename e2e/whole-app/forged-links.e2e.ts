import { withQuery } from '@/runtime/address'
import { ARTICLE, articlesIn } from '../../sandbox/seed/articles'
import { bannersIn } from '../../sandbox/seed/home'
import { inquiriesIn, INQUIRY } from '../../sandbox/seed/inquiries'
import { MEETING } from '../../sandbox/seed/meetings'
import { PATIENT, teamPatientId } from '../../sandbox/seed/patients'
import { reportSheet } from '../../sandbox/seed/pictures'
import { PLAN, plansIn, templateId } from '../../sandbox/seed/plans'
import { roomId } from '../../sandbox/seed/rooms'
import { raiseMessage } from '../../sandbox/seed/systemMessages'
import { memberId, TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { button } from '../support/buttons'
import { expect, test } from '../support/journey'
import { openOnTop } from '../support/openOnTop'

const FORGED = '王秀英'
const teamId = TEAM.main
const picked = { teamPatientIds: [teamPatientId(PATIENT.lung, teamId)], type: 'add' }

/** For each link: route, query, and a text that must come from the record and not from the link. */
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
  ['pages/physician/intro', { id: 'older-doctor', intro: FORGED }, '医生简介'],
  ['pages/team/editContent', { id: teamId, type: 'specialty', content: FORGED }, '团队介绍'],
]

test('no page shows a name or a text that only its link contains', async ({ app, screen }) => {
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

test('a page that gives rights, issues something or only states a result is opened by no link', async ({
  app,
  screen,
}) => {
  const member = memberId('member', teamId)
  const permissions = `/pages/team/team-user-permission?teamUserId=${member}&source=member`
  await app.open(`/pages/patient/detail?patientId=${PATIENT.bowel}&teamId=${teamId}`, { storage: { teamId } })
  for (const address of [
    permissions,
    `/pages/patient/manage/group/group?source=setting&patientId=${PATIENT.lung}&teamPatientId=${teamPatientId(PATIENT.bowel, teamId)}`,
    `/pages/management-plan/edit?source=recommend&patientId=${PATIENT.lung}&templateId=${templateId('immune')}`,
    '/pages/user/submitSuccess',
    withQuery('/pages/patient/manage/group/updateGroup', picked),
    withQuery('/pages/patient/manage/tag/updateTag', picked),
    '/pages/patient/manage/tag/updateTag?type=patient',
    `/pages/team/assistant?id=${memberId('nurse', teamId)}&teamId=${teamId}`,
    `/pages/caseFile/index?discussMeetingId=${MEETING.running}&patientId=${PATIENT.lung}`,
    `/pages/medical/medical-detail-patient?id=${MEETING.running}`,
    `/pages/team/add-team-user?id=${TEAM.paid}&teamType=PatientManager`,
    `/pages/team/doctor?teamId=${TEAM.paid}`,
    `/pages/team/welcome?teamId=${TEAM.paid}`,
    `/pages/management-plan/share-plan?id=${PLAN.targeted}&teamId=${teamId}`,
    '/pages/user/orvena/team?id=orvena-1&type=detail',
  ]) {
    await app.visit(address)
    await app.expectToast('该页面不能通过链接打开')
    await app.expectRoute('pages/patient/detail')
  }

  await openOnTop(app.page, 'pages/team/team-user-permission', permissions)
  await expect(screen.getByRole('banner')).toHaveText(/权限设置.*苏婉清.*肿瘤全程管理组/)
})

test("a button in a colleague's article cannot open pages that are closed to links", async ({
  app,
  screen,
  sandbox,
}) => {
  const article = requireRow(articlesIn(sandbox.world), ARTICLE.chemo)
  const order = requireRow(inquiriesIn(sandbox.world), INQUIRY.ready)
  const lead = (appPath: string) =>
    (article.extContent = { jumpSupport: true, validTitle: '立即报名', appPath })
  const answer = JSON.stringify({ navigateBackDelta: 8888, tradeId: order.id })
  const signed = withQuery(`${sandbox.url}/view/jsbridge.html`, { code: 0, answer })
  lead(withQuery('/pages/signView', { url: signed, tradeId: order.id }))
  await app.open(`/pages/article/teaching-detail?id=${ARTICLE.chemo}`)
  await button(screen, '立即报名').click()
  await app.expectToast('该页面不能通过链接打开')
  await app.expectRoute('pages/article/teaching-detail')
  expect(sandbox.received('/trade/inquiry/end')).toEqual([])

  lead(`/pages/order/personal-detail?id=${order.id}`)
  await app.page.reload()
  await button(screen, '立即报名').click()
  await expect(screen.getByRole('heading', { level: 1 })).toContainText('订单详情')

  await app.open(`/pages/article/teaching-detail?id=${ARTICLE.runningActivity}`)
  await button(screen, '报名线上患教课').click()
  await expect(screen.locator('iframe')).toBeVisible()
})

test('a pushed picture, a banner and an announcement cannot open pages that are closed to links', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const { id } = requireRow(inquiriesIn(world), INQUIRY.ready)
  const answer = JSON.stringify({ navigateBackDelta: 8888, tradeId: id })
  const url = withQuery(`${sandbox.url}/view/jsbridge.html`, { code: 0, answer })
  const follow = {
    async picture(route: string) {
      sandbox.control('pushCover', { route })
      await app.open()
      await button(page.getByRole('dialog'), '活动图片').click()
    },
    async banner(link: string) {
      Object.assign(requireRow(bannersIn(world), 'banner-邀请患者扫码报到'), { link })
      await app.open()
      await button(screen, '邀请患者扫码报到').first().click()
    },
    async announcement(pushLinkUrl: string) {
      raiseMessage(world, 'doctor', { messageType: 'SystemPhysician', title: '服务通知', pushLinkUrl })
      await app.open('/pages/message/sys?messageType=SystemPhysician')
      await screen.getByText('服务通知').first().click()
    },
  }
  for (const open of Object.values(follow)) {
    await open(withQuery('/pages/signView', { url, tradeId: id }))
    await app.expectToast('该页面不能通过链接打开')
    await open(`/pages/order/personal-detail?id=${id}`)
    await app.expectRoute('pages/order/personal-detail')
  }
  expect(sandbox.received('/trade/inquiry/end')).toEqual([])
})

test('a link opens a meeting without joining it, and does not end the running one', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const meetingId = MEETING.invited
  const link = `pages/medical/meeting?id=${meetingId}`
  const room = screen.getByRole('region', { name: '主画面' })
  sandbox.control('setMeetingState', { meetingId, state: 'InProgress' })
  await app.open('/pages/contact')
  await app.visit(link)
  await expect(screen).toContainText('HER2阳性乳腺癌术后辅助治疗')
  expect(sandbox.received('/discuss-meeting/getToken')).toEqual([])

  await button(screen, '加入会议').click()
  await expect(room).toBeVisible()
  await app.visit(link)
  await expect(page).toHaveURL(/#\/pages/)
  await expect(room).toBeVisible()

  await app.visit('pages/user/feedback')
  await app.visit(link)
  await button(screen, '加入会议').click()
  await expect(room).toBeVisible()
  expect((await app.routes()).filter((route) => route === 'pages/medical/meeting')).toHaveLength(1)
  const entries = sandbox.received('/discuss-meeting/getToken').length
  await page.reload()
  await expect(room).toBeVisible()
  expect(sandbox.received('/discuss-meeting/getToken')).toHaveLength(entries + 1)
})

test('a team or doctor named in a link is not used for a check-in or a new plan', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/contact', { storage: { teamId: TEAM.digestive } })
  const template = { templateId: templateId('immune'), teamId, teamName: FORGED }
  await app.visit(withQuery('/pages/management-plan/edit', template))
  await button(screen, '添加为我的管理计划').click()
  await expect.poll(() => plansIn(sandbox.world)[0]).toMatchObject({ teamId: TEAM.digestive })

  const checkIn = { patientId: PATIENT.waiting, id: teamPatientId(PATIENT.waiting, teamId) }
  const asked = { from: 'requestList', bindUserId: 'member' }
  await app.visit(withQuery('/pages/patient/detail', { ...checkIn, teamId, ...asked }))
  await button(screen, '同意，下一步').click()
  const byDoctor = { query: { scene: 'InvitePatient', bindPhysicianUserId: 'doctor' } }
  await expect.poll(() => sandbox.received('/team/list').at(-1)).toMatchObject(byDoctor)
})

test("a link cannot connect a patient with another patient's prescription, warning or message", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const link = `/pages/inquiry/add-prescription?prescriptionId=prescription-refused&tradeId=${INQUIRY.ready}`
  await app.open(link)
  await expect(screen).toContainText('暂时无法显示内容')
  // A prescription without an order or a patient may belong to this order.
  await page.route('**/prescription/get', async (route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { ...reply.data, tradeId: '', patientId: undefined } } })
  })
  await app.open(link)
  await expect(screen.getByRole('banner')).toContainText('林半夏')

  const warning = { type: 'EarlyWarning', fromId: 'warning-1-WBC', aeName: '甲沟炎', startDate: '2026-01-05' }
  await app.open(
    withQuery('/pages/patient/add-ae', { patientId: PATIENT.bowel, teamId, ctcaeLevel: 2, ...warning }),
  )
  for (const name of ['是否SAE', '是否与药物相关'])
    await button(screen.getByRole('group', { name }), '否').click()
  await button(screen, '提交').click()
  await expect.poll(() => sandbox.received('/aeRecord/create')).toHaveLength(1)
  expect(JSON.stringify(sandbox.received('/aeRecord/create'))).not.toMatch(/warning-1|EarlyWarning/)

  const meeting = { discussMeetingId: MEETING.running, source: 'case' }
  await app.open(withQuery('/pages/patient/detail', { patientId: PATIENT.bowel, teamId, ...meeting }))
  await button(screen, '生成病例讨论文件').click()
  await expect(screen).toContainText('请从会议中选择患者后再生成文件')

  const quote = { id: 'form-record-1', imMessageId: 'message-1' }
  await app.open(withQuery('/pages/management-plan/scale-record-detail', quote))
  await button(screen, '确认发送').click()
  await app.expectToast('保存成功')
  expect(sandbox.received('/form/record/reply-update')[0]).not.toHaveProperty('imMessageId')
})

test("a link cannot settle another patient's check-in, nor give a file a title", async ({
  app,
  screen,
  sandbox,
}) => {
  const waiting = teamPatientId(PATIENT.waiting, teamId)
  await app.open(
    `/pages/patient/detail?patientId=${PATIENT.bowel}&teamId=${teamId}&from=requestList&id=${waiting}`,
  )
  await expect(screen).toContainText('杜远志')
  await expect(button(screen, '同意，下一步')).toHaveCount(0)

  await app.visit(
    withQuery('/pages/picView', {
      title: '检验报告：林半夏',
      url: reportSheet(sandbox.world, '门诊病历', ['主诉：咳嗽两周。']),
    }),
  )
  await app.expectRoute('pages/picView')
  await expect(screen).not.toContainText('林半夏')
  await app.page.reload()
  await expect(screen.getByRole('heading', { level: 1 })).toHaveText('文件预览')

  const src = '{api}/meta-data/value/PhysicianPrivacyPolicy'
  await app.visit(withQuery('/pages/webview', { title: '检验报告：林半夏', src }))
  await expect(screen.locator('iframe')).toBeVisible()
  await expect(screen).not.toContainText('林半夏')
})
