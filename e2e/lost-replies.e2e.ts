import { adverseEventsIn } from '../sandbox/seed/adverseEvents'
import { issuedPlansIn } from '../sandbox/seed/issuedPlans'
import { PATIENT } from '../sandbox/seed/patients'
import { TEAM, teamsIn } from '../sandbox/seed/teams'
import { answer, tap, tapLast } from './support/buttons'
import { expect, test } from './support/journey'
import { loseReply } from './support/network'
import { patientPage } from './support/patientPage'

test('a switch whose reply was lost shows what the server holds, and is never flipped back', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/favorite/target-id/update'
  await app.open('/pages/management-plan/scale-detail?id=form-rash', { storage: { teamId: TEAM.main } })
  await loseReply(page, path)
  await tap(screen, '移除我的量表')
  await app.expectToast('取消成功')

  await loseReply(page, path)
  sandbox.control('failNext', { path: '/form/get' })
  await tap(screen, '添加为我的量表')
  await app.expectToast('可能已提交成功')
  await expect(screen.getByRole('button', { name: '移除我的量表' })).toBeVisible()
  expect(sandbox.received(path)).toHaveLength(2)
})

test('a to-do whose answer got no reply leaves the list with its question, and nobody says that it worked', async ({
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
  await expect(screen.getByRole('dialog')).toBeHidden()
  await expect(card).toBeHidden()
  expect(sandbox.received('/userBacklog/status')).toHaveLength(1)
})

test('an answer that got lost counts for nothing, though another tab shows by then', async ({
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
  await app.expectToast('已向患者成功发放管理计划')
  const issued = issuedPlansIn(sandbox.world).filter(({ patientId }) => patientId === PATIENT.newcomer)
  expect(issued).toHaveLength(1)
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
  await loseReply(page, '/team/add')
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
  const address = `/pages/patient/add-ae?patientId=${PATIENT.lung}&teamId=${TEAM.main}&aeName=甲沟炎&startDate=2026-01-05&ctcaeLevel=2`
  const grades = () =>
    adverseEventsIn(sandbox.world).flatMap(({ aeName, ctcaeLevel }) =>
      aeName === '甲沟炎' ? [ctcaeLevel] : [],
    )
  const before = grades()
  const correct = async (grade: string) => {
    await tap(screen, /^CTCAE等级/)
    await screen.getByRole('dialog').getByText(grade, { exact: true }).click()
  }
  await app.open(address)
  for (const group of ['是否SAE', '是否与药物相关'])
    await tap(screen.getByRole('group', { name: group }), '否')
  await loseReply(page, '/aeRecord/create')
  sandbox.control('failNext', { path: '/aeRecord/page' })
  await tap(screen, '提交')
  await app.expectToast('可能已提交成功')
  expect(grades()).toHaveLength(before.length + 1)

  await correct('3级')
  await app.restart()
  await app.visit(address)
  await tap(screen, '提交')
  await app.expectToast('保存成功')
  expect(grades()).toEqual([...before, 'Three'])
})
