import { PATIENT, teamPatientOf } from '../../sandbox/seed/patients'
import { memberId, memberOf, membersIn, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { removeRows } from '../../sandbox/world'
import { answer, tap } from '../support/buttons'
import { tickDoctor } from '../support/fields'
import { expect, test } from '../support/journey'
import { loseReply } from '../support/network'
import { secondPhone } from '../support/phones'

const storage = { isRecordComplete: 1 } as const
const MESSAGES = '/pages/message/index'

test('two phones in the reception settings keep each other’s changes, and ask about the same field', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const room = () => requireRow(teamsIn(sandbox.world), TEAM.personal)
  const other = await secondPhone(browser, sandbox)
  for (const phone of [app, other]) {
    await phone.open('/pages/user/onlineReceive', { storage })
    await expect(phone.screen.getByLabel('诊室名称')).not.toHaveValue('')
  }
  await other.screen.getByLabel('问诊价格').fill('88')
  await tap(other.screen, '保存')
  await expect.poll(() => room().receiptInquiryAmountYuan).toBe(88)

  await screen.getByLabel('个人介绍').fill('从医二十年')
  await tap(screen, '保存')
  await expect.poll(() => room().specialty).toBe('从医二十年')
  expect(room().receiptInquiryAmountYuan).toBe(88)
  await expect(screen.getByLabel('问诊价格')).toHaveValue('88')

  await answer(other, '取消')
  await other.screen.getByLabel('个人介绍').fill('擅长肺癌')
  await tap(other.screen, '保存')
  await expect(other.page.getByRole('dialog').last()).toContainText('个人介绍刚刚在别处被改过')
  await answer(other, '暂不保存')
  expect(room().specialty).toBe('从医二十年')
  await tap(other.screen, '保存')
  await answer(other, '换成我的')
  await expect.poll(() => room().specialty).toBe('擅长肺癌')
})

test('whoever joined a team meanwhile stays in it when its text is corrected', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const other = await secondPhone(browser, sandbox)
  await app.open(`/pages/team/create-team?teamId=${TEAM.main}&step=2`)
  await screen.getByLabel('团队简介').fill('每周三随访。')
  await other.open(`/pages/team/add-team-user?id=${TEAM.main}`)
  await tickDoctor(other.screen, '江望舒')
  await tap(other.screen, '添加')
  await other.expectToast('邀请成功')

  await tap(screen, '下一步')
  await tap(screen, '保存')
  await app.expectRoute('pages/team/create-team-success')
  expect(requireRow(teamsIn(sandbox.world), TEAM.main).specialty).toBe('每周三随访。')
  expect(memberOf(sandbox.world, TEAM.main, 'colleague-7')).toBeTruthy()
})

test('a team wizard asks about the field that a colleague has changed too, and only about that', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const team = () => requireRow(teamsIn(sandbox.world), TEAM.paid)
  const question = page.getByRole('dialog').last()
  await app.open(`/pages/team/create-team?teamId=${TEAM.paid}&step=2`)
  await screen.getByLabel('团队名称').fill('乳腺组')
  Object.assign(team(), { teamName: '乳腺随访', specialty: '每周三随访' })
  await tap(screen, '下一步')
  await tap(screen, '保存')
  await expect(question).toContainText('团队名称刚刚在别处被改过')
  await answer(app, '暂不保存')

  team().specialty = '每周四随访'
  await tap(screen, '保存')
  await expect(question).toContainText(/^团队名称刚刚在别处被改过/)
  await answer(app, '换成我的')
  await app.expectRoute('pages/team/create-team-success')
  expect(team()).toMatchObject({ teamName: '乳腺组', specialty: '每周四随访' })
})

for (const isElsewhere of [false, true])
  test(`patients do not go to a doctor who leaves the team before the save${isElsewhere ? ', removed by a colleague' : ''}`, async ({
    app,
    screen,
    sandbox: { world, received },
  }) => {
    await app.open(`/pages/team/create-team?teamId=${TEAM.main}&step=3`)
    const supervisors = screen.getByRole('group', { name: '默认主管医生' })
    await tap(supervisors, /苏婉清/)
    await screen.getByRole('checkbox', { name: /林知远/ }).uncheck()
    await tap(screen, '保存')
    await answer(app, '变更团队内所有患者的主管医生')
    await expect(supervisors).toContainText(/变更团队内所有患者的主管医生\s*苏婉清/)
    if (isElsewhere) removeRows(membersIn(world), ({ id }) => id === memberId('member', TEAM.main))
    else {
      await tap(screen, '删除苏婉清')
      await answer(app, '确定')
    }
    await tap(screen, '保存')
    if (isElsewhere) {
      await expect(app.page.getByRole('dialog').last()).toContainText(/现有\s*林知远\s*您的\s*暂无/)
      await answer(app, '换成我的')
    }
    await app.expectToast('请设置主管医生')
    expect(received('/team/updateTeamFull')).toHaveLength(0)
    await expect(supervisors).toContainText('暂无')
  })

const CLINIC = `/pages/team/create-team-mdt?teamId=${TEAM.mdtJoined}&step=3`

test.describe('a correction after a lost reply is saved without a question', () => {
  for (const [form, as, address, label, written, read, done] of [
    [
      'team settings',
      'doctor',
      `/pages/team/user-list?teamId=${TEAM.main}`,
      '团队名称',
      '/team/update',
      '/team/get',
      '更新成功',
    ],
    [
      'a team wizard',
      'colleague-9',
      CLINIC,
      '我的接诊金额',
      '/team/updateTeamFull',
      '/team/getTeamFull',
      undefined,
    ],
  ] as const)
    test(form, async ({ app, page, screen, sandbox }) => {
      await app.open(address, { as })
      await screen.getByLabel(label).fill('120')
      await loseReply(page, written, () => sandbox.control('holdNext', { path: read }))
      await tap(screen, '保存')
      await app.expectToast('网络不稳定')
      await screen.getByLabel(label).fill('150')
      await tap(screen, '保存')
      await (done ? app.expectToast(done) : app.expectRoute('pages/team/create-team-success'))
      expect(sandbox.received(written)).toHaveLength(2)
    })
})

test('a doctor who writes to a colleague’s patient reads who is notified of the answer', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const at = { team: TEAM.main, patient: PATIENT.bowel }
  const unheard = screen.getByText('患者的回复只通知主管医生')
  const guides = { 'search_list_step1-guide': 'true', 'search_im_step1-guide': 'true' } as const
  Object.assign(teamPatientOf(sandbox.world, TEAM.main, PATIENT.bowel) ?? {}, {
    supervisorUserIds: ['member'],
  })
  // The phone has not opened 消息 yet. When it does, it takes over the platform's ranges.
  const ranges = { imRange: 0, patientRange: 1, version: 3 }
  sandbox.control('setMetaData', {
    code: 'PlatformCommonData',
    value: JSON.stringify({ imListRangeConfig: ranges }),
  })
  const supervisor = await secondPhone(browser, sandbox)
  await supervisor.open(MESSAGES, { as: 'member', storage: guides })

  await app.open(`/pages/inquiry/index?team_id=${at.team}&patient_id=${at.patient}`, { storage: guides })
  await expect(screen.getByText('当前主管医生：苏婉清')).toBeVisible()
  await expect(unheard).toBeHidden()
  await screen.getByLabel('消息内容').fill('现在体温多少？')
  await tap(screen, '发送')
  await expect(unheard).toBeVisible()
  await tap(screen, '在“消息”中也显示')
  await app.expectToast('“消息”现在显示全部患者')
  await expect(unheard).toBeHidden()

  await app.visit(MESSAGES)
  sandbox.control('patientWrites', { ...at, text: '39.5度，一直发冷' })
  for (const phone of [app, supervisor])
    await expect(phone.screen.getByRole('listitem').filter({ hasText: '39.5度，一直发冷' })).toBeVisible()
  await expect(screen.getByRole('button', { name: '患者范围：全部' })).toBeVisible()
})

test('whoever admits a patient reads who will be the supervisor', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const lead = await secondPhone(browser, sandbox)
  await lead.open('/pages/team/list', { storage: { teamId: TEAM.main } })
  await lead.visit('/pages/team/user-list')
  await tap(lead.screen, '设置主管医生')
  await lead.screen.getByRole('checkbox', { name: '苏婉清' }).click()
  await tap(lead.screen, '保存')
  await answer(lead, '仅对后续加入团队的患者生效')
  await lead.expectToast('保存成功')

  await app.open('/pages/team/transfer/transfer-request', { as: 'member' })
  await screen.getByRole('button', { name: '通过审核' }).first().click()
  await expect(page.getByRole('dialog')).toContainText('默认主管医生：林知远')
  await tap(screen, '确认同步')
  await app.expectToast('审核成功')

  await app.visit('/pages/patient/request-list')
  await screen.getByRole('checkbox', { name: '金樱子' }).click()
  await tap(screen, '同意，下一步')
  await tap(screen, /管理团队/)
  await screen.getByRole('option', { name: '肿瘤全程管理组' }).click()
  await expect(screen.getByText('默认主管医生：林知远', { exact: true })).toBeVisible()

  // While the supervisors of another team are loading, the patient can't be accepted into the former team.
  await tap(screen, /管理团队/)
  sandbox.control('holdNext', { path: '/team/supervisorSetting/get' })
  await screen.getByRole('option', { name: '乳腺肿瘤随访组' }).click()
  await expect(screen.getByRole('button', { name: /管理团队/ })).toContainText('请选择')
  sandbox.control('release', {})
  await expect(screen.getByRole('button', { name: /管理团队/ })).toContainText('乳腺肿瘤随访组')
})
