import { CONSULTATION, consultationsIn } from '../../sandbox/seed/consultations'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { button } from '../support/buttons'
import { pickFromPlusMenu, openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { patientPage } from '../support/patientPage'

const storage = { teamId: TEAM.main, isShowTip: 'true' } as const

test('an evaluation that a link opens above the page of another patient is not put into their stage', async ({
  app,
  screen,
  sandbox,
}) => {
  const bar = screen.getByRole('banner')
  await app.open(patientPage(PATIENT.bowel, { current: '9' }), { storage })
  await button(screen, '添加疗效评价').click()
  await expect(bar).toHaveText(/添加疗效评价.*杜远志.*男｜63岁/)

  await app.visit(`/pages/patient/evaluation-edit?patientId=${PATIENT.newcomer}&type=add`)
  await expect(bar).toHaveText(/添加疗效评价.*夏青黛.*女｜39岁/)
  for (const part of ['靶病灶评估', '非靶病灶评估'])
    await button(screen.getByRole('region', { name: part, exact: true }), '疾病稳定(SD)').click()
  await button(screen.getByRole('region', { name: '新病灶评估', exact: true }), '无').click()
  await button(screen, '确定').click()
  await app.expectToast('操作成功')
  expect(sandbox.received('/patient/medical-record/add')).toMatchObject([
    { model: { patientId: PATIENT.newcomer, stage: '' } },
  ])
})

test('a consultation report says that its patient has died', async ({ app, screen, sandbox }) => {
  const { patientId } = requireRow(consultationsIn(sandbox.world), CONSULTATION.report)
  requireRow(patientsIn(sandbox.world), patientId).isDeath = true
  await app.open(
    `/pages/order/diagnosticReport?tradeId=${CONSULTATION.report}&fillInType=ReportToBeFilled&currentIsTeamAdmin=1`,
  )
  await expect(screen.getByRole('banner')).toContainText('已去世')
})

test('symptoms can be answered in the present team after a look at the former one', async ({
  app,
  screen,
  sandbox,
}) => {
  const report = { patientId: PATIENT.transferred, teamId: TEAM.paid }
  const id = sandbox.control('reportSymptom', report)
  await app.open(patientPage(PATIENT.transferred), { storage })
  await expect(screen.getByText('已转移')).toBeVisible()
  await app.visit(`/pages/management-plan/scale-record-detail?id=${id}`)
  await expect(button(screen, '确认发送')).toBeVisible()
})

test('a picker shows for which patient something is picked', async ({ app, screen, sandbox }) => {
  const bar = screen.getByRole('banner')
  await openChat(app, sandbox, { patient: PATIENT.longName })
  await expect(bar).toContainText('女｜51岁')
  await pickFromPlusMenu(app, '发量表')
  await expect(bar).toHaveText(/量表.*欧阳迷迭香.*女｜51岁/)
  await expect(bar.getByText('女｜51岁')).toBeInViewport({ ratio: 1 })
  await app.visit('/pages/reply-template/list')
  await expect(bar).not.toContainText('欧阳')
})
