import type { Path } from '@/common/server/endpoints'
import { withQuery } from '@/runtime/address'
import type { Route } from '@/urls/pageTable'
import { teamPatientView } from '../../sandbox/patients'
import { adverseEventsIn } from '../../sandbox/seed/adverseEvents'
import { CONSULTATION } from '../../sandbox/seed/consultations'
import { issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { MEETING } from '../../sandbox/seed/meetings'
import { PACKAGE } from '../../sandbox/seed/packages'
import { PATIENT, teamPatientId, teamPatientOf } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM, teamsIn } from '../../sandbox/seed/teams'
import { SETTING } from '../../sandbox/seed/warnings'
import type { App, Start } from '../support/app'
import { answer, pickFromMenu, tap, tapLast } from '../support/buttons'
import { expect, test } from '../support/journey'
import { loseReply, refuseAsDone } from '../support/network'
import { openOnTop } from '../support/openOnTop'
import { patientPage } from '../support/patientPage'
import { tickPatients } from '../support/patientPicker'
import { secondPhone } from '../support/phones'
import { shownOn } from '../support/shown'

interface Case extends Start {
  what: string
  address: string
  path: Path
  act: (app: App) => Promise<unknown>
  /** Whether a colleague may have done the same before. */
  isShared?: boolean
  /** Whether the popup asks before it gives up its text. */
  isAsking?: boolean
}

const withPlans = patientPage(PATIENT.lung, { source: 'patientList', current: '0' })
const inMain: Start = { storage: { teamId: TEAM.main } }

const CASES: Case[] = [
  {
    what: 'a package is confirmed',
    isShared: true,
    address: `/pages/order/follow-detail?id=${PACKAGE.unconfirmed}`,
    path: '/trade/action',
    async act(app) {
      await tap(app.screen, /^确认/)
      await answer(app, '确认')
    },
  },
  {
    what: 'a package is confirmed in the list',
    address: '/pages/order/list?current2=2',
    path: '/trade/action',
    async act(app) {
      await tap(app.screen.getByRole('article').first(), '确认订单')
      await answer(app, '确认')
    },
  },
  {
    what: 'a check-in is refused in the list',
    isShared: true,
    address: '/pages/patient/request-list',
    path: '/team/patient/request/audit',
    async act(app) {
      await app.screen.getByRole('checkbox', { name: '金樱子' }).click()
      await tap(app.screen, '拒绝')
      await answer(app, '确定')
    },
  },
  {
    what: 'a check-in is refused on its own page',
    address: `/pages/patient/request-detail?teamPatientId=${teamPatientId(PATIENT.waiting, TEAM.main)}`,
    path: '/team/patient/request/audit',
    async act(app) {
      await tap(app.screen, '拒绝')
      await answer(app, '确定')
    },
  },
  {
    what: "a check-in is passed on the patient's page",
    address: patientPage(PATIENT.waiting, { from: 'requestList' }),
    path: '/team/patient/request/audit',
    async act(app) {
      await tap(app.screen, '同意，下一步')
      await tap(app.screen, /管理团队/)
      await app.screen.getByRole('option', { name: '肿瘤全程管理组(默认)' }).click()
      await tap(app.screen, '确认通过')
    },
  },
  {
    what: 'a transfer is refused',
    isShared: true,
    address: '/pages/team/transfer/transfer-request?current=1',
    path: '/team/patient/transfer/request/audit',
    async act(app) {
      await tap(app.screen.getByRole('listitem', { name: '韩杜仲' }), '拒绝')
      await app.screen.getByRole('textbox').fill('病情不在本组范围')
      await answer(app, '确定')
    },
  },
  {
    what: 'warnings are known',
    address: '/pages/patient/warning-record?allTeam=true',
    path: '/earlyWarningRecord/status/update',
    act: ({ screen }) => tap(screen.getByRole('article', { name: '白玉竹' }), '知道了'),
  },
  {
    what: 'a warning is deleted',
    isShared: true,
    address: `/pages/patient/warning/view?id=${SETTING.platelets}&patientId=${PATIENT.lung}`,
    path: '/earlyWarningSetting/delete',
    ...inMain,
    async act(app) {
      await pickFromMenu(app.screen, '更多', '删除')
      await answer(app, '确定')
    },
  },
  {
    what: 'a plan is paused',
    address: withPlans,
    path: '/management-plan/patient/update-pause-status',
    act: ({ screen }) => pickFromMenu(screen, '计划操作', '暂停'),
  },
  {
    what: 'a plan is ended',
    isShared: true,
    address: withPlans,
    path: '/management-plan/patient/update-stop-status',
    async act(app) {
      await pickFromMenu(app.screen, '计划操作', '终止')
      await answer(app, '确定终止')
    },
  },
  {
    what: "a plan's task is sent",
    address: withPlans,
    path: '/management-plan/patient/task/resend',
    async act(app) {
      await tapLast(app.screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' }), '发送')
      await answer(app, '确定')
    },
  },
  {
    what: 'a return is confirmed',
    address: withPlans,
    path: '/management-plan/patient/task/back-hospital/confirm',
    act: ({ screen }) =>
      tapLast(screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' }), '确认发送'),
  },
  {
    what: 'a remark is given to a node',
    address: withPlans,
    path: '/management-plan/patient/node/remark/add',
    async act(app) {
      const node = app.screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' })
      await pickFromMenu(node, '节点操作', '备注')
      await app.screen.getByRole('textbox', { name: '备注' }).fill('加查肝功能')
      await answer(app, '确定')
    },
  },
  {
    what: "a patient's plan is deleted",
    address: `/pages/patient/management/edit?id=${issuedPlanId(PLAN.targeted, PATIENT.lung)}`,
    path: '/management-plan/patient/delete-plan',
    ...inMain,
    async act(app) {
      await tap(app.screen, '删除管理计划')
      await answer(app, '确定')
    },
  },
  {
    what: 'an MDT report is saved',
    address: `/pages/order/diagnosticReport?tradeId=${CONSULTATION.report}&fillInType=ReportToBeFilled&currentIsTeamAdmin=1`,
    path: '/tradeDiagnosisReport/mdt/saveOrUpdate',
    async act({ screen }) {
      await screen.getByLabel('会诊诊断总结').fill('右肺腺癌')
      await tap(screen, '保存')
    },
  },
  {
    what: 'an MDT opinion is given',
    isShared: true,
    address: `/pages/order/diagnosticReport?tradeId=${CONSULTATION.opinions}&fillInType=OpinionToBeFilled&currentIsTeamAdmin=0`,
    path: '/trade/saveMdtConsultationOpinion',
    as: 'colleague-1',
    async act(app) {
      await app.screen.getByRole('textbox').last().fill('同意手术')
      await tap(app.screen, '保存')
      await answer(app, '保存')
    },
  },
  {
    what: 'the reception settings are saved',
    address: '/pages/user/onlineReceive',
    path: '/team/update',
    storage: { isRecordComplete: 1 },
    async act({ screen }) {
      await screen.getByLabel('个人介绍').fill('从医二十年')
      await tap(screen, '保存')
    },
  },
  {
    what: 'a follow-up package is changed',
    address: '/pages/user/onlineReceive?current=0&state={"current":2}',
    path: '/physicianReception/followupSetting',
    storage: { isRecordComplete: 1 },
    async act({ screen }) {
      await screen.getByLabel('回复时效').fill('6')
      await tap(screen, '保存')
      await tap(screen, '确认修改')
    },
  },
  {
    what: "a clinic's settings are saved",
    address: '/pages/team/user-list',
    path: '/team/update',
    storage: { teamId: TEAM.personal },
    async act({ screen }) {
      await screen.getByLabel('问诊价格').fill('70')
      await tap(screen, '保存')
    },
  },
  {
    what: 'a member leaves a team',
    address: '/pages/team/user-list',
    path: '/team/user/delete',
    ...inMain,
    async act(app) {
      await tap(app.screen, '删除苏婉清')
      await answer(app, '确定')
    },
  },
  {
    what: 'a certification is withdrawn',
    address: '/pages/user/userInfo?from=Submit',
    path: '/physicianTemp/certificationCancel',
    as: 'refused',
    async act(app) {
      await tap(app.screen, '撤销认证')
      await answer(app, '继续撤销')
    },
  },
  {
    what: "a template's question is set",
    isAsking: true,
    address: '/pages/user/orvena/index',
    path: '/orvenaReplyTemplate/update',
    async act(app) {
      await tap(app.screen, '请设置问题描述')
      await app.screen.getByRole('textbox', { name: '问题描述' }).fill('皮疹怎么办')
      await answer(app, '确定')
    },
  },
  {
    what: 'an event turns out not to come from a drug',
    address: `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`,
    path: '/aeRecord/update',
    async act(app) {
      await tap(app.screen.getByRole('group', { name: '是否与药物相关' }), '否')
      await tap(app.screen, '提交')
    },
  },
  {
    what: 'a limit is set for another patient too',
    address: withQuery('/pages/patient/warning/edit', { info: { id: SETTING.marker, edit: true } }),
    path: '/earlyWarningSetting/update',
    async act(app) {
      await tap(app.screen, '添加患者')
      await tickPatients(app, '沈南星')
      await tap(app.screen, /^确定/)
      await tap(app.screen, '保存')
    },
  },
  {
    what: 'a meeting is cancelled',
    address: `/pages/medical/medical-detail?id=${MEETING.planned}`,
    path: '/discuss-meeting/cancel',
    async act(app) {
      await pickFromMenu(app.screen, '更多', '取消会议')
      await answer(app, '确定')
    },
  },
]

const LOST = { how: 'its reply is lost', answer: loseReply }
const LATE = { how: 'a colleague was quicker', answer: refuseAsDone }

for (const { what, address, path, act, isShared, isAsking, ...start } of CASES)
  for (const { how, answer: fail } of isShared ? [LOST, LATE] : [LOST])
    test(`${what}, but ${how}: the page shows what the server holds`, async ({
      app,
      browser,
      page,
      screen,
      sandbox,
    }) => {
      const route = address.slice(1).split('?')[0] as Route
      const openOn = async (phone: App) => {
        await phone.open('/pages/contact', start)
        await openOnTop(phone.page, route, address)
      }
      await openOn(app)
      await fail(page, path)
      await act(app)
      await expect.poll(() => sandbox.received(path)).toHaveLength(1)

      const other = await secondPhone(browser, sandbox)
      await openOn(other)
      const without = (parts: string[], others: string[]) => parts.filter((part) => !others.includes(part))
      await expect
        .poll(async () => {
          const [own, fresh] = await Promise.all([shownOn(screen), shownOn(other.screen)])
          return { stale: without(own, fresh), missing: without(fresh, own) }
        })
        .toEqual({ stale: [], missing: [] })

      // A popup closes without a question, and keeps its text.
      const popup = page.getByRole('dialog')
      if (await popup.count()) await app.back()
      if (isAsking) await answer(app, '放弃')
      await expect(popup).toHaveCount(0)
      await app.back()
      await app.expectRoute('pages/contact')
    })

test('a switch whose reply was lost shows what the server holds, and so does the next tap', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/favorite/target-id/update'
  await app.open('/pages/management-plan/scale-detail?id=form-rash', { storage: { teamId: TEAM.main } })
  await loseReply(page, path)
  await tap(screen, '移除我的量表')
  await app.expectToast('可能已提交成功')
  await expect(screen.getByRole('button', { name: '添加为我的量表' })).toBeVisible()

  // The page can't reload, and still offers to add the scale, which the server has added.
  await loseReply(page, path, () => sandbox.control('dropNext', { path: '/form/get' }))
  await tap(screen, '添加为我的量表')
  await app.expectToast('网络不稳定')
  await tap(screen, '添加为我的量表')
  await app.expectToast('取消成功')
})

test('a to-do whose answer got no reply leaves the list, and a second answer does not go out', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home/daily')
  const card = screen.getByRole('article', { name: '钱商陆' })
  await card.getByRole('button', { name: '不处理' }).click()
  await tap(screen, '患者失访')
  await loseReply(page, '/userBacklog/status')
  await tap(screen, '确定')
  await app.expectToast('可能已提交成功')
  await expect(card).toBeHidden()
  await tap(screen, '确定')
  await app.expectToast('该待办已有变化')
  await expect(screen.getByRole('dialog')).toBeHidden()
  expect(sandbox.received('/userBacklog/status')).toHaveLength(1)
})

test('a failed dismissal of a to-do is reported although another tab is open by then', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/home/consultation')
  let lose = () => {}
  const isLost = new Promise<void>((resolve) => (lose = resolve))
  await page.route('**/followup/physician/task/operate', async (route) => {
    await isLost
    await route.abort()
  })
  await screen.getByRole('article', { name: '林半夏' }).getByRole('button', { name: '不处理' }).click()
  await tap(screen, '是')
  await screen.getByRole('tab', { name: /个人问诊/ }).click()
  await expect(screen.getByRole('article', { name: '石决明' })).toBeVisible()
  lose()
  await app.expectToast('网络')
})

test('a plan whose reply was lost is issued once', async ({ app, page, screen, sandbox }) => {
  await app.open(patientPage(PATIENT.newcomer, { source: 'patientList', current: '0' }))
  await tapLast(screen, '自定义发放')
  await tapLast(screen, /选择管理计划/)
  await screen.getByRole('option', { name: /肿瘤术后康复随访计划/ }).click()
  await tapLast(screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  await loseReply(page, '/management-plan/patient/bind')
  await answer(app, '确定')
  await app.expectToast('可能已提交成功')
  // The patient's page shows the plan by now, and asks for its baseline.
  await expect(page.getByRole('dialog').last()).toContainText('未设置基线时间')
  await answer(app, '取消')
  await answer(app, '确定')
  await app.expectToast('夏青黛（39岁）已在执行该管理计划')
  const issued = issuedPlansIn(sandbox.world).filter(({ patientId }) => patientId === PATIENT.newcomer)
  expect(issued).toHaveLength(1)
})

test('a transfer whose reply was lost is applied for once', async ({ app, page, screen, sandbox }) => {
  const patient = teamPatientOf(sandbox.world, TEAM.main, PATIENT.stomach)!
  const teamPatients = JSON.stringify([teamPatientView(sandbox.world, patient)])
  const path = '/team/patient/transfer/add'
  await app.open('/pages/contact', { storage: { teamPatients } })
  const confirm = 'pages/patient/manage/team/confirm'
  const query = `transferType=TEAM&fromTeamId=${TEAM.main}&teamId=${TEAM.digestive}`
  async function fillIn() {
    await openOnTop(page, confirm, `/${confirm}?${query}`)
    await screen.getByLabel('转移原因').fill('消化道肿瘤组更合适')
  }
  const apply = () => tap(screen, '确认转移')
  await fillIn()
  await loseReply(page, path)
  await apply()
  await app.expectToast('申请成功')
  await app.expectRoute('pages/patient/list')
  expect(sandbox.received(path)).toHaveLength(1)

  // The transfer that waits was made without the patient's limits, so it isn't the one that is asked for now.
  await fillIn()
  await screen.getByRole('switch', { name: '自定义预警' }).click()
  sandbox.control('dropNext', { path })
  await apply()
  await app.expectToast('可能已提交成功')
})

test('a consulting room whose first save got no reply is corrected, not made twice', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const rooms = () => teamsIn(sandbox.world).filter(({ teamType }) => teamType === 'Personal')
  const before = rooms().length
  await app.open('/pages/user/onlineReceive', { as: 'colleague-5', storage: { isRecordComplete: 1 } })
  await screen.getByLabel('诊室名称').fill('韩医生的诊室')
  await screen.getByLabel('问诊价格').fill('80')
  await loseReply(page, '/team/add', () => sandbox.control('failNext', { path: '/user/current-get' }))
  await tap(screen, '保存')
  await app.expectToast('网络不稳定')
  await screen.getByLabel('问诊价格').fill('90')
  await tap(screen, '保存')
  await expect(page.getByRole('dialog')).toContainText('个人问诊设置完毕')
  expect(rooms()).toHaveLength(before + 1)
  expect(rooms().at(-1)).toMatchObject({ teamName: '韩医生的诊室' })
})

test('an event whose reply was lost is corrected, not made twice, also after the app has ended', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const address = `/pages/patient/add-ae?patientId=${PATIENT.lung}&teamId=${TEAM.main}&type=EarlyWarning&fromId=warning-1-WBC&aeName=甲沟炎&startDate=2026-01-05&ctcaeLevel=2`
  const grades = () =>
    adverseEventsIn(sandbox.world).flatMap(({ aeName, ctcaeLevel }) =>
      aeName === '甲沟炎' ? [ctcaeLevel] : [],
    )
  const before = grades()
  const correct = async (grade: string) => {
    await tap(screen, /^CTCAE等级/)
    await screen.getByRole('dialog').getByText(grade, { exact: true }).click()
  }
  await app.open('/pages/contact')
  const open = () => openOnTop(page, 'pages/patient/add-ae', address)
  await open()
  for (const group of ['是否SAE', '是否与药物相关'])
    await tap(screen.getByRole('group', { name: group }), '否')
  await loseReply(page, '/aeRecord/create', () => sandbox.control('failNext', { path: '/aeRecord/page' }))
  await tap(screen, '提交')
  await app.expectToast('可能已提交成功')
  expect(grades()).toHaveLength(before.length + 1)

  // If the doctor leaves to look for the event, the form is still there afterwards.
  await app.back()
  await expect(page.getByRole('dialog')).toContainText('可先查看')
  await answer(app, '保存')
  await app.expectRoute('pages/contact')
  await open()
  await correct('3级')
  await app.restart()
  await open()
  await tap(screen, '提交')
  await app.expectToast('保存成功')
  expect(grades()).toEqual([...before, 'Three'])
})
