import { dateText } from '../../sandbox/seed/dates'
import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { button } from '../support/buttons'
import { expect, test } from '../support/journey'
import { openTab, patientPage } from '../support/patientPage'
import { pickDay } from '../support/wheels'

test('with the filter on another team, everything about a patient is saved under the patient’s', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/list', { storage: { isShowTip: 'true', teamId: TEAM.main } })
  await expect(screen.getByRole('article').first()).toBeVisible()
  for (const path of ['/team/list', '/team/get']) {
    sandbox.control('holdNext', { path })
    sandbox.control('failNext', { path, times: 99 })
  }
  await app.visit(patientPage(PATIENT.breast, { teamId: TEAM.paid }))

  await screen.getByRole('button', { name: '备注：' }).click()
  await screen.getByLabel('患者备注').fill('对青霉素过敏')
  await button(screen, '保存').click()
  await app.expectRoute('pages/patient/detail')

  await openTab(screen, '疗效评价')
  await button(screen, '添加疗效评价').click()
  for (const [part, answer] of [
    ['靶病灶评估', '不适用(NA)'],
    ['非靶病灶评估', '疾病稳定(SD)'],
    ['新病灶评估', '无'],
  ] as const)
    await button(screen.getByRole('region', { name: part, exact: true }), answer).click()
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/detail')

  await openTab(screen, 'AE记录')
  await button(screen, '添加AE记录').click()
  await screen.getByRole('button', { name: '不良事件名称' }).click()
  await screen.getByRole('searchbox').fill('甲沟')
  await screen.getByRole('option', { name: '甲沟炎' }).click()
  await screen.getByRole('button', { name: '开始日期' }).click()
  await pickDay(screen, dateText())
  await screen.getByRole('button', { name: 'CTCAE等级' }).click()
  await screen.getByRole('option', { name: '2级' }).click()
  for (const question of ['是否SAE', '是否与药物相关'])
    await button(screen.getByRole('group', { name: question }), '否').click()
  await button(screen, '提交').click()
  await app.expectRoute('pages/patient/detail')

  await openTab(screen, '生存状态')
  await button(screen, '添加生存状态记录').click()
  await screen.getByRole('radio', { name: '生存中' }).click()
  await screen.getByRole('button', { name: '随访日期' }).click()
  await pickDay(screen, dateText())
  await button(screen, '确定').click()
  await app.expectToast('添加成功')

  expect(await app.stored('teamId')).toBe(TEAM.main)
  const records = sandbox.received('/patient/medical-record/add').map(({ model }) => model.teamId)
  expect([...records, ...sandbox.received('/aeRecord/create').map(({ teamId }) => teamId)]).toEqual(
    Array(3).fill(TEAM.paid),
  )
  expect(sandbox.received('/patient/remark-update')).toMatchObject([{ teamId: TEAM.paid }])
})
